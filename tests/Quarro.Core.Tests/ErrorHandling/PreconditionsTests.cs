/*
 * Tests the checks of Preconditions, which log a line when they fail and return a result that
 * converts to bool, and MultiPreconditions, which collects the failures of several checks.
 * CapturedLog records the lines from the creation of the test object to its disposal, and most
 * assertions compare them with the returned message. Further tests cover the memory that passing
 * checks use, the failure callback, and the checks of a client's authorisation.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Tests.ErrorHandling;

public sealed class PreconditionsTests : IDisposable
{
    readonly CapturedLog log = new();

    public void Dispose() => log.Dispose();

    [Fact]
    public void A_check_that_passes_logs_nothing()
    {
        Assert.True(Preconditions.True(true, "unused {0}", 1));
        Assert.True(Preconditions.False(false));
        Assert.True(Preconditions.Null<string>(null));
        Assert.True(Preconditions.NotNull("a"));
        Assert.True(Preconditions.NullStruct<int>(null));
        Assert.True(Preconditions.NotNullStruct<int>(0));
        Assert.True(Preconditions.NullOrEmpty("") && Preconditions.NullOrEmpty(null));
        Assert.True(Preconditions.NotNullOrEmpty(" "));
        Assert.Empty(log.Lines);
    }

    [Fact]
    public void A_check_that_passes_allocates_nothing()
    {
        // Runs the checks once before measuring, so that what the runtime allocates for the first
        // call, such as for static fields, is not counted.
        RunAll(0);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 250_000; i++) RunAll(i);
        // The runtime may allocate a few bytes on this thread. Even the smallest object per check would add up to 24 million.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 100_000);

        void RunAll(int i)
        {
            // Created anew in each of the 250,000 runs, so this must not allocate an object
            // either. The same holds for the numbers passed below: boxing them would exceed the
            // limit.
            var checks = new MultiPreconditions();
            checks.True(i >= 0, "{0} is negative", i);
            checks.NotNull(log, "{0} {1}", i, i);
            checks.NotNullStruct((int?)i);
            Preconditions.NotNullOrEmpty("a", "a");
        }
    }

    [Fact]
    public void A_failed_check_also_calls_the_callback()
    {
        var received = new List<string>();
        // The callback belongs to a static class, so failures in tests that run in parallel can
        // reach it too. The filter keeps only the lines of this test, which end with "told".
        Preconditions.EnablePreconditionFailCallback(line => { if (line.EndsWith("told", StringComparison.Ordinal)) received.Add(line); });
        Preconditions.True(false, "told");
        Preconditions.DisablePreconditionFailCallback();
        Preconditions.True(false, "told");
        Assert.Equal("Precondition Failed! Statement is not true. told", Assert.Single(received));
    }

    /// <summary>
    /// The cases are functions because a check logs as soon as it fails, and must do so inside the
    /// test that captures the log. Without arguments, "id {0}" stays as it is; a malformed format
    /// is also kept instead of throwing, and a null format gives no text. In "0.31.0b", the sum 0.1
    /// + 0.2 appears as 0.3, not as 0.30000000000000004, followed by 1.0 and b.
    /// </summary>
    public static TheoryData<Func<PreconditionsResult>, string> Failures => new()
    {
        { () => Preconditions.True(false), "Statement is not true. " },
        { () => Preconditions.False(true, "id {0}"), "Statement is not false. id {0}" },
        { () => Preconditions.Null("a", "id {0}", 7), "Object is not null when it's supposed to be null. id 7" },
        { () => Preconditions.NotNull((string?)null, "{0}{1:F1}{2}", 0.1 + 0.2, 1, "b"), "Object is null when it's supposed to be not null. 0.31.0b" },
        { () => Preconditions.NullStruct((int?)1, "{2}{1}{0}", 1, 2, 3), "Nullable struct is not null when it's supposed to be null. 321" },
        { () => Preconditions.NotNullStruct((int?)null, "{0}{1}", new object[] { 1, 2 }), "Nullable struct is null when it's supposed to be not null. 12" },
        { () => Preconditions.NullOrEmpty("a", null, 1), "String is not null or empty when it's supposed to be null or empty. " },
        { () => Preconditions.NotNullOrEmpty("", "broken {", 1), "String is null or empty when it's supposed to be not null or empty. broken {" },
        { () => Preconditions.HasUserAuth(null), "serviceClient has user auth. " },
        { () => Preconditions.HasInternalAuth(new Client(User: true)), "serviceClient has internal auth. " },
    };

    [Theory, MemberData(nameof(Failures), DisableDiscoveryEnumeration = true)]
    public void A_failed_check_logs_one_line_and_converts_to_false(Func<PreconditionsResult> check, string text)
    {
        var result = check();
        Assert.False(result);
        Assert.Equal("Precondition Failed! " + text, result.ErrorMessage);
        Assert.Equal([new(LogLevel.Error, "Quarro.Core.ErrorHandling.PreconditionsFail", result.ErrorMessage!, null)], log.Lines);
    }

    [Fact]
    public void The_failures_of_several_checks_are_joined_and_counted_beyond_sixteen()
    {
        var checks = new MultiPreconditions();
        Assert.True(checks.True(true) && checks.IsSuccessful && checks.AsPreconditionsResult());
        Assert.Equal("", checks.ErrorMessage);

        checks.True(false, "1");
        checks.NotNull((object?)null, new string('x', 9000));
        var texts = checks.ErrorMessage.Split(";\n");
        Assert.Equal("Precondition Failed! Statement is not true. 1", texts[0]);
        // The limit of 8192 characters applies to the whole message of one check, including its
        // opening words and the three dots.
        Assert.Equal((8192, true), (texts[1].Length, texts[1].EndsWith("x...", StringComparison.Ordinal)));

        // Brings the failures to 21: the first 16 keep their texts, and the other 5 are only
        // counted. The count must replace the earlier one, so no line for 4 may remain. The log
        // still receives all 21.
        for (var i = 3; i <= 21; i++) checks.True(false, "{0}", i);
        Assert.EndsWith("16\n5 additional error messages not included", checks.ErrorMessage);
        Assert.DoesNotContain("\n4 additional", checks.ErrorMessage);
        Assert.Equal(21, log.Lines.Count);
        Assert.False(checks.IsSuccessful || checks.AsPreconditionsResult());
    }

    [Theory]
    [InlineData(true, false, null, null)]
    [InlineData(true, false, 5, "Nullable struct is not null")]   // a signed-in user acts for itself only
    [InlineData(false, true, 5, null)]
    [InlineData(false, true, null, "Nullable struct is null")]    // the application must name the user for whom it acts
    [InlineData(false, false, 5, "serviceClient has user or internal auth.")]
    public void An_id_must_agree_with_the_kind_of_authorisation(bool user, bool application, int? id, string? failure)
    {
        var result = Preconditions.HasUserOrInternalAuth(new Client(user, application), id);
        if (failure is null) Assert.True(result);
        else Assert.Contains(failure, result.ErrorMessage);
        // A case that breaks a rule must log exactly one line, even the last one, where the client
        // has neither kind of authorisation and an id is given.
        Assert.Equal(failure is null ? 0 : 1, log.Lines.Count);
    }

    [Fact]
    public void A_missing_client_has_no_authorisation()
    {
        Assert.False(new MultiPreconditions().HasUserOrInternalAuth(null, (int?)1));
        // The missing client is the only failure reported; the id adds no second line.
        Assert.EndsWith("serviceClient", Assert.Single(log.Messages));
    }

    /// <summary>
    /// Both kinds of authorisation are off by default, so a test names only the one that it needs.
    /// </summary>
    sealed record Client(bool User = false, bool Application = false) : IServiceAuthorization
    {
        public bool HasUserAuth => User;
        public bool HasInternalAuth => Application;
    }
}

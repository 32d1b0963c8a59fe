/*
 * Pins down how results and their errors print themselves, choose a message, record that they were
 * checked, raise AnyError and combine. xUnit creates the class anew for each test, so each one
 * gets its own captured log, and the assertions on log messages see just what that test caused.
 * AnyError is static and shared by the whole process, so the test that listens to it filters by
 * thread and unsubscribes.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public sealed class ResultTests : IDisposable
{
    /// <summary>
    /// None is the zero value, which makes it the default that a success returns as its ErrorValue.
    /// </summary>
    enum Fault { None, Timeout, Refused }

    readonly CapturedLog log = new();

    public void Dispose() => log.Dispose();

    [Fact]
    public void The_text_of_a_result_contains_its_value_or_error()
    {
        var inner = new ErrorInfo("B", "n");
        Assert.Equal("Success", Result.Success().ToString());
        Assert.Equal("Success: True", Result<bool, Fault>.Success(true).ToString());
        Assert.Equal("Error: Error=Timeout, Message=Timeout.", Result<Fault>.Error(Fault.Timeout).ToString());
        Assert.Equal("Error: Error=, Message=.", Result.Error(null, "").ToString());
        Assert.Equal("Error=A, Message=m.  Inner Error: \nError=B, Message=n.", new ErrorInfo("A", "m", inner).ToString());
        // With an exception present, the text shows the exception and leaves out the inner error.
        // The stack trace is empty because the exception was never thrown.
        Assert.Equal("Error=A, Message=m, Exception Type=System.IO.IOException, Exception Message=x, Stack Trace: ",
            new ErrorInfo("A", "m", inner, new IOException("x")).ToString());
    }

    [Fact]
    public void The_message_of_an_error_defaults_to_its_code_then_its_inner_error_then_its_exception()
    {
        var inner = new ErrorInfo(null, "inner");
        var exception = new IOException("exception");
        Assert.Equal("given", new ErrorInfo(Fault.Timeout, "given", inner, exception).Message);
        // An empty message counts as given; only null moves on to the next source.
        Assert.Equal("", new ErrorInfo(Fault.Timeout, "", inner, exception).Message);
        Assert.Equal("Timeout", new ErrorInfo(Fault.Timeout, null, inner, exception).Message);
        Assert.Equal("inner", new ErrorInfo(null, null, inner, exception).Message);
        Assert.Equal("exception", new ErrorInfo(null, null, null, exception).Message);
        // With no source left, the message is empty and not null.
        Assert.Equal("", new ErrorInfo(null, null).Message);
    }

    [Fact]
    public void Reading_the_value_of_an_error_or_the_error_of_a_success_is_logged_and_returns_the_default()
    {
        Assert.Equal(0, Result<int, Fault>.Error(Fault.Timeout).SuccessValue);
        Assert.Equal(Fault.None, Result<int, Fault>.Success(1).ErrorValue);
        Assert.Null(Result.Success().ErrorValue);
        // The first message comes from reading the value of an error, the other two from reading
        // the error of a success, in the order of the calls above.
        Assert.Equal(
            ["Precondition Failed! Statement is not true. ", "Precondition Failed! Statement is not false. ", "Precondition Failed! Statement is not false. "],
            log.Messages);
    }

    [Fact]
    public void Only_reading_the_outcome_marks_a_result_as_checked()
    {
        var result = Result<int, Fault>.Error(Fault.Timeout);
        // Peeking and printing leave the mark alone, so logging a result does not hide that nobody
        // has handled its error.
        _ = (result.PeekSuccessful(), result.ToString());
        Assert.False(result.IsErrorChecked);

        // The cast reads ErrorInfo through the base type as well, so the mark must be set
        // whichever type the caller holds.
        Action[] looks = [() => _ = result.IsSuccessful, () => _ = result.ErrorInfo, () => _ = result.ErrorValue, () => _ = ((Result)result).ErrorInfo,
            result.DiscardErrors, () => result.DropErrors(), () => result.GetValueOrDefaultOnError(), () => result.Map(value => value)];
        Assert.All(looks, look =>
        {
            // The mark has to be off before each look; otherwise a look that sets nothing would
            // pass on the mark left by the one before.
            Assert.False(result.ResetErrorCheck().IsErrorChecked);
            look();
            Assert.True(result.IsErrorChecked);
        });
    }

    [Fact]
    public void AnyError_is_raised_for_every_new_failure()
    {
        var raised = new List<Result>();
        var thread = Environment.CurrentManagedThreadId;
        void Listen(object? sender, ResultEventArgs e)
        {
            // Tests running in parallel on other threads can raise the same static event, and
            // their results must not end up in this list.
            if (Environment.CurrentManagedThreadId != thread) return;
            Assert.Same(sender, e.Result);
            Assert.Equal("Timeout", e.Result.ErrorInfo?.Message);
            raised.Add(e.Result);
        }

        Result.AnyError += Listen;
        var failure = Result<int, Fault>.Error(Fault.Timeout);
        // Mapping a failure creates a new failed result without calling the function, so the event
        // is raised a second time, though both results share one ErrorInfo. The success below
        // raises nothing.
        var mapped = failure.Map(value => value + 1);
        Result<Fault>.Success();
        Result.AnyError -= Listen;

        Assert.Equal([failure, mapped], raised);
        Assert.Same(failure.ErrorInfo, mapped.ErrorInfo);
    }

    [Fact]
    public void Results_are_mapped_and_combined()
    {
        var (good, bad) = (Result<int, Fault>.Success(1), Result<int, Fault>.Error(Fault.Timeout, "m"));
        Assert.Equal("2", good.Map(value => $"{value + 1}").SuccessValue);
        // The old message "m" is not carried over: the new error takes its message from its own
        // code, Refused.
        Assert.Equal("Error=Refused, Message=Refused.", bad.MapError(_ => Fault.Refused).ErrorInfo!.ToString());
        Assert.Equal(("1", "Timeout"), (good.Match(v => $"{v}", e => $"{e}"), bad.Match(v => $"{v}", e => $"{e}")));
        Assert.Equal((1, 0, 5), (good.SuccessOrElse(5), bad.SuccessOrDefault(), bad.SuccessOrElse(5)));
        // And returns the second result after a success and the failed first one otherwise, while
        // Or moves past a failure to its alternative. The instances themselves are returned, not
        // copies.
        Assert.Same(bad, good.And(bad));
        Assert.Same(bad, bad.And(good));
        Assert.Same(good, bad.Or(good));
        Assert.Equal("Result was not successful.", Assert.ThrowsAny<Exception>(() => bad.SuccessOrThrow()).Message);
        // Unlike reading SuccessValue on an error, these ways of handling a failure log nothing.
        Assert.Empty(log.Lines);
    }
}

/*
 * Checks the path of a log call from its arguments to the captured line: formatting, attached
 * exceptions, level, logger name and sampling. Tests write through a Logger or the static Log<T>
 * and compare what CapturedLog has collected. Errors raised by arguments must end up as text in
 * the line and never reach the caller.
 */
using System.Globalization;
using Quarro.Core.QLogger;

namespace Quarro.Core.Tests.QLogger;

public sealed class LoggerTests : IDisposable
{
    /// <summary>
    /// Shared instances, because Exception compares by reference: an expected line matches only if
    /// it carries the very object that was logged.
    /// </summary>
    static readonly Exception a = new InvalidOperationException("a"), b = new IOException("b");
    readonly CapturedLog log = new();
    readonly Logger logger = new("Tests.Logger");

    public void Dispose()
    {
        logger.Dispose();
        log.Dispose();
    }

    /// <summary>
    /// Without arguments the message is not formatted, so "{}" and "{0}" stay. An exception among
    /// the arguments is taken out and attached, and the places are filled by the rest: ("failed
    /// {0}", b, 7) gives "failed 7". A second exception is appended as text. Info&lt;Exception&gt;
    /// selects the generic overload, where the exception is an ordinary argument and is not
    /// attached.
    /// </summary>
    public static TheoryData<Action<Logger>, string, Exception?> Lines => new()
    {
        { l => l.Info("a {0} b", 5), "a 5 b", null },
        { l => l.Info("no place", 5), "no place", null },
        { l => l.Info("braces {} stay {0}"), "braces {} stay {0}", null },
        { l => l.Info("{{v}} {0,3}|{1,-3}|{2:X}", "w", 0.1 + 0.2, 255), "{v}   w|0.3|255", null },
        { l => l.Info("x {1}", 1), "x {1}", null },
        { l => l.Info("{0}", (Func<string>)(() => "late")), "late", null },
        { l => l.Info("{0} {1}", (Func<string>)(() => throw a), new Failing()), "(exceptionThrown) (exceptionThrown)", null },
        { l => l.Info("{0}", Broken()), "(exceptionThrown)", null },

        // Exceptions: attached when they have no place in the message
        { l => l.Info("failed", b), "failed", b },
        { l => l.Info(b, "failed {0}", 7), "failed 7", b },
        { l => l.Info("failed {0}", (IOException)b, 7), "failed 7", b },
        { l => l.Info<Exception>("failed {0}", b), $"failed {b}", null },
        { l => l.Info<Exception>("failed", b), "failed", null },
        { l => l.InfoParams("failed {0}", 7, b), "failed 7", b },
        { l => l.Info(a, "x {0}", 1, b), $"x 1\nDetected exception in incorrectly formatted log:\n{b}\n", a },
        { l => l.Info("x {0}", 1, a, b), $"x 1\nDetected exception in incorrectly formatted log:\n{b}\n", a },
    };

    /// <summary>
    /// Delegates cannot be serialized for test discovery, so the rows are enumerated only when the
    /// test runs.
    /// </summary>
    [Theory, MemberData(nameof(Lines), DisableDiscoveryEnumeration = true)]
    public void Arguments_are_inserted_into_the_message_and_errors_in_them_never_throw(Action<Logger> write, string message, Exception? exception)
    {
        write(logger);
        Assert.Equal([new(LogLevel.Info, "Tests.Logger", message, exception)], log.Lines);
    }

    [Fact]
    public void The_arguments_of_the_caller_are_not_changed()
    {
        // An object?[] is passed to a params parameter without a copy, so text written into it in
        // place of null would show up here.
        object?[] arguments = [1, null];
        logger.WarnParams("{0} {1}", arguments);
        Assert.Equal("1 (null)", Assert.Single(log.Messages));
        Assert.Equal([1, null], arguments);
    }

    [Fact]
    public void Each_class_logs_under_its_full_name_at_the_level_of_the_method()
    {
        Log<LoggerTests>.Trace("0");
        Log<LoggerTests>.Debug("{0}", 1);
        Log<LoggerTests>.Info("{0}{1}", "", 2);
        Log<LoggerTests>.WarnParams("3");
        Log<LoggerTests>.Error("4", new IOException());
        Log<LoggerTests>.LogLevel((LogLevel)3, "3");
        // Level 7 is undefined and gives no line. The same holds for the empty message below, even
        // though it comes with an exception, so six lines remain of eight calls.
        Log<LoggerTests>.LogLevel((LogLevel)7, "nowhere");
        Log<LoggerTests>.Error(a, "");

        Assert.Equal([0, 1, 2, 3, 4, 3], log.Lines.Select(line => (int)line.Level));
        Assert.All(log.Lines, line => Assert.Equal(((int)line.Level).ToString(CultureInfo.InvariantCulture), line.Message));
        Assert.All(log.Lines, line => Assert.Equal("Quarro.Core.Tests.QLogger.LoggerTests", line.Name));
        Assert.Same(Log<LoggerTests>.Instance, LoggerFactory.Instance.ForType(typeof(LoggerTests)));
        Assert.False(logger.IsEnabled((LogLevel)7));
    }

    [Fact]
    public void A_line_logged_while_another_is_being_formatted_on_the_same_thread_is_dropped()
    {
        // The argument is evaluated while the outer line is being formatted, so "inner" is a
        // nested call on the same thread. The other thread is joined before the function returns,
        // which puts "other" first and shows that formatting does not block other threads.
        logger.Info("{0}", (Func<string>)(() =>
        {
            logger.Info("inner");
            var other = new Thread(() => logger.Info("other"));
            other.Start();
            other.Join();
            return "outer";
        }));
        Assert.Equal(["other", "outer"], log.Messages);
    }

    [Fact]
    public void Collections_are_written_with_their_elements()
    {
        // A list that contains itself has no finite text. Logging it must give the marker for a
        // failed argument instead of endless recursion.
        var self = new List<object?>();
        self.Add(self);

        Assert.Equal("[ { a } { (null) } { [  ] } ]", PrintUtil.ConvertToString(new List<object?> { "a", null, new Dictionary<string, int>() }));
        Assert.Equal("[ { a=1 }, { b=(null) } ]", PrintUtil.ConvertToString(new Dictionary<string, object?> { ["a"] = 1, ["b"] = null }));
        Assert.Equal("[ { 1=[ { 2 } ] } ]", PrintUtil.CollectionToString(new SortedList<int, int[]> { [1] = [2] }));
        Assert.Equal("[ ]", PrintUtil.CollectionToString(Array.Empty<int>()));
        logger.Info("{0}", self);
        Assert.Equal(["(exceptionThrown)"], log.Messages);
    }

    [Fact]
    public void Sampling_by_user_logs_all_lines_of_a_user_or_none()
    {
        var sampler = new LogSampler(0.5, sampleByUser: true);
        Assert.False(sampler.IsSampled(null));

        var verdicts = Enumerable.Range(0, 100).ToDictionary(id => id, id => sampler.IsSampled(id));
        // A null user repeats the verdict of the user asked for just before. Because of the &&,
        // this is checked only for users who are sampled.
        Assert.All(verdicts, user => Assert.Equal(user.Value, sampler.IsSampled(user.Key) && sampler.IsSampled(null)));
        Assert.Equal(2, verdicts.Values.Distinct().Count());

        Assert.True(new LogSampler(1, false).IsSampled(null));
        Assert.False(new LogSampler(-1, false).IsSampled(null));
    }

    [Fact]
    public void Sampling_by_user_selects_the_same_users_after_each_start()
    {
        var sampler = new LogSampler(0.5, sampleByUser: true);
        // The fixed pattern requires a hash that is the same in each process. string.GetHashCode
        // is seeded anew at each start and would break it.
        Assert.Equal("+++-++++---+++--+-+-+--++---+-++", string.Concat(Enumerable.Range(1, 32).Select(id => sampler.IsSampled($"200000000{id:00}") ? '+' : '-')));
    }

    /// <summary>
    /// Fails in the middle of the enumeration, after one element. The text begun for that element
    /// must not appear in the line.
    /// </summary>
    static IEnumerable<int> Broken()
    {
        yield return 1;
        throw a;
    }

    sealed class Failing
    {
        public override string ToString() => throw a;
    }
}

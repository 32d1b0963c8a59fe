/*
 * Checks how Config decides which appenders receive a message and how loggers react when that
 * changes. A configuration is an ordered list of lines, each switching a level for a name pattern,
 * some appenders and optionally some players; GetAppenders turns it into a bit mask with one bit
 * per registered appender. Current, the appenders and PlayerId are static, so the constructor
 * clears the appenders and Dispose undoes what a test has set. Messages are caught by Recorder,
 * while Failing stands for an appender that breaks.
 */
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.QLogger;

/// <summary>Tests of the log configuration. It applies to the whole program, so they do not run in parallel with others.</summary>
[CollectionDefinition(nameof(ConfigTests), DisableParallelization = true)]
[Collection(nameof(ConfigTests))]
public sealed class ConfigTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so both recorders start empty.
    /// </summary>
    readonly Recorder first = new(), second = new();

    public ConfigTests() => Config.ClearAppenders();

    public void Dispose()
    {
        Config.ClearAppenders();
        Config.PlayerId = null;
        CapturedLog.Route();
    }

    [Fact]
    public void Without_a_configuration_the_console_gets_info_and_above()
    {
        // Null stands for the default configuration. An empty one, as used further below, switches
        // everything off instead.
        Config.Current = null;
        using var logger = new Logger("Any");
        Assert.Equal([false, false, true, true, true], Enum.GetValues<LogLevel>().Select(logger.IsEnabled));
        Assert.IsAssignableFrom<AppenderBase>(Config.GetAppender(0));
        // A missing name or appender is reported by the result, not by an exception.
        Assert.False(Config.RegisterAppender(null, first) || Config.RegisterAppender("a", null));
    }

    /// <summary>
    /// Enabling a level includes all higher ones, and disabling it includes all lower ones. In the
    /// first case +Trace sets 0 to 4, then -Debug removes 0 and 1, which leaves 2 3 4.
    /// </summary>
    [Theory]
    [InlineData("+Trace a, -Debug a", "2 3 4")]
    [InlineData("-Debug a, +Trace a", "0 1 2 3 4")]   // the later line wins
    [InlineData("+Warn a, +Error b", "3 4")]
    [InlineData("+Trace b, +Trace nobody", "")]
    public void Later_lines_of_the_configuration_override_earlier_ones(string lines, string levelsOfA)
    {
        Config.RegisterAppender("a", first);
        Config.RegisterAppender("b", second);
        // The part from the second character without the last two starts with the level, and the
        // split cuts off whatever is left of the appender's name.
        var config = new Config(lines.Split(", ").Select(static line =>
            new Config.LogConfig(line[0] == '+', Enum.Parse<LogLevel>(line[1..^2].Split(' ')[0]), ".*", [line.Split(' ')[1]], null, false)));
        // Appender "a" was registered first and therefore owns bit 0, which the mask 1 tests.
        Assert.Equal(levelsOfA, string.Join(' ', Enum.GetValues<LogLevel>().Where(level => (config.GetAppenders("Any", level) & 1) != 0).Select(level => (int)level)));
    }

    [Fact]
    public void Loggers_follow_every_change_of_the_configuration()
    {
        Config.Current = new(Array.Empty<Config.LogConfig>());
        using var logger = new Logger("Net.Client");
        Assert.False(logger.IsEnabled(LogLevel.Error));

        // The line names an appender that is not registered yet. Names are trimmed and compared
        // without regard to case, so "  Mine " fits it later.
        var line = new Config.LogConfig(true, LogLevel.Info, "^Net", ["mine"], ["7"], false);
        Assert.True(Config.Current.AddLogConfig(line));
        // A line that is already present is not added again, so removing it once is enough at the
        // end.
        Assert.False(Config.Current.AddLogConfig(line));
        Config.RegisterAppender("  Mine ", first);
        Assert.False(logger.IsEnabled(LogLevel.Info));   // the line is for player 7
        Config.PlayerId = "7";
        logger.Info("1");
        Config.RegisterAppender("mine", second);         // replaces the first appender
        logger.Info("2");
        Config.ClearAppenders();
        logger.Info("nowhere");
        Assert.True(Config.Current.RemoveLogConfig(line));
        Assert.False(logger.IsEnabled(LogLevel.Info));

        Assert.Equal(["1"], first.Messages);
        Assert.Equal(["2"], second.Messages);
    }

    [Fact]
    public void No_more_than_31_appenders_can_be_registered()
    {
        // The same recorder sits in all 31 places, so the single message at the end shows that
        // only the place named in the configuration was used.
        for (var i = 0; i < Config.MaxAppenders; i++) Assert.True(Config.RegisterAppender($"{i}", first));
        // Once all places are taken even a known name is refused, although "mine" could be
        // replaced above while there was room.
        Assert.False(Config.RegisterAppender("one more", first) || Config.RegisterAppender("0", second));
        Assert.Null(Config.GetAppender(31));
        // "30" is the last place, so this also covers the highest bit in use.
        Config.Current = new([new(true, LogLevel.Info, ".*", ["30"], null, false)]);
        using var logger = new Logger("Any");
        logger.Info("last");
        Assert.Equal(["last"], first.Messages);
    }

    [Fact]
    public void A_failing_appender_does_not_affect_the_others_and_stack_traces_are_taken_only_if_used()
    {
        // Failing comes first, so its exception would keep the message from the second appender if
        // it were not caught in between.
        Config.RegisterAppender("a", new Failing());
        Config.RegisterAppender("b", second);
        Config.Current = new([new(true, LogLevel.Info, ".*", ["a", "b"], null, false)]);
        using var logger = new Logger("Any");
        logger.Warn("plain");
        logger.Error("traced");
        Assert.Equal(["plain", "traced"], second.Messages);
        // Failing asks for a stack trace at Error only. For that message the trace goes to every
        // receiver, so the recorder gets it too.
        Assert.Null(second.Stacks[0]);
        Assert.Contains(nameof(A_failing_appender_does_not_affect_the_others_and_stack_traces_are_taken_only_if_used), second.Stacks[1]);
    }

    [Fact]
    public void A_line_below_the_level_allocates_nothing()
    {
        Config.RegisterAppender("a", first);
        Config.Current = new([new(true, LogLevel.Info, ".*", ["a"], null, false)]);
        // The first call sets up the static logger and compiles the method, which allocates memory
        // that must not be counted.
        Log<ConfigTests>.Debug("warm {0} {1}", 0, this);

        var before = GC.GetAllocatedBytesForCurrentThread();
        // Boxing the integer or creating an argument array would cost at least 24 bytes per line,
        // some 24 MB in all, far above the limit.
        for (var i = 0; i < 1_000_000; i++) Log<ConfigTests>.Debug("{0} {1}", i, this);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 100_000);   // allocated by the runtime itself; one byte per line would be a million
        Assert.Empty(first.Messages);
    }

    /// <summary>
    /// The first character of a line is its separator, so a pattern may contain | if the line
    /// starts with another one. Fields are trimmed, appender names are lowered, and a level may be
    /// a number, as 1 for Debug. Without a field for players the list is null.
    /// </summary>
    [Theory]
    [InlineData("|Enable| info |Net|CONSOLE ", true, LogLevel.Info, "Net", "console", null)]
    [InlineData(@";disable;1;^Quarro\.Core;console,remote;1001, 1002", false, LogLevel.Debug, @"^Quarro\.Core", "console remote", "1001 1002")]
    public void A_configuration_line_is_read_from_text(string text, bool enable, LogLevel level, string pattern, string appenders, string? players)
    {
        // Null, an empty line and one with too few fields are skipped without an error, so just
        // the last one remains.
        var line = Assert.Single(Config.Load([null, "|", "|too|few|fields", text]).Config!.LogConfigs);
        Assert.Equal((enable, level, pattern), (line.Enable, line.Level, line.Pattern!.ToString()));
        Assert.Equal(appenders, string.Join(' ', line.Appenders));
        Assert.Equal(players, line.PlayerIds is null ? null : string.Join(' ', line.PlayerIds));
    }

    [Fact]
    public void A_faulty_configuration_is_refused_as_a_whole()
    {
        Assert.Equal(QLoggerLoadError.InvalidFormat, Config.Load(["|enable|Info|.*|a", "|enable|Verbose|.*|a"]).Error);
        // Enum.Parse would accept the number 7 although no level has it, so numbers need a check
        // of their own.
        Assert.Equal(QLoggerLoadError.InvalidFormat, Config.Load(["|enable|7|.*|a"]).Error);
        Assert.Equal(QLoggerLoadError.InvalidFormat, Config.Load(["|enable|Info|(|a"]).Error);
        Assert.Equal(QLoggerLoadError.NotFound, Config.LoadFromFile("no such file").Error);

        var file = Path.GetTempFileName();
        // The two lines end differently, and both endings have to be recognised.
        File.WriteAllText(file, "|enable|Info|.*|a\r\n|enable|Warn|.*|b\n");
        Assert.Equal(2, Config.LoadFromFile(file).Config!.LogConfigs.Length);
        File.Delete(file);
    }

    [Fact]
    public void In_safe_mode_a_faulty_line_matches_nothing_and_is_reported()
    {
        var reports = new List<string>();
        ErrorSink.SetTarget(reports.Add);
        try
        {
            // The pattern is not a valid regular expression. In safe mode the constructor reports
            // this to ErrorSink instead of throwing, so the report exists before the appender is
            // registered.
            var config = new Config([new(true, LogLevel.Trace, "(", ["a"], null, safeMode: true)]);
            Config.RegisterAppender("a", first);
            Assert.Equal(0u, config.GetAppenders("Any", LogLevel.Error));
            var report = Assert.Single(reports);
            Assert.StartsWith("Error while creating LogConfig instance: ", report);
            Assert.EndsWith(" Default empty log config was created.", report);
        }
        finally { ErrorSink.SetTarget(Console.Error.WriteLine); }
    }

    [Fact]
    public void The_console_shows_the_message_in_one_line_and_the_exception_below_it()
    {
        var (console, written) = (Console.Out, new StringWriter());
        // Console.Out belongs to the whole process and has to be put back even if the appender
        // throws.
        Console.SetOut(written);
        try { new ConsoleAppender().WriteMessage(LogLevel.Warn, "Quarro.X.Y", "text", new IOException("broken"), null, new(2024, 5, 1, 12, 0, 0, DateTimeKind.Utc)); }
        finally { Console.SetOut(console); }
        // The line breaks inside the entry are \n on every system; just the last one depends on
        // the platform.
        Assert.Equal($"2024-05-01 12:00:00+00:00 [Quarro.X.Y] WARN: text\n  Exception: System.IO.IOException: broken\n{Environment.NewLine}", written.ToString());
    }

    /// <summary>
    /// Keeps messages and stack traces in parallel lists: the same index belongs to the same call.
    /// </summary>
    sealed class Recorder : AppenderBase
    {
        public List<string> Messages { get; } = [];
        public List<string?> Stacks { get; } = [];

        public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred)
        {
            Messages.Add(message);
            Stacks.Add(stackTrace);
        }
    }

    /// <summary>
    /// Throws on every message and wants a stack trace for errors only.
    /// </summary>
    sealed class Failing : AppenderBase
    {
        public override bool UsesStackTrace => true;
        public override bool UsesStackTraceForLevel(LogLevel logLevel) => logLevel == LogLevel.Error;

        public override void WriteMessage(LogLevel level, string name, string message, Exception? e, string? stackTrace, DateTime timeOccurred) =>
            throw new IOException();
    }
}

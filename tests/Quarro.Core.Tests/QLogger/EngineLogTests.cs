/*
 * Checks the connection between the loggers and the engine's log in both directions.
 * VesselConsoleAppender and InkvaleAppender write log messages into EngineLog, while
 * LogCallbackForwarder passes the engine's entries on to the loggers. Messages from other threads
 * wait until the main thread runs a frame or calls ProcessLoggedMessages. The tests write through
 * loggers or EngineLog and compare what arrives on the other side, mostly through TakeEntries.
 */
using System.Text.RegularExpressions;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Vessel;
using Vessel.Tests;

namespace Quarro.Core.Tests.QLogger;

public sealed class EngineLogTests : SceneTest
{
    readonly CapturedEngineLog engineLog = new();
    /// <summary>
    /// EngineLog.Output is static. The initializer saves it before the constructor sets it to null,
    /// and Dispose puts it back.
    /// </summary>
    readonly TextWriter? output = EngineLog.Output;

    public EngineLogTests()
    {
        EngineLog.Output = null;
        Config.ClearAppenders();
    }

    public override void Dispose()
    {
        Config.ClearAppenders();
        CapturedLog.Route();
        engineLog.Dispose();
        EngineLog.Output = output;
        base.Dispose();
    }

    /// <summary>Returns the entries of the engine's log since the previous call, without their times.</summary>
    string TakeEntries()
    {
        // ToList has to run the query here, because the entries are cleared before the texts are
        // joined.
        var texts = engineLog.Entries.Select(entry => $"{entry.Kind}: {Regex.Replace(entry.Text, @"^[-\d]{10} [\d:]{8}\.\d{7}[+-]\d\d:\d\d ", "")}").ToList();
        engineLog.Clear();
        return string.Join('|', texts);
    }

    [Fact]
    public void Lines_of_other_threads_are_written_with_the_next_frame()
    {
        Config.RegisterAppender("engine", new VesselConsoleAppender());
        Config.Current = new([new(true, LogLevel.Info, "^Tests$", ["engine"], null, false)]);
        using var logger = new Logger("Tests");

        Worker.Run(() =>
        {
            logger.Info("1");
            logger.Warn("2");
            Logger.ProcessLoggedMessages();   // does nothing on other threads
        });
        // The main thread writes at once and so overtakes the two waiting lines, which follow with
        // the next frame. The exception becomes an entry of its own.
        logger.Error("main", new IOException("broken"));
        Assert.Equal("Error: [Tests] ERROR: main - with exception:|Exception: IOException: broken", TakeEntries());
        Frames(1);
        Assert.Equal("Log: [Tests] INFO: 1|Warning: [Tests] WARN: 2", TakeEntries());

        Worker.Run(() => logger.Info("3"));
        // On the main thread this call delivers the waiting line without a frame.
        Logger.ProcessLoggedMessages();
        Assert.Equal("Log: [Tests] INFO: 3", TakeEntries());

        // Without this object nothing reaches the engine's log, not even a message from the main
        // thread.
        Scene.FindByName("Vessel QLogger Dispatcher")!.DestroyNow();
        logger.Info("nowhere");
        Logger.ProcessLoggedMessages();
        Assert.Equal("", TakeEntries());
    }

    [Fact]
    public void With_the_engine_the_console_appender_writes_to_the_engines_log()
    {
        VesselCore.Register();
        try
        {
            Config.Current = null;
            Assert.IsType<VesselConsoleAppender>(Config.GetAppender(0));
            // The call reports success, but the place keeps the engine's appender and a warning is
            // logged.
            Assert.True(Config.RegisterAppender("console", new ConsoleAppender()));
            Assert.IsType<VesselConsoleAppender>(Config.GetAppender(0));
            Assert.StartsWith("Warning: [Quarro.Core.QLogger.Config] WARN: NO LONGER SUPPORTED: ", TakeEntries());
        }
        finally { ErrorSink.SetTarget(Console.Error.WriteLine); }
    }

    [Fact]
    public void InkvaleAppender_writes_message_exception_and_stack_trace_in_one_line()
    {
        // Noon is given in local time and passed as UTC, so the check below holds in every time
        // zone only if the appender converts it back.
        var noon = new DateTime(2024, 5, 1, 12, 0, 0, DateTimeKind.Local);
        new InkvaleAppender().WriteMessage(LogLevel.Warn, "Quarro.X", "text", new IOException("broken"), "here", noon.ToUniversalTime());
        Assert.StartsWith("2024-05-01 12:00:00.0000000", engineLog.Entries[0].Text);
        // The exception was never thrown and has no stack trace, so nothing follows "Exception
        // stack: ".
        Assert.Equal("Warning: (v) [Quarro.X] WARN: text - with exception: broken - Stack trace: here - Exception stack: |Exception: IOException: broken", TakeEntries());
    }

    [Fact]
    public void Entries_of_the_engines_log_are_forwarded_to_the_loggers_once()
    {
        CapturedLog.Route();
        Config.RegisterAppender("engine", new VesselConsoleAppender());
        Config.Current.AddLogConfig(new(true, LogLevel.Info, ".*", ["engine"], null, false));
        using var log = new CapturedLog();
        using var forwarder = new LogCallbackForwarder();
        var broken = Record.Exception(new Queue<string>().Dequeue)!;   // its stack trace does not contain the loggers
        // From here on each message that the appender writes to the engine's log also reaches the
        // forwarder. It must not log these again, or every message would appear twice and be
        // written once more in turn.
        EngineLog.Written += forwarder.Handler;
        try
        {
            EngineLog.Write(LogKind.Assert, "a", "s");
            EngineLog.Write(LogKind.Warning, "w", "s");
            EngineLog.Write(LogKind.Log, "l", "s");
            Log<EngineLogTests>.Error("own");
            // This message is written to the engine's log during the next frame, when the logging
            // call is no longer on the stack, so the forwarder has to recognise it in that case
            // too.
            Worker.Run(() => Log<EngineLogTests>.Error(broken, "worker's"));
            Frames(1);
        }
        finally { EngineLog.Written -= forwarder.Handler; }

        const string name = "Quarro.Core.VesselUtil.LogCallbackForwarder";
        // An assertion arrives as an error, and the engine's stack is appended to the text after a
        // line break. The loggers' own two messages appear once, under their own names.
        Assert.Equal([new(LogLevel.Error, name, "a\ns", null), new(LogLevel.Warn, name, "w\ns", null), new(LogLevel.Info, name, "l\ns", null),
            new(LogLevel.Error, typeof(EngineLogTests).FullName!, "own", null), new(LogLevel.Error, typeof(EngineLogTests).FullName!, "worker's", broken)], log.Lines);
    }
}

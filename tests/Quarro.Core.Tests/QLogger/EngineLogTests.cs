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

    /// <summary>What was written since the last look, without the times.</summary>
    string Written()
    {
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
            Logger.ProcessLoggedMessages();   // not its business
        });
        logger.Error("main", new IOException("broken"));
        Assert.Equal("Error: [Tests] ERROR: main - with exception:|Exception: IOException: broken", Written());
        Frames(1);
        Assert.Equal("Log: [Tests] INFO: 1|Warning: [Tests] WARN: 2", Written());

        Worker.Run(() => logger.Info("3"));
        Logger.ProcessLoggedMessages();
        Assert.Equal("Log: [Tests] INFO: 3", Written());

        Scene.FindByName("Vessel QLogger Dispatcher")!.DestroyNow();
        logger.Info("nowhere");
        Logger.ProcessLoggedMessages();
        Assert.Equal("", Written());
    }

    [Fact]
    public void Beside_the_engine_its_log_is_the_console()
    {
        VesselCore.Register();
        try
        {
            Config.Current = null;
            Assert.IsType<VesselConsoleAppender>(Config.GetAppender(0));
            Assert.True(Config.RegisterAppender("console", new ConsoleAppender()));
            Assert.IsType<VesselConsoleAppender>(Config.GetAppender(0));
            Assert.StartsWith("Warning: [Quarro.Core.QLogger.Config] WARN: NO LONGER SUPPORTED: ", Written());
        }
        finally { ErrorSink.SetTarget(Console.Error.WriteLine); }
    }

    [Fact]
    public void The_readable_console_tells_all_in_one_line()
    {
        new InkvaleAppender().WriteMessage(LogLevel.Warn, "Quarro.X", "text", new IOException("broken"), "here", DateTime.UtcNow);
        Assert.Equal("Warning: (v) [Quarro.X] WARN: text - with exception: broken - Stack trace: here - Exception stack: |Exception: IOException: broken", Written());
    }

    [Fact]
    public void Entries_of_the_engine_reach_the_loggers_once()
    {
        CapturedLog.Route();
        Config.RegisterAppender("engine", new VesselConsoleAppender());
        Config.Current.AddLogConfig(new(true, LogLevel.Info, ".*", ["engine"], null, false));
        using var log = new CapturedLog();
        using var forwarder = new LogCallbackForwarder();
        var broken = Record.Exception(new Queue<string>().Dequeue)!;   // thrown where no stack names the loggers
        EngineLog.Written += forwarder.Handler;
        try
        {
            EngineLog.Write(LogKind.Assert, "a", "s");
            EngineLog.Write(LogKind.Warning, "w", "s");
            EngineLog.Write(LogKind.Log, "l", "s");
            Log<EngineLogTests>.Error("own");
            Worker.Run(() => Log<EngineLogTests>.Error(broken, "worker's"));
            Frames(1);
        }
        finally { EngineLog.Written -= forwarder.Handler; }

        const string name = "Quarro.Core.VesselUtil.LogCallbackForwarder";
        Assert.Equal([new(LogLevel.Error, name, "a\ns", null), new(LogLevel.Warn, name, "w\ns", null), new(LogLevel.Info, name, "l\ns", null),
            new(LogLevel.Error, typeof(EngineLogTests).FullName!, "own", null), new(LogLevel.Error, typeof(EngineLogTests).FullName!, "worker's", broken)], log.Lines);
    }
}

using Quarro.Core.QLogger;
using Quarro.Core.VesselUtil;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.DebugMenu;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Desktop;

namespace Tallowmere;

/// <summary>Starts the game.</summary>
public static class Program
{
    const string Title = "Tallowmere";

    public static int Main()
    {
        StandardStreams.ReplaceClosed();
        EngineLog.ShowsErrorsOnly = !Console.IsErrorRedirected && !AppConfig.HasDebugMenu;   // in a terminal, players see only errors; a log file contains everything
        DataFolder? folder;
        try { folder = DataFolder.Reserve(Device.DataPath); }
        catch (TimeoutException)
        {
            GameWindow.Tell(Title, "Tallowmere is open already, but does not respond.\nIf it shows a message, please answer that. Otherwise end it, or wait a moment, and start it again.");
            return 1;
        }
        catch (UnauthorizedAccessException denied)
        {
            GameWindow.Tell(Title, $"Tallowmere may not use its own files.\nThey may belong to another user, because the game was once started as administrator.\n\n{denied.Message}");
            return 1;
        }
        if (folder is null) return 0;   // the game was already open, and its window is now in front
        using (folder) return Play(folder);
    }

    static int Play(DataFolder folder)
    {
        Preferences.Current = new(Path.Combine(Device.DataPath, "preferences.json"));
        using var local = new LocalServices();
        Func<ServicesAddress> findServices = ServicesAddress.Configured is { } named ? () => named : local.Start;
        Task.Run(findServices);
        var preparations = Preparations.Begin();
        try
        {
            GameWindow.Run(new(Title) { Icon = GameIcon.Sprite, FirstPictureShown = () => folder.Listen(GameWindow.Raise) }, scene =>
            {
                VesselCore.Start();
                var app = GameScene.Begin(scene, findServices, preparations);
                Task? compiling = null;   // started only once, also if the game restarts in its window
                app.LoadingComplete += () =>
                {
                    GC.Collect();   // what was loaded stays, so that later collections need not move it
                    compiling ??= CompileInAdvance();   // while the player looks at the title
                };
            });
        }
        catch (NoWindowException missing)
        {
            Console.Error.WriteLine(missing.Message);
            return 1;
        }
        return 0;
    }

    /// <summary>Compiles the code of the game and the engine in the background. If that fails, methods are compiled when they are called for the first time.</summary>
    static async Task CompileInAdvance()
    {
        try { await Precompiler.Compile(typeof(Program).Assembly, typeof(Precompiler).Assembly).ConfigureAwait(false); }
        catch (Exception failure) { Log<AppManager>.Error(failure, "The game's code could not be compiled in advance."); }
    }
}

using System.Diagnostics;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Vessel;

namespace Benchmarks.App;

/// <summary>
/// Compares the loading time of the game, without a window, with that of the work that it cannot avoid: signing in, and loading the content, the word
/// lists and the player, each called directly. The measurement ends when the progress bar is full, which the game then shows for a second.
/// </summary>
static class WayToPlay
{
    const int Starts = 15;

    public static void Compare()
    {
        var folder = Directory.CreateTempSubdirectory("way-to-play").FullName;
        using var server = BackendServer.Start(new() { Folder = folder }).GetAwaiter().GetResult();
        var address = new ServicesAddress(server.Address, BackendServer.LocalAppId);
        EngineLog.Output = null;

        var (direct, game) = (new double[Starts], new double[Starts]);
        for (var i = -3; i < Starts; i++)   // alternately, so that the load of the machine affects both; the first three rounds only warm up
        {
            var (one, other) = (Measure(address, CallDirectly), Measure(address, Load));
            if (i >= 0) (direct[i], game[i]) = (one, other);
        }
        var (directMedian, gameMedian) = (direct.Order().ElementAt(Starts / 2), game.Order().ElementAt(Starts / 2));
        Console.WriteLine($"Loading the game takes {gameMedian:0} ms, {gameMedian / directMedian:0.00} times as long as the unavoidable work alone ({directMedian:0} ms); medians of {Starts} starts");
        Directory.Delete(folder, recursive: true);
    }

    static double Measure(ServicesAddress address, Action<Scene, AppManager> way)
    {
        using var scene = new Scene();
        VesselCore.Start();
        Preferences.Current = new();   // a new player, who has already accepted the terms
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        var app = GameScene.Begin(scene, () => address, new());
        GC.Collect();
        var start = Stopwatch.GetTimestamp();
        way(scene, app);
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    static void Load(Scene scene, AppManager app)
    {
        app.Preparations = Preparations.Begin();
        var isLoaded = false;
        app.LoadingProgress += (progress, _) => isLoaded = progress >= 1;
        while (!isLoaded)
        {
            if (app.LoadingError is { } error) throw new InvalidOperationException($"{error}");
            Step(scene);
        }
    }

    static void CallDirectly(Scene scene, AppManager app)
    {
        app.SetupManagers();
        app.FindServices = null;   // otherwise the game would start to load by itself
        Await(app.PackageProvider!.AutoLogin());
        for (var loading = app.AssetManager.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
        app.InGameManager.registerDictionaries(app.Preparations.Words.GetAwaiter().GetResult());
        while (app.GetPlayerId() is null) Step(scene);
        Await(app.PlayerDataManager.Login());

        void Await<T>(Task<T> task) where T : Result
        {
            while (!task.IsCompleted) Step(scene);
            if (!task.Result.IsSuccessful) throw new InvalidOperationException($"{task.Result.ErrorInfo}");
        }
    }

    static void Step(Scene scene) => scene.Step(TimeSpan.FromSeconds(1 / 60d));
}

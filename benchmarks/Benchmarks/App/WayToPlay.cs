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
/// How long loading takes without a window, beside what it cannot do without: signing in, taking in the content, the lists of words and
/// the player, each called directly. The second before the end, which is there for the eyes, does not count.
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
        for (var i = -3; i < Starts; i++)   // in turn, so that both meet the same machine; the first ones compile
        {
            var (one, other) = (Measure(address, CallDirectly), Measure(address, Load));
            if (i >= 0) (direct[i], game[i]) = (one, other);
        }
        var (directMedian, gameMedian) = (direct.Order().ElementAt(Starts / 2), game.Order().ElementAt(Starts / 2));
        Console.WriteLine($"Called directly: {directMedian:0} ms. The game: {gameMedian:0} ms, {gameMedian / directMedian:0.00} times as long.");
        Directory.Delete(folder, recursive: true);
    }

    static double Measure(ServicesAddress address, Action<Scene, AppManager> way)
    {
        using var scene = new Scene();
        VesselCore.Start();
        Preferences.Current = new();   // a new player, who need not read the terms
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
        var isThere = false;
        app.LoadingProgress += (progress, _) => isThere = progress >= 1;
        while (!isThere)
        {
            if (app.LoadingError is { } error) throw new InvalidOperationException($"{error}");
            Step(scene);
        }
    }

    static void CallDirectly(Scene scene, AppManager app)
    {
        app.SetupManagers();
        app.FindServices = null;   // or it would begin to load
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

using System.Diagnostics;
using System.Runtime.CompilerServices;
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Quarro.Core.VesselUtil;
using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

/// <summary>The whole game without a window, from its start on, beside services in a folder that the test leaves empty.</summary>
[Collection(nameof(GameCollection))]
public abstract class StartTest : IDisposable
{
    static readonly Preparations shared = new();

    readonly string dataPath = Device.DataPath;
    protected readonly string folder = Directory.CreateTempSubdirectory("start").FullName;

    protected StartTest()
    {
        VesselCore.Start();
        Preferences.Current = new();
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        Device.DataPath = folder;
        DeviceInfo.ClearCache();
        Server = BackendServer.Start(new() { Folder = folder, LiveContent = Path.Combine(folder, "live.json") }).GetAwaiter().GetResult();
        Address = new(Server.Address, BackendServer.LocalAppId) { IsLocal = true, Portal = Server.Portal };
    }

    protected Scene Scene { get; } = new();

    protected BackendServer Server { get; }

    protected ServicesAddress Address { get; set; }

    protected AppManager App { get; private set; } = null!;

    protected Preparations Preparations { get; set; } = shared;

    protected void Begin(Func<ServicesAddress>? findServices = null)
    {
        App = GameScene.Begin(Scene, findServices ?? (() => Address), Preparations);
        Frame();
    }

    protected void Frame(double seconds = .001) => Scene.Step(TimeSpan.FromSeconds(seconds));

    /// <summary>Lets frames pass, as fast as the services answer.</summary>
    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Patience.Until(reached, () => Frame(), what);

    /// <summary>Lets the game load, by somebody who accepts the terms, and tells how that ended.</summary>
    protected string Load()
    {
        var isComplete = false;
        void Complete() => isComplete = true;
        App.LoadingComplete += Complete;
        Until(() =>
        {
            if (App.UIManager.PopupsOpen && Scene.Find<TermsOfServiceController>() is { IsOpen: true, IsLeaving: false } terms) terms.OnAcceptButtonClicked();
            return !App.IsLoading;
        });
        App.LoadingComplete -= Complete;
        return isComplete ? "play"
            : Scene.Find<SimpleMessageModalController>() is { IsOpen: true } message ? message._title.Content == "Error" ? "error" : "offline"
            : Scene.Find<AlertController>() is { IsOpen: true } alert ? alert.HeaderLabel!.Content
            : "nothing";
    }

    /// <summary>
    /// Begins the game anew while a step of its start waits for a service that never answers, and stays until the old start waits no longer.
    /// Tells how the new one ended.
    /// </summary>
    protected string LoadAfterGivingUp(string step, string service, Action? setUp = null)
    {
        Server.Faults.Plan(Fault.NoAnswer, service);
        (Address, var patient) = (Address with { Patience = TimeSpan.FromSeconds(1) }, Address);
        Begin();
        setUp?.Invoke();
        var isThere = false;
        App.LoadingProgress += (_, reached) => isThere |= reached == step;
        Until(() => isThere || !App.IsLoading);
        Frame();
        var asked = Stopwatch.StartNew();
        Address = patient;
        App.Restart();
        var end = Load();
        Until(() => asked.Elapsed.TotalSeconds > 1.1);
        return end;
    }

    public virtual void Dispose()
    {
        Scene.Dispose();
        Server.Dispose();
        CapturedLog.Route();
        TimeStamp.Clock = TimeProvider.System;
        GameState.Reset();
        Device.DataPath = dataPath;
        Directory.Delete(folder, recursive: true);
        GC.SuppressFinalize(this);
    }
}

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

/// <summary>
/// Base for tests that run the whole game from its start, without a window, and with its own services in a temporary folder. They run one after
/// another, because the whole process shares the scene and the preferences.
/// </summary>
[Collection(nameof(StartTest))]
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

    /// <summary>Steps short frames until the condition holds, for example until a service has answered.</summary>
    protected void Until(Func<bool> reached, [CallerArgumentExpression(nameof(reached))] string what = "") => Polling.Until(reached, () => Frame(), what);

    /// <summary>
    /// Steps frames until loading has ended, and accepts the terms if they are shown. Returns "play" if the game can be played, "error" or "offline" for a
    /// message, the title of an alert, or else "nothing".
    /// </summary>
    protected string Load()
    {
        var isComplete = false;
        void Complete() => isComplete = true;
        App.LoadingComplete += Complete;
        Until(() =>
        {
            if (App.UIManager.PopupsOpen && Scene.Find<TermsOfServiceController>() is { IsOpen: true, IsClosing: false } terms) terms.OnAcceptButtonClicked();
            return !App.IsLoading;
        });
        App.LoadingComplete -= Complete;
        return isComplete ? "play"
            : Scene.Find<SimpleMessageModalController>() is { IsOpen: true } message ? message._title.Content == "Error" ? "error" : "offline"
            : Scene.Find<AlertController>() is { IsOpen: true } alert ? alert.HeaderLabel!.Content
            : "nothing";
    }

    /// <summary>
    /// Restarts the game while its start waits for a service that never answers, and lets that request time out after the new start. Returns how the new
    /// start has ended, as <see cref="Load"/> does.
    /// </summary>
    protected string LoadAfterGivingUp(string service, Action? setUp = null)
    {
        using var time = new KitClock { Now = DateTime.UtcNow };
        Server.Faults.Plan(Fault.NoAnswer, service);
        Begin();
        setUp?.Invoke();
        Until(() => Server.Faults.IsOver);
        App.Restart();
        var end = Load();
        time.Pass(Address.Timeout.TotalSeconds);
        Frame();
        Frame();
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

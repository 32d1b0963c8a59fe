using System.Globalization;
using System.Numerics;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Immediate;
using Vessel.Input;

namespace Tallowmere.DebugMenu;

/// <summary>
/// The developers' menu, which shows and changes the state of the running game. If TALLOWMERE_DEBUG is 1, F1 opens it, also while the game is
/// loading and after loading has failed.
/// </summary>
public sealed class DebugManager : BaseManager
{
    const int FramesToRead = 240;
    const string NotifToken = "DebugNotifRequest";

    readonly float sizeGUI = 4;
    readonly List<ViewData> views = [];
    Vector3 guisf;
    SceneObject? overlay, sheet;
    Vector2 buttonsScrollPos;
    Rect windowRect = new(0, 0, 120, 50);
    BaseDebugView? currentView;
    DebugLogView? logView;
    int resetPidCountdown, failureCountdown;
    string? failure;

    /// <summary>A page of the menu, and the text of the button that opens it.</summary>
    public readonly record struct ViewData(string Name, BaseDebugView View);

    public IReadOnlyList<ViewData> Views => views;

    /// <summary>Whether the menu is open. Nothing behind an open menu can be pressed.</summary>
    public bool DebugMenuShowing
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            overlay.OrNull()?.SetActive(value);
            sheet.OrNull()?.Destroy();
            sheet = value ? MakeSheet() : null;
        }
    }

    // ---- Lifetime ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        if (appManager.UIManager.OverlayViewport is not null) overlay = CreateOverlay();
        if (!AppConfig.HasDebugMenu) return;
        AddView("Log", logView = new());
        AddView("Counters", new DebugCounterView());
        AddView("Events", new DebugEventsView());
        AddView("Info", new DebugInfoView());
        AddView("Items", new DebugItemsView());
        AddView("Levels", new DebugLevelView());
        AddView("Quests", new DebugQuestView());
        AddView("Scripted actions", new DebugScriptableActionView());
        AddView("Stars", new DebugStarsMenu());
        AddView("Time", new DebugTimeView());
    }

    public void AddView(string name, BaseDebugView view)
    {
        view.Initialize(_appManager);
        views.Add(new(name, view));
    }

    protected override void OnShutdown()
    {
        foreach (var view in views) view.View.Shutdown();
        views.Clear();
        DebugMenuShowing = false;
        overlay.OrNull()?.Destroy();
        (overlay, currentView, logView) = (null, null, null);
        _appManager.QADEUIManager.OrNull()?.HideMenu();   // its ads end with the session of the ad library
    }

    protected override void OnDestroyed() => OnShutdown();

    protected override void OnUpdate()
    {
        if (resetPidCountdown > 0) resetPidCountdown--;
        if (failureCountdown > 0 && --failureCountdown == 0) failure = null;
        foreach (var view in views) view.View.Update();
        if (AppConfig.HasDebugMenu && Scene.Input.WasPressed(Key.F1)) DebugMenuShowing = !DebugMenuShowing;
    }

    /// <summary>Creates an overlay that darkens the game and blocks presses.</summary>
    SceneObject CreateOverlay()
    {
        var blocker = new SceneObject("DebugOverlayBlocker");
        blocker.SetActive(false);
        blocker.Transform.SetParent(_appManager.UIManager.OverlayViewport, keepPlace: false);
        blocker.Transform.Size = new(10000);
        blocker.Add<Picture>(static p => p.Tint = Color.Black.WithAlpha(.5f));
        return blocker;
    }

    /// <summary>Creates the canvas of the menu. This happens at each opening, so that the menu lies in front of everything else.</summary>
    SceneObject MakeSheet()
    {
        var sheet = Canvas.Make("Debug menu").Object;
        sheet.Add<FillsView>();
        sheet.Add<InputCover>(cover => (cover.Order, cover.Escaped) = (InputCover.OverEverything, () => DebugMenuShowing = false));
        sheet.Add<GuiView>(view => view.Code = DrawDebugMenu);
        return Scene.Add(sheet);
    }

    // ---- The window ----

    public void DrawDebugMenu()
    {
        var screen = Scene.ScreenSize;
        var scale = sizeGUI * MathF.Min(screen.X / Canvas.Size.X, screen.Y / Canvas.Size.Y);
        guisf = new(scale, scale, 1);
        var bar = Canvas.Size.X * .05f / sizeGUI;   // wide enough for a finger
        Gui.Skin.VerticalScrollBar = Gui.Skin.VerticalScrollBar with { FixedWidth = bar };
        Gui.Skin.VerticalScrollBarThumb = Gui.Skin.VerticalScrollBarThumb with { FixedWidth = bar };
        Gui.Place(new(guisf.X, guisf.Y), scale);
        windowRect = windowRect with { Width = screen.X / scale, Height = screen.Y / scale };
        using (Gui.Window("Debug Menu", windowRect)) OnDrawWindow(0);
    }

    void OnDrawWindow(int windowId)
    {
        if (Gui.Button("Close")) DebugMenuShowing = false;
        using var box = Gui.Vertical(Gui.Skin.Box);
        if (currentView is { } current)
        {
            if (Gui.Button("Back")) currentView = null;
            else Draw(current);
            return;
        }
        using var list = Gui.ScrollView(ref buttonsScrollPos, showsBar: true);
        DrawButtons();
        foreach (var (name, view) in views)
        {
            if (!Gui.Button(name)) continue;
            (currentView, failure) = (view, null);
            view.Open();
            break;
        }
    }

    /// <summary>Draws a page. An exception is logged and shown below the page for a while; the game continues.</summary>
    void Draw(BaseDebugView view)
    {
        try { view.DrawView(); }
        catch (Exception failure) { if (Gui.IsDrawing) Report(failure); }
        if (failure is not null) Gui.Label(failure, Gui.Skin.Label with { Color = Theme.EmberTop });
    }

    /// <summary>Logs an exception of a page, but only once if it is repeated in every frame.</summary>
    void Report(Exception failure)
    {
        if (this.failure != failure.Message) Log<DebugManager>.Error(failure, "A page of the debug menu has failed.");
        (this.failure, failureCountdown) = (failure.Message, FramesToRead);
    }

    void DrawButtons()
    {
        var (app, ui) = (_appManager, _appManager.UIManager);
        if (GUIUtils.GUILayoutToggleButton("(Toggle Debug UI)", !ui.DebugUIDisabled)) ui.DebugUIDisabled = !ui.DebugUIDisabled;
        if (GuardedButton("(Grant All Powerups)")) GrantAllPowerups();
        if (GuardedButton("(Unlock all levels)")) UnlockAllLevels();
        if (GuardedButton("(Grant All HUD Elements)")) GrantAllHudElements();
        if (Gui.Button(resetPidCountdown < 1 ? "(Reset PID)" : "(!! Confirm Reset? !!)")) ResetPid();
        if (Gui.Button("(Cause Error + Exception)")) throw new InvalidOperationException("This exception was manually thrown from the debug menu. ");
        if (Gui.Button("(Spawn Example Simple Message Popup)")) ui.ShowMessagePopup("Test Title", "Test Body", "OK");
        if (Gui.Button("(Restart)"))
        {
            app.Restart();
            DebugMenuShowing = false;
        }
        if (Gui.Button("(Request Notif Token)")) app.SocialEngine?.Notifications?.TokenManager.RequestPushNotificationToken().LogIfAnyErrors(Log<DebugManager>.Instance, NotifToken);
        if (logView is not null && Gui.Button("(Send Logs)")) SendLogs(logView.Logs);
        if (Gui.Button("(Open QADEDebugMenu)")) app.QADEUIManager.OrNull()?.ShowMenu();
        if (Gui.Button("(Raise Debug System Event)")) app.SystemEventManager.RaiseEvent(SystemEventType.DebugSystemEvent);
        if (Gui.Button("(Schedule LocalNotif 15s)")) app.NotificationManager.ScheduleNotification(new()
        {
            Title = "TestLocalNotifTitle",
            Text = "TestLocalNotifText",
            UniqueCategory = "debug",
            DateTime = DateTime.Now.AddSeconds(15).ToString(CultureInfo.InvariantCulture),
        });
    }

    /// <summary>Draws a button that does nothing while the game is loading.</summary>
    bool GuardedButton(string label) => Gui.Button(label) && !_appManager.IsLoading;

    // ---- Actions of the buttons ----

    static void GrantAllPowerups()
    {
        var counters = GameState.GetGameState();
        foreach (var item in ModelDatabase.GetAllOfType<PowerupItem>())
        {
            counters.setCounter($"system.unlock_{item.ModelId}", 1);
            counters.incrementCounter($"player.inventory.{item.ModelId}", 100);
        }
    }

    void UnlockAllLevels()
    {
        foreach (var chapter in GameEventManager.GetEventDictionary().Values) Unlock(chapter, chapter.levelList?.Count ?? 0);
        if (_appManager.UIManager.LevelMenuController is { HasEvent: true } map) map.Refresh();
    }

    /// <summary>Unlocks the first levels of a chapter by setting the counters that they require.</summary>
    internal static void Unlock(GameEvent chapter, int levels)
    {
        foreach (var level in chapter.levelList?.Take(levels) ?? [])
            foreach (var check in chapter.checks?.GetValueOrDefault(level) ?? []) GameState.GetGameState().setCounter("system." + check.counterName, check.value);
    }

    void GrantAllHudElements()
    {
        if (!ModelDatabase.TryGetModel<HudData>(Hud.Model, out var hud)) return;
        foreach (var button in hud.Buttons) GameState.GetGameState().setCounter(HudElement.UnlockCounter(button.HudElement), 1);
        _appManager.UIManager.Hud?.Refresh();
    }

    void ResetPid()
    {
        if (resetPidCountdown < 1)
        {
            resetPidCountdown = BaseDebugView.FramesToConfirm;
            return;
        }
        resetPidCountdown = 0;
        AppManager.data.countCall(StatsCommon.Settings, "reset_pid");
        _appManager.DeleteAllData();
        _appManager.Restart();
    }

    /// <summary>Sends the entries of the log view by mail. If they are too long, the oldest ones are left out.</summary>
    static void SendLogs(IReadOnlyList<DebugLogView.LogData> logs)
    {
        var (body, length) = ("", 0);
        for (var i = logs.Count - 1; i >= 0; i--)
        {
            var entry = $"\n\n[{logs[i].LogType}]\nMessage: {logs[i].Condition}\nStacktrace: {logs[i].StackTrace}";
            length += DebugMail.Escape(entry).Length;
            if (length > DebugMail.LongestAddress - 200 && body != "") break;   // 200 characters are reserved for the recipient and the subject
            body = entry + body;
        }
        DebugMail.Open(AppConfig.LogReportAddress, DebugMail.Escape("Logs Data From " + AppConfig.AppId), body);
    }
}

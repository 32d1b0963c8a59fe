using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.HUD;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Levels.Story;
using Tallowmere.Progress.Spellbook;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Start;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

public enum UIStack { Default, Dialog, Popup, PriorityPopup, Narrative }

/// <summary>The group of a short text that rises and fades. A <see cref="Unique"/> text replaces the previous unique one.</summary>
public enum FlyoutGroup { None, Unique }

public enum HudAnimationState { Hidden, Animating, Showing }

/// <summary>
/// Manages the layers of the interface and the screens and popups that are open on them. The other files of this class open elements,
/// change from screen to screen, and show short texts.
/// </summary>
public partial class UIManager : BaseManager
{
    // ---- The layers, from back to front ----

    public Transform? RootCanvasRectTransform;
    public CanvasContainer? DialogCanvasContainer, ModalCanvasContainer;
    public Transform? ScreenViewport;
    public Transform? ModalViewport;
    public SceneObject? TooltipContainer;

    /// <summary>The layer for rewards that fly to their counters: above popups and counters, below a story.</summary>
    public Transform? RewardViewport;

    /// <summary>The top layer, for objects that fly above everything, the loading overlay, and popups that block the game.</summary>
    public Transform? OverlayViewport;

    [Cloned] internal SceneObject? _inputBlocker;

    // ---- Elements that exist from the start ----

    public LoadingController? LoadingController;
    public EventCoordinationController? EventCoordinationController;
    public LevelMenuController? LevelMenuController;
    public NarrativeController? NarrativeController;
    public Hud? Hud;
    public SpellbookLiteController? SpellbookLiteController;

    /// <summary>The spellbook that was opened last.</summary>
    public SpellbookController? SpellbookController;

    /// <summary>The screen of the level; set by that screen itself.</summary>
    public GameScreenController? GameScreenController;

    /// <summary>The town behind all screens; null in tests that build no layers.</summary>
    internal Picture? _town;

    /// <summary>Whether the head-up display is visible; set by the display itself.</summary>
    public HudAnimationState HudAnimationState;

    /// <summary>While set, the letter grid ignores touches.</summary>
    public bool GridDisabled;

    const string DebugUIKey = "debug_ui_enabled";

    readonly Dictionary<UIStack, List<UIElement>> stacks = Enum.GetValues<UIStack>().ToDictionary(static stack => stack, static _ => new List<UIElement>());
    readonly List<UIScrim> scrims = [];
    readonly List<UIElement> uiElements = [];   // open dialogs and popups, the oldest first
    readonly List<UIElement> sceneElements = [];   // elements that belong to the scene; all others are clones, and are destroyed on shutdown
    bool inputBlocked;
    int shownFPS = -1;

    // ---- Start and shutdown ----

    public override void Initialize(AppManager appManager)
    {
        if (RootCanvasRectTransform is null)
        {
            Log<UIManager>.Error("Could not initialize UIManager due to null RootCanvasRectTransform");
            return;
        }
        base.Initialize(appManager);
        TimeSpentInAuthFlow = 0;
        FPSLabel?.Object.SetActive(!EnvironmentSettings.isStable);
        BuildAnchors();
        if (!InitAll(appManager)) return;

        var bus = appManager.SystemEventManager;
        bus.Subscribe(SystemEventType.OnUiElementOpen, OnBeforeUIOpen);
        bus.Subscribe(SystemEventType.OnUiElementClose, OnBeforeUIClose);
        bus.Subscribe(SystemEventType.OnUiElementClosed, OnUIClosed);
    }

    bool InitAll(AppManager appManager)
    {
        sceneElements.Clear();
        return InitBelow(ScreenViewport, "Failed to initialize screen: ") && InitBelow(ModalViewport, "Failed to initialize modal: ")
            && InitOne(Hud, "Failed to initialize HUD") && InitOne(NarrativeController, "Failed to initialize Narrative Controller");

        bool InitBelow(Transform? layer, string failure)
        {
            for (var i = 0; i < layer?.ChildCount; i++)
                if (layer.Child(i).Object is { IsDoomed: false } item && item.Get<UIElement>() is { } element && !InitOne(element, failure + item.Name)) return false;
            return true;
        }

        bool InitOne(UIElement? element, string failure)
        {
            if (!element.Exists() || sceneElements.Contains(element)) return true;
            sceneElements.Add(element);
            if (element.Init(appManager)) return true;
            Log<UIManager>.Error(failure);
            return false;
        }
    }

    /// <summary>Closes the scene's own elements, and destroys all clones.</summary>
    protected override void OnShutdown()
    {
        base.OnShutdown();
        Object.Scene?.Tweens.KillAll();   // an old slide would close the screen that opens next
        foreach (var element in sceneElements)
            if (element.Exists()) CloseForShutdown(element);
        DestroyClones(ScreenViewport);
        DestroyClones(ModalViewport);
        DestroyClones(RewardViewport);
        DestroyClones(OverlayViewport);
        SpellbookLiteController.OrNull()?.Object.SetActive(false);
        for (var i = scrims.Count - 1; i >= 0; i--) scrims[i].HideImmediate();
        CleanUp();
        ClearStacks();
        uiElements.Clear();
        (loadingOverlayInstance, previousBaseScreen, SpellbookController) = (null, null, null);
        (InputBlocked, GridDisabled) = (false, false);   // the code that set them will not reset them after a shutdown
        ToggleUiInput(true);
        flyouts.Clear();
    }

    /// <summary>
    /// Closes an element during shutdown. Exceptions are logged, so that the others close, too: an element may still access the player, who is gone by then.
    /// </summary>
    static void CloseForShutdown(UIElement element)
    {
        try { element.CloseImmediate(); }
        catch (Exception failure) { Log<UIManager>.Error(failure, "Exception while closing {0}", element.Object.Name); }
    }

    void DestroyClones(Transform? layer)
    {
        for (var i = 0; i < layer?.ChildCount; i++)
            if (layer.Child(i).Object is var item && !sceneElements.Exists(element => element.Object == item)) item.Destroy();
    }

    // ---- Stacks ----

    public bool PopupsOpen => CheckStack(UIStack.Popup);

    /// <summary>Whether a popup, the loading overlay or the account dialog covers the level, which then has to wait.</summary>
    public bool IsLevelCovered => PopupsOpen || CheckStack(UIStack.PriorityPopup) || IsLoadingOverlayOpen || PackageProvider.AuthCallbacksHandler is not null;

    /// <summary>The number of open elements that were opened by the game, not by the player.</summary>
    public int OpenAutoPops
    {
        get
        {
            var count = 0;
            foreach (var stack in stacks.Values)
                foreach (var element in stack)
                    if (element is { IsAutoPop: true, IsDestroyed: false }) count++;
            return count;
        }
    }

    public void PushToStack(UIStack stackType, UIElement element)
    {
        RemoveDestroyed(stackType);
        stacks[stackType].Add(element);
    }

    public void PopFromStack(UIStack stackType, UIElement element) => stacks[stackType].Remove(element);

    /// <summary>Whether any element is open on a stack. Destroyed elements do not count, even if they were never closed.</summary>
    public bool CheckStack(UIStack stack)
    {
        RemoveDestroyed(stack);
        return stacks[stack].Count > 0;
    }

    void RemoveDestroyed(UIStack stack) => stacks[stack].RemoveAll(static element => element.IsDestroyed);

    public void ClearStacks()
    {
        foreach (var stack in stacks.Values) stack.Clear();
    }

    // ---- Open elements, and the visibility of the head-up display ----

    void OnBeforeUIOpen(SystemEvent systemEvent)
    {
        if (systemEvent.Data is Popup or Dialog)
        {
            var element = (UIElement)systemEvent.Data;
            uiElements.Remove(element);
            uiElements.Add(element);
        }
        UpdateHudVisibility();
        UpdateKeyButtons();
    }

    void OnBeforeUIClose(SystemEvent systemEvent) => uiElements.Remove((UIElement)systemEvent.Data!);

    void OnUIClosed(SystemEvent systemEvent)
    {
        UpdateHudVisibility();
        UpdateKeyButtons();
    }

    /// <summary>Enables the buttons that keys press only on the topmost screen or popup.</summary>
    void UpdateKeyButtons()
    {
        for (var i = 0; i < uiElements.Count; i++)
            foreach (var button in uiElements[i].Object.GetAllBelow<KeyButton>()) button.Enabled = i == uiElements.Count - 1;
    }

    /// <summary>Shows those parts of the head-up display that all open elements allow, and hides the others.</summary>
    internal void UpdateHudVisibility()
    {
        uiElements.RemoveAll(static element => element.IsDestroyed);
        if (!Hud.Exists()) return;
        var (common, any) = (UIElement.WholeHud, uiElements.Count == 0 ? UIElement.WholeHud : 0);
        foreach (var element in uiElements)
        {
            if (element.IgnoreHudVisibility) continue;
            common &= element.GetHudVisibilityOptions();
            any |= element.GetHudVisibilityOptions();
        }
        Hud.SetHudVisibility(common & any);
    }

    // ---- Input ----

    /// <summary>Switches the input of screens and popups on or off.</summary>
    public void ToggleUiInput(bool enabled)
    {
        if (DialogCanvasContainer is not null) DialogCanvasContainer.GraphicRaycaster = enabled;
        if (ModalCanvasContainer is not null) ModalCanvasContainer.GraphicRaycaster = enabled;
    }

    /// <summary>Raised by a press on a screen while <see cref="InputBlocked"/> is set.</summary>
    public event Action? BlockedPress;

    public void OnBlockedPress() => BlockedPress?.Invoke();

    /// <summary>While set, the screens take no presses, but popups do.</summary>
    public bool InputBlocked
    {
        get => inputBlocked;
        set
        {
            inputBlocked = value;
            _inputBlocker?.SetActive(value);
        }
    }

    // ---- For developers ----

    /// <summary>The label with the frames per second, which release builds hide.</summary>
    public Text? FPSLabel;

    protected override void OnFrameUpdate()
    {
        base.OnFrameUpdate();
        if (EnvironmentSettings.isStable || FPSLabel is null || shownFPS == AppManager.AverageFPS) return;
        shownFPS = AppManager.AverageFPS;
        FPSLabel.Content = shownFPS.ToString(CultureInfo.InvariantCulture);
    }

    public bool DebugUIDisabled
    {
        get => Preferences.Current.GetInt(DebugUIKey) == 0;
        set
        {
            if (value == DebugUIDisabled) return;
            Preferences.Current.SetInt(DebugUIKey, value ? 0 : 1);
            _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnDebugUIToggled);
        }
    }

    // ---- Scrims ----

    public void RegisterScrim(UIScrim? scrim)
    {
        if (IsInitialized && scrim.Exists()) scrims.Add(scrim);
    }

    public void UnRegisterScrim(UIScrim? scrim)
    {
        if (IsInitialized && scrim is not null) scrims.Remove(scrim);
    }

    /// <summary>Does nothing, because scrims update themselves.</summary>
    public void UpdateScrims() { }

    public void CleanUp() => scrims.Clear();
}

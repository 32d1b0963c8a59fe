using System.Numerics;
using Quarro.Core.Util;
using Tallowmere.Account;
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Levels.Story;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Spellbook;
using Tallowmere.UI.Popups;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

public enum UIStack { Default, Dialog, Popup, PriorityPopup, Narrative }

/// <summary>Knows which elements are open, on which stack, and the layers on which they lie.</summary>
public class UIManager : BaseManager
{
    readonly Dictionary<UIStack, List<UIElement>> stacks = Enum.GetValues<UIStack>().ToDictionary(static stack => stack, static _ => new List<UIElement>());
    readonly List<UIScrim> _scrims = [];

    /// <summary>The layers, from back to front: screens, popups, and what flies over everything.</summary>
    public Transform? ScreenViewport;
    public Transform? ModalViewport;
    public Transform? OverlayViewport;

    /// <summary>While set, the letter grid ignores touches.</summary>
    public bool GridDisabled;

    /// <summary>How many elements are open that come up by themselves.</summary>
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

    // ---- Not built yet ----

    public enum AnchorPositions { TOP, BOTTOM, LEFT, RIGHT, CENTER }

    public LoadingController? LoadingController;
    public EventCoordinationController? EventCoordinationController;
    public LevelMenuController? LevelMenuController;
    public NarrativeController? NarrativeController;
    public Hud? Hud;
    public SpellbookLiteController? SpellbookLiteController;
    public SpellbookController? SpellbookController;
    public GameScreenController? GameScreenController;

    /// <summary>Templates; null until their screens are built.</summary>
    public SceneObject? SettingsController, TermsOfServiceController, SpellbookPrefab, BasicFlyout, LoadingOverlay, AuthUIPrefab, CompliancePrefab,
        SimpleMessagePrefab, AlertPopupController, ConfirmationModalPrefab, ATTDialogController;

    public SceneObject? TooltipContainer;

    public double TimeSpentInAuthFlow { get; private set; }

    public T? OpenDialog<T>(T? dialog, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog => throw new NotImplementedException();

    public T? OpenDialogPrefab<T>(SceneObject? template, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog => throw new NotImplementedException();

    public T? OpenDialogPrefab<T>(string path, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog => throw new NotImplementedException();

    public T? OpenPopupPrefab<T>(SceneObject? template, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true, UIStack stack = UIStack.Popup) where T : Popup => throw new NotImplementedException();

    public T? OpenPopupPrefab<T>(string path, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Popup => throw new NotImplementedException();

    public void OpenNarrativeDialog(string narrativeId, string contextId, Action? onClose = null) => throw new NotImplementedException();

    public AuthFlowUIController? OpenAuthFlowDialog() => throw new NotImplementedException();

    public void ShowErrorPopup(string title, string error, string buttonText, Action? onPress, ErrorInfo? errorInfo = null) => throw new NotImplementedException();

    public void ShowBlockingPopup(string title, string text) => throw new NotImplementedException();

    public void ToggleLoadingOverlay(bool toggle) => throw new NotImplementedException();

    public void ToggleUiInput(bool enabled) => throw new NotImplementedException();

    public Vector3 GetAnchor(AnchorPositions input) => throw new NotImplementedException();

    public Tween? Slide(UIElement element, AnchorPositions pos) => throw new NotImplementedException();

    public void TransitionScreens(Dialog toOpen, UIElement? toClose) => throw new NotImplementedException();

    public void QueueATTDialogAttempt(ATTPopupLocation fromLocation) => throw new NotImplementedException();

    public void RunActionQueue() => throw new NotImplementedException();

    public void PushToStack(UIStack stackType, UIElement element) => stacks[stackType].Add(element);

    public void PopFromStack(UIStack stackType, UIElement element) => stacks[stackType].Remove(element);

    /// <summary>Whether anything is open on a stack. What was destroyed is not, though it never closed.</summary>
    public bool CheckStack(UIStack stack)
    {
        stacks[stack].RemoveAll(static element => element.IsDestroyed);
        return stacks[stack].Count > 0;
    }

    public void ClearStacks()
    {
        foreach (var stack in stacks.Values) stack.Clear();
    }

    public void RegisterScrim(UIScrim scrim) => _scrims.Add(scrim);

    public void UnRegisterScrim(UIScrim scrim) => _scrims.Remove(scrim);
}

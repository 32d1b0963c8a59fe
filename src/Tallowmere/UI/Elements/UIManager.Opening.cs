using System.Diagnostics.CodeAnalysis;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Tallowmere.Account.Privacy;
using Tallowmere.Account.Settings;
using Tallowmere.Account.SignIn;
using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Spellbook;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Opens elements, and makes them from their templates: one call is enough.</summary>
public partial class UIManager
{
    // These are made when they are first asked for: the first picture does not wait for them.
    public SceneObject? SimpleMessagePrefab { get => field ??= Templates.Find(PopupTemplates.Message); set; }
    public SceneObject? ConfirmationModalPrefab { get => field ??= Templates.Find(PopupTemplates.Confirmation); set; }
    public SceneObject? AlertPopupController { get => field ??= Templates.Find(PopupTemplates.Alert); set; }
    public SceneObject? LoadingOverlay { get => field ??= Templates.Find(PopupTemplates.Overlay); set; }
    public SceneObject? TermsOfServiceController { get => field ??= Templates.Find(TermsOfServiceTemplate.Path); set; }
    public SceneObject? SettingsController { get => field ??= Templates.Find(SettingsTemplate.Path); set; }
    public SceneObject? CompliancePrefab { get => field ??= Templates.Find(ComplianceTemplate.Path); set; }
    public SceneObject? ATTDialogController { get => field ??= Templates.Find(ATTTemplate.Path); set; }
    public SceneObject? AuthUIPrefab { get => field ??= Templates.Find(AuthFlowTemplate.Path); set; }
    public SceneObject? SpellbookPrefab { get => field ??= Templates.Find(SpellbookTemplates.Book); set; }
    public SceneObject? BasicFlyout { get => field ??= Templates.Find(FlyoutTemplate.Path); set; }

    LoadingOverlayController? loadingOverlayInstance;

    /// <summary>The seconds for which the account dialog was open in this run, without pauses.</summary>
    public double TimeSpentInAuthFlow { get; private set; }

    // ---- Screens ----

    /// <param name="dialog">One that is open already stays so, and comes to the middle.</param>
    /// <param name="uiElementParams">What it is told.</param>
    /// <param name="onCloseCallback">Called once, when it has closed.</param>
    /// <param name="onOpenCallback">Sets it up, in this very call: it is open, and still comes in.</param>
    /// <param name="openChildren">Whether its parts open with it.</param>
    public T? OpenDialog<T>(T? dialog, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog
    {
        if (!Comes(dialog, ScreenViewport)) return null;
        dialog.Open(uiElementParams, onCloseCallback, openChildren);
        if (uiElementParams is not null) dialog.Transform.LocalPosition = dialog.Transform.LocalPosition with { Z = uiElementParams.PreferredZ };
        return Opened(dialog, "open_dialog", onOpenCallback);
    }

    /// <summary>Opens a new copy of a template.</summary>
    public T? OpenDialogPrefab<T>(SceneObject? template, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog =>
        OpenDialog(Make<T>(template, ScreenViewport), uiElementParams, onCloseCallback, onOpenCallback, openChildren);

    public T? OpenDialogPrefab<T>(string path, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog =>
        OpenDialogPrefab(Content.Template(path), uiElementParams, onCloseCallback, onOpenCallback, openChildren);

    public Dialog? OpenDialogPrefab(string path, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<Dialog>? onOpenCallback = null,
        bool openChildren = true) => OpenDialogPrefab<Dialog>(path, uiElementParams, onCloseCallback, onOpenCallback, openChildren);

    // ---- Popups ----

    /// <inheritdoc cref="OpenDialog"/>
    public T? OpenPopup<T>(T? popup, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true, UIStack stack = UIStack.Popup) where T : Popup
    {
        if (!Comes(popup, ModalViewport)) return null;
        if (stack == UIStack.PriorityPopup || popup.IsAutoPop)
        {
            _appManager.ScriptableActionManager.MakeWay();
            NarrativeController.OrNull()?.Close();
        }
        if (stack == UIStack.PriorityPopup) loadingOverlayInstance.OrNull()?.CloseImmediate();
        popup.Open(uiElementParams, onCloseCallback, null, openChildren, stack);
        return Opened(popup, "open_popup", onOpenCallback);
    }

    /// <summary>Opens a new copy of a template.</summary>
    public T? OpenPopupPrefab<T>(SceneObject? template, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true, UIStack stack = UIStack.Popup) where T : Popup =>
        OpenPopup(Make<T>(template, ModalViewport), uiElementParams, onCloseCallback, onOpenCallback, openChildren, stack);

    public T? OpenPopupPrefab<T>(string path, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Popup =>
        OpenPopupPrefab(Content.Template(path), uiElementParams, onCloseCallback, onOpenCallback, openChildren);

    public void Close(UIElement? uiElement)
    {
        if (uiElement.Exists()) uiElement.Close();
        else Log<UIManager>.Error("Attempted to Close null uiElement.");
    }

    /// <summary>Closes everything but the screen below all others.</summary>
    public void CloseAllToBase()
    {
        for (var i = uiElements.Count - 1; i >= 1; i--)
            if (uiElements[i].Exists()) uiElements[i].Close();
    }

    // ---- Some by name ----

    public void OpenNarrativeDialog(string narrativeId, string contextId, Action? onClose = null)
    {
        if (NarrativeController.OrNull() is { IsLeaving: true } last) last.CloseImmediate();   // or this one would be refused
        NarrativeController.OrNull()?.Open(null, new() { ContextId = contextId }, onClose, openChildren: false, stack: UIStack.Narrative);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnNarrativeActivated, narrativeId);
    }

    public void OpenSettingsModal()
    {
        if (OpenPopupPrefab<Popup>(SettingsController) is { } settings) Slide(settings, AnchorPositions.CENTER);
    }

    public void OpenSpellbookPopup()
    {
        SpellbookController = OpenPopupPrefab<SpellbookController>(SpellbookPrefab);
        if (SpellbookController is { } book) Slide(book, AnchorPositions.CENTER).OnComplete(book.TryPlayPFX);
    }

    /// <summary>Opens the pages about the player's data.</summary>
    /// <param name="state">What became of the account; null for one that is as it should be.</param>
    public void OpenComplianceDialog(ComplianceState? state) =>
        OpenDialogPrefab<ComplianceUIController>(CompliancePrefab)?.Open(_appManager.PackageProvider!, state);

    /// <summary>Opens the account dialog. While it is open, it answers what signing in asks, and there is no second one.</summary>
    public AuthFlowUIController? OpenAuthFlowDialog()
    {
        if (PackageProvider.AuthCallbacksHandler is AuthFlowUIController open) return open;

        var since = _appManager.TimeInFront;
        return OpenDialogPrefab<AuthFlowUIController>(AuthUIPrefab, null,
            onCloseCallback: () => TimeSpentInAuthFlow += (_appManager.TimeInFront - since).TotalSeconds,
            onOpenCallback: static dialog => PackageProvider.AuthCallbacksHandler = dialog);
    }

    public void ShowMessagePopup(string title, string message, string buttonText, Action? onPress = null, UIStack stack = UIStack.Popup) =>
        OpenPopupPrefab<SimpleMessageModalController>(SimpleMessagePrefab, stack: stack, onOpenCallback: popup =>
        {
            popup.Open(title, message, stack, buttonText, onPress);
            if (stack == UIStack.PriorityPopup) LiftOverAll(popup);
        });

    public void ShowErrorPopup(string title, string error, string buttonText, Action? onPress, ErrorInfo? errorInfo = null)
    {
        Log<UIManager>.Error(errorInfo?.ToString() ?? error);
        ShowMessagePopup(title, error, buttonText, onPress, UIStack.PriorityPopup);
    }

    /// <summary>Says why the game cannot go on. The player has no way past it.</summary>
    public void ShowBlockingPopup(string title, string text)
    {
        if (AlertPopupController is null)
        {
            Log<UIManager>.Error("No alert popup prefab set in ui manager");
            return;
        }
        OpenPopupPrefab<AlertController>(AlertPopupController, new() { HeaderText = title, BodyText = text }, stack: UIStack.PriorityPopup, onOpenCallback: LiftOverAll);
    }

    /// <summary>The account dialog lies over all other popups, too.</summary>
    void LiftOverAll(UIElement popup)
    {
        if (OverlayViewport is not null) popup.Transform.SetParent(OverlayViewport);
    }

    /// <summary>Whether the player has to wait, and can touch nothing.</summary>
    public bool IsWaiting => loadingOverlayInstance is { IsOpen: true };

    /// <summary>Covers everything while the player has to wait, but for what must have an answer.</summary>
    public new void ToggleLoadingOverlay(bool toggle)
    {
        if (!toggle)
        {
            loadingOverlayInstance.OrNull()?.Close();
            return;
        }
        if (LoadingOverlay is null || CheckStack(UIStack.PriorityPopup)) return;
        if (!loadingOverlayInstance.Exists()) loadingOverlayInstance = Make<LoadingOverlayController>(LoadingOverlay, OverlayViewport);
        if (loadingOverlayInstance is not { } overlay || !Comes(overlay, OverlayViewport)) return;
        overlay.Open(OverlayViewport, stack: UIStack.Default);
        overlay.Transform.MoveToFront();
    }

    // ---- How ----

    /// <summary>Brings an element to its layer and to the middle, before it is seen. False when there is none.</summary>
    bool Comes([NotNullWhen(true)] UIElement? element, Transform? layer)
    {
        if (element is { IsDestroyed: false, IsLeaving: true }) element.CloseImmediate();   // or it would be gone when it has left
        if (!element.Exists() || element.Object.IsDoomed)
        {
            Log<UIManager>.Error("Attempted to Open null uiElement.");
            return false;
        }
        if (element.CanOpen && layer is not null) element.Transform.SetParent(layer, keepPlace: false);
        PlaceAt(element.Object, AnchorPositions.CENTER);
        return true;
    }

    static T Opened<T>(T element, string what, Action<T>? tell) where T : UIElement
    {
        Count(what, element.Object);
        tell?.Invoke(element);
        return element;
    }

    /// <summary>A new copy of a template, ready to be opened. Null when there is no such template.</summary>
    T? Make<T>(SceneObject? template, Transform? layer) where T : UIElement
    {
        if (template?.Get<T>() is null) return null;
        var element = template.Clone(layer?.Object).Get<T>()!;
        element.Init(_appManager);
        return element;
    }

    static void Count(string what, SceneObject item, params string?[] more) => AppManager.data.countCall(StatsCommon.Journey, what, [item.Name, .. more]);
}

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

/// <summary>Opens screens and popups, and creates them from their templates if necessary.</summary>
public partial class UIManager
{
    // Templates. They are built when they are first used, so that they do not delay the first frame.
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

    /// <summary>The seconds for which the account dialog was open since the game was last started or restarted, without the time in the background.</summary>
    public double TimeSpentInAuthFlow { get; private set; }

    // ---- Screens ----

    /// <summary>Opens an element in the middle of its layer. Returns null if the element is null or destroyed.</summary>
    /// <param name="dialog">The element. If it is open already, it stays open and is moved to the middle.</param>
    /// <param name="uiElementParams">The arguments for the element.</param>
    /// <param name="onCloseCallback">Called once, when the element has closed.</param>
    /// <param name="onOpenCallback">Called before this method returns, to set up the element while its opening animation starts.</param>
    /// <param name="openChildren">Whether its child elements open, too.</param>
    public T? OpenDialog<T>(T? dialog, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action<T>? onOpenCallback = null,
        bool openChildren = true) where T : Dialog
    {
        if (!PrepareToOpen(dialog, ScreenViewport)) return null;
        dialog.Open(uiElementParams, onCloseCallback, openChildren);
        if (uiElementParams is not null) dialog.Transform.LocalPosition = dialog.Transform.LocalPosition with { Z = uiElementParams.PreferredZ };
        return CountOpened(dialog, "open_dialog", onOpenCallback);
    }

    /// <summary>Clones a template, and opens the clone.</summary>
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
        if (!PrepareToOpen(popup, ModalViewport)) return null;
        if (stack == UIStack.PriorityPopup || popup.IsAutoPop)
        {
            _appManager.ScriptableActionManager.InterruptTutorial();
            NarrativeController.OrNull()?.Close();
        }
        if (stack == UIStack.PriorityPopup) loadingOverlayInstance.OrNull()?.CloseImmediate();
        popup.Open(uiElementParams, onCloseCallback, null, openChildren, stack);
        return CountOpened(popup, "open_popup", onOpenCallback);
    }

    /// <summary>Clones a template, and opens the clone.</summary>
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

    /// <summary>Closes all screens and popups except for the lowest screen.</summary>
    public void CloseAllToBase()
    {
        for (var i = uiElements.Count - 1; i >= 1; i--)
            if (uiElements[i].Exists()) uiElements[i].Close();
    }

    // ---- Specific dialogs and popups ----

    public void OpenNarrativeDialog(string narrativeId, string contextId, Action? onClose = null)
    {
        if (NarrativeController.OrNull() is { IsClosing: true } last) last.CloseImmediate();   // while it is closing, it could not be opened again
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

    /// <summary>Opens the pages on which players manage their personal data.</summary>
    /// <param name="state">Why the account is closed or restricted; null for a normal account.</param>
    public void OpenComplianceDialog(ComplianceState? state) =>
        OpenDialogPrefab<ComplianceUIController>(CompliancePrefab)?.Open(_appManager.PackageProvider!, state);

    /// <summary>Opens the account dialog, or returns the one that is open. While it is open, it handles the callbacks of signing in.</summary>
    public AuthFlowUIController? OpenAuthFlowDialog()
    {
        if (PackageProvider.AuthCallbacksHandler is AuthFlowUIController open) return open;

        var since = _appManager.UnpausedTime;
        return OpenDialogPrefab<AuthFlowUIController>(AuthUIPrefab, null,
            onCloseCallback: () => TimeSpentInAuthFlow += (_appManager.UnpausedTime - since).TotalSeconds,
            onOpenCallback: static dialog => PackageProvider.AuthCallbacksHandler = dialog);
    }

    public void ShowMessagePopup(string title, string message, string buttonText, Action? onPress = null, UIStack stack = UIStack.Popup) =>
        OpenPopupPrefab<SimpleMessageModalController>(SimpleMessagePrefab, stack: stack, onOpenCallback: popup =>
        {
            popup.Open(title, message, stack, buttonText, onPress);
            if (stack == UIStack.PriorityPopup) MoveToOverlay(popup);
        });

    public void ShowErrorPopup(string title, string error, string buttonText, Action? onPress, ErrorInfo? errorInfo = null)
    {
        Log<UIManager>.Error(errorInfo?.ToString() ?? error);
        ShowMessagePopup(title, error, buttonText, onPress, UIStack.PriorityPopup);
    }

    /// <summary>Shows why the game cannot continue, in a popup that the player cannot close.</summary>
    public void ShowBlockingPopup(string title, string text)
    {
        if (AlertPopupController is null)
        {
            Log<UIManager>.Error("No alert popup prefab set in ui manager");
            return;
        }
        OpenPopupPrefab<AlertController>(AlertPopupController, new() { HeaderText = title, BodyText = text }, stack: UIStack.PriorityPopup, onOpenCallback: MoveToOverlay);
    }

    /// <summary>Moves a popup to the overlay layer, above everything else, even the account dialog.</summary>
    void MoveToOverlay(UIElement popup)
    {
        if (OverlayViewport is not null) popup.Transform.SetParent(OverlayViewport);
    }

    /// <summary>Whether the loading overlay is open, which blocks all input.</summary>
    public bool IsLoadingOverlayOpen => loadingOverlayInstance is { IsOpen: true };

    /// <summary>Shows or hides the loading overlay, which blocks all input. It is not shown while a priority popup waits for an answer.</summary>
    public new void ToggleLoadingOverlay(bool toggle)
    {
        if (!toggle)
        {
            loadingOverlayInstance.OrNull()?.Close();
            return;
        }
        if (LoadingOverlay is null || CheckStack(UIStack.PriorityPopup)) return;
        if (!loadingOverlayInstance.Exists()) loadingOverlayInstance = Make<LoadingOverlayController>(LoadingOverlay, OverlayViewport);
        if (loadingOverlayInstance is not { } overlay || !PrepareToOpen(overlay, OverlayViewport)) return;
        overlay.Open(OverlayViewport, stack: UIStack.Default);
        overlay.Transform.MoveToFront();
    }

    // ---- Helpers ----

    /// <summary>Moves an element to its layer and to the middle before it opens. Returns false if the element is null or destroyed.</summary>
    bool PrepareToOpen([NotNullWhen(true)] UIElement? element, Transform? layer)
    {
        if (element is { IsDestroyed: false, IsClosing: true }) element.CloseImmediate();   // otherwise its closing animation would hide it again
        if (!element.Exists() || element.Object.IsDoomed)
        {
            Log<UIManager>.Error("Attempted to Open null uiElement.");
            return false;
        }
        if (element.CanOpen && layer is not null) element.Transform.SetParent(layer, keepPlace: false);
        PlaceAt(element.Object, AnchorPositions.CENTER);
        return true;
    }

    static T CountOpened<T>(T element, string what, Action<T>? onOpen) where T : UIElement
    {
        Count(what, element.Object);
        onOpen?.Invoke(element);
        return element;
    }

    /// <summary>Clones a template and initialises the clone. Returns null if the template is null or has no component of this type.</summary>
    T? Make<T>(SceneObject? template, Transform? layer) where T : UIElement
    {
        if (template?.Get<T>() is null) return null;
        var element = template.Clone(layer?.Object).Get<T>()!;
        element.Init(_appManager);
        return element;
    }

    static void Count(string what, SceneObject item, params string?[] more) => AppManager.data.countCall(StatsCommon.Journey, what, [item.Name, .. more]);
}

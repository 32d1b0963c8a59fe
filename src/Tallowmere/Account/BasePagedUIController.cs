using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Motion;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account;

/// <summary>A dialog with several pages, of which one is shown. Pages slide sideways, and a history allows going back.</summary>
public abstract class BasePagedUIController : Dialog
{
    const float SlideSeconds = .5f;

    readonly List<BasePageController> pageHistory = [];
    Transform rectTransform = null!;
    BasePageController? currentPage;

    /// <summary>Whether to show or hide the loading overlay in the next frame. Subclasses set this instead of changing the overlay themselves.</summary>
    protected PreferredOverlayAction _preferredOverlayAction;

    /// <summary>The page that is shown; null before the first one.</summary>
    public BasePageController? CurrentPage => currentPage;

    // ---- Lifetime ----

    protected sealed override void OnCreated() => OnAwake();

    protected virtual void OnAwake() => rectTransform = Transform;

    protected override bool OnInit() => true;

    protected override void OnShown()
    {
        base.OnShown();
        if (_preferredOverlayAction is PreferredOverlayAction.None) return;
        UI.ToggleLoadingOverlay(_preferredOverlayAction is PreferredOverlayAction.Show);
        _preferredOverlayAction = PreferredOverlayAction.None;
    }

    protected override void OnPreClose()
    {
        base.OnPreClose();
        _preferredOverlayAction = PreferredOverlayAction.None;
        UI.ToggleLoadingOverlay(false);
        if (currentPage is null) return;
        currentPage.IsInteractionEnabled = false;   // an operation that began now would show the loading overlay, and nothing would hide it
        Slide(currentPage, AnchorPositions.CENTER, AnchorPositions.RIGHT);
    }

    /// <summary>Whether the loading overlay was last requested to be shown. The overlay itself follows only in the next frame.</summary>
    protected bool HasToWait { get; private set; }

    /// <summary>Shows or hides the loading overlay in the next frame.</summary>
    public void ToggleLoadingOverlay(bool toggle) =>
        (HasToWait, _preferredOverlayAction) = (toggle, toggle ? PreferredOverlayAction.Show : PreferredOverlayAction.Hide);

    // ---- Pages ----

    /// <summary>Slides a page in from one side, while the current one leaves on the other side.</summary>
    public void ShowPageSlide(BasePageController page, AnchorPositions from)
    {
        if (IsDestroyed) return;   // an operation may end after the dialog
        if (currentPage is { Object.IsActiveSelf: true } old)
        {
            Slide(old, AnchorPositions.CENTER, UI.GetOpositeAnchor(from));
            old.OnLeavePage();
        }
        Enter(page);
        Slide(page, from, AnchorPositions.CENTER);
    }

    public virtual void ShowPageInstant(BasePageController page) => Enter(page);

    void Enter(BasePageController page)
    {
        currentPage = page;
        page.OnEnterPage();
        page.Object.SetActive(true);
    }

    public Tween Slide(BasePageController target, AnchorPositions from, AnchorPositions to)
    {
        target.Transform.LocalPosition = GetAnchorPos(from);
        return target.Transform.MoveLocalTo(GetAnchorPos(to), SlideSeconds);
    }

    /// <summary>Returns the position of a page that is shown, or that has left to one side.</summary>
    public Vector3 GetAnchorPos(AnchorPositions anchor) => anchor switch
    {
        AnchorPositions.LEFT => new(-rectTransform.GetWidth(), 0, 0),
        AnchorPositions.RIGHT => new(rectTransform.GetWidth(), 0, 0),
        _ => Vector3.Zero,
    };

    public void RefreshCurrentPage() => currentPage.OrNull()?.Refresh();

    public void PrintPageError(string error) => currentPage.OrNull()?.OnError(error);

    public void ClearCurrentPageError() => currentPage.OrNull()?.ClearError();

    // ---- History ----

    /// <summary>Adds the current page to the history.</summary>
    public void TrySavePageHistory()
    {
        if (currentPage is { Object.IsActiveSelf: true } page) pageHistory.Add(page);
    }

    public BasePageController? PopHistory() => pageHistory.TryPopLast(out var page) ? page : null;

    public void ClearPageHistory() => pageHistory.Clear();
}

using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Motion;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Account;

/// <summary>A dialog of several pages, of which one is in view. They slide sideways, and a history leads back.</summary>
public abstract class BasePagedUIController : Dialog
{
    const float SlideSeconds = .5f;

    readonly List<BasePageController> pageHistory = [];
    Transform rectTransform = null!;
    BasePageController? currentPage;

    /// <summary>Steps that take time ask the player to wait through this, and never show the overlay themselves.</summary>
    protected PreferredOverlayAction _preferredOverlayAction;

    /// <summary>Null until the first page is shown.</summary>
    public BasePageController? CurrentPage => currentPage;

    // ---- Life ----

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
        currentPage.IsInteractionEnabled = false;   // what began now would ask the player to wait, and nobody would be left to end that
        Slide(currentPage, AnchorPositions.CENTER, AnchorPositions.RIGHT);
    }

    /// <summary>Whether the player was last asked to wait. The overlay comes a little later, and is still there when they can go on.</summary>
    protected bool HasToWait { get; private set; }

    /// <summary>Asks the player to wait, or lets them go on, from the next frame on.</summary>
    public void ToggleLoadingOverlay(bool toggle) =>
        (HasToWait, _preferredOverlayAction) = (toggle, toggle ? PreferredOverlayAction.Show : PreferredOverlayAction.Hide);

    // ---- Pages ----

    /// <summary>Brings a page in from one side, while the one in view leaves at the other.</summary>
    public void ShowPageSlide(BasePageController page, AnchorPositions from)
    {
        if (IsDestroyed) return;   // what was begun here may end later than the dialog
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

    /// <summary>Where a page is when it is in view, or has just left it.</summary>
    public Vector3 GetAnchorPos(AnchorPositions anchor) => anchor switch
    {
        AnchorPositions.LEFT => new(-rectTransform.GetWidth(), 0, 0),
        AnchorPositions.RIGHT => new(rectTransform.GetWidth(), 0, 0),
        _ => Vector3.Zero,
    };

    public void RefreshCurrentPage() => currentPage.OrNull()?.Refresh();

    public void PrintPageError(string error) => currentPage.OrNull()?.OnError(error);

    public void ClearCurrentPageError() => currentPage.OrNull()?.ClearError();

    // ---- The way back ----

    /// <summary>Remembers the page in view as the one to come back to.</summary>
    public void TrySavePageHistory()
    {
        if (currentPage is { Object.IsActiveSelf: true } page) pageHistory.Add(page);
    }

    public BasePageController? PopHistory() => pageHistory.TryPopLast(out var page) ? page : null;

    public void ClearPageHistory() => pageHistory.Clear();
}

using System.Collections;
using Quarro.Metrics.Analytics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Chapters;

/// <summary>The chapter selection: a book with one page for each chapter. After the last page comes the first one again.</summary>
public class EventCoordinationController : Dialog
{
    const string FlipSound = "e_sfx_flip_page";
    const float BackwardPitch = .92f, TurnSeconds = .3f, SecondsBeforeTurn = .7f;

    public SceneObject Content = null!;
    public CanvasGroup RightButton = null!, LeftButton = null!;

    /// <summary>The picture of the next chapter, to the right of the page.</summary>
    public Picture NextCard = null!;
    /// <summary>The picture of the previous chapter, to the left of the page.</summary>
    public Picture PreviousCard = null!;

    [Cloned] internal SceneObject? _neighbours;

    int current, next, previous, count;
    List<SceneObject> pages = [];
    List<GameEvent> events = [];
    SceneObject? currentPage, nextPage, previousPage;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen()
    {
        _appManager.SocialEngine?.SetGamePhase(GamePhase.InMainMenu);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnChapterSelectionOpened);
        base.OnBeforeOpen();
    }

    protected override void OnBeforeClose()
    {
        foreach (var page in pages) page.OrNull()?.Get<EventPageController>()?.CleanUp();
        base.OnBeforeClose();
    }

    // ---- The pages ----

    /// <summary>Creates the pages again and shows the first one.</summary>
    public void CreateEventPages() => CreateEventPages(static _ => 0);

    /// <summary>Creates the pages again and shows that of a chapter.</summary>
    /// <param name="chapter">Null for the player's current chapter: the first that is not finished, or else the last one.</param>
    public void ShowChapter(GameEvent? chapter) => CreateEventPages(events => Math.Max(0, events.IndexOf(chapter ?? FindCurrent(events)!)));

    /// <summary>Returns the first chapter that is not finished, or else the last one. Chapters that have not begun yet, or are over, are ignored.</summary>
    static GameEvent? FindCurrent(List<GameEvent> events)
    {
        var playable = AppManager.GetEvents(events, RequirementSetType.Active);
        return playable.Find(static chapter => !chapter.IsFinished) ?? playable.LastOrDefault();
    }

    void CreateEventPages(Func<List<GameEvent>, int> chooseFirst)
    {
        foreach (var page in pages) page.Destroy();
        pages = [];
        events = FilterEvents(GameEventManager.GetEventList());
        events.Sort(SortEvents);
        (current, count) = (chooseFirst(events), events.Count);
        (next, previous) = (current + 1 < count ? current + 1 : 0, current > 0 ? current - 1 : count - 1);
        (nextPage, previousPage) = (null, null);
        currentPage = RenderPage(current);
        RaiseViewed(current);

        var hasOthers = count > 1;
        if (hasOthers) RenderCurrentPage();
        UIUtils.SafeSetActive([RightButton, LeftButton], hasOthers);
        UIUtils.SafeSetActive(_neighbours, hasOthers);
        DisableArrows(false);   // an interrupted flip has left the arrows disabled
    }

    /// <summary>Creates the pages again from the present state of the chapters.</summary>
    public void Refresh() => CreateEventPages();

    /// <summary>Returns the chapters that are visible to the player.</summary>
    public List<GameEvent> FilterEvents(List<GameEvent> events) => AppManager.GetEvents(events, RequirementSetType.Visible);

    /// <summary>Compares two chapters by the order of their pages.</summary>
    public int SortEvents(GameEvent a, GameEvent b) => a.CompareTo(b);

    public SceneObject RenderPage(int index)
    {
        var gameEvent = index < events.Count ? events[index] : null;
        SceneObject? page = null;
        EventPageController? controller = null;
        try
        {
            page = Vessel.Content.Template(gameEvent!.eventPagePrefab!)!.CloneDetached();
            controller = page.Get<EventPageController>();
            page.Transform.SetParent(Content.Transform, keepPlace: false);
            controller!.Setup(_appManager, gameEvent);
            pages.Add(page);
            if (count > 1) SetupSmallCards();
            return page;
        }
        catch (Exception failure)
        {
            page?.Destroy();
            throw new InvalidOperationException(
                $"Failed to render event page {index} for {gameEvent?.eTID} (page? {page is not null}:{gameEvent?.eventPagePrefab} controller? {controller is not null}): {failure.Message} {failure.StackTrace}",
                failure);
        }
    }

    /// <summary>Creates the pages of the next and the previous chapter, hidden.</summary>
    public void RenderCurrentPage()
    {
        (nextPage, previousPage) = (RenderPage(next), RenderPage(previous));
        nextPage.SetActive(false);
        previousPage.SetActive(false);
    }

    public void SetupSmallCards()
    {
        Show(NextCard, next);
        Show(PreviousCard, previous);

        void Show(Picture card, int index) => card.Sprite = events[index].background is { } path ? Vessel.Content.Sprite(path) : null;
    }

    public void SafeDestroy(SceneObject? page)
    {
        if (page is null) return;
        pages.Remove(page);
        page.Destroy();
    }

    /// <summary>Shows the page of a chapter that has ended, and turns to the next one when the player has seen it.</summary>
    internal void AdvanceToNextChapter(GameEvent ended)
    {
        ShowChapter(ended);
        StartRoutine(TurnSoon());

        IEnumerator TurnSoon()
        {
            var page = currentPage;
            yield return Wait.Until(static () => !UniqueTask.IsTaskInProgress);
            yield return Wait.Seconds(SecondsBeforeTurn);
            if (IsOpen && currentPage == page) OnRightArrowClick();
        }
    }

    // ---- Turning pages ----

    public void OnRightArrowClick()
    {
        if (nextPage is null || !RightButton.Interactable) return;
        DisableArrows(true);
        _appManager.AudioManager.PlaySFX(FlipSound, 1);
        TransitionNext().OnComplete(() => OnPageTurned(1));
    }

    public void OnLeftArrowClick()
    {
        if (previousPage is null || !LeftButton.Interactable) return;
        DisableArrows(true);
        _appManager.AudioManager.PlaySFX(FlipSound, BackwardPitch);
        TransitionPrevious().OnComplete(() => OnPageTurned(-1));
    }

    public Tween TransitionNext()
    {
        currentPage!.SetActive(false);
        return Turn(nextPage!, next, from: 1);
    }

    public Tween TransitionPrevious()
    {
        currentPage!.Get<EventPageController>()!.FadeOut();
        return Turn(previousPage!, previous, from: -1);
    }

    /// <summary>Animates a page that swings in from the left (-1) or from the right (1).</summary>
    Tween Turn(SceneObject page, int index, int from)
    {
        var controller = page.Get<EventPageController>()!;
        controller.CanvasGroup.Alpha = 0;
        page.SetActive(true);
        RaiseViewed(index);
        var place = page.Transform.AnchoredPosition;
        var half = page.Transform.Size.X / 2;
        Tweens.Number(page.Transform, .25f, 1, TurnSeconds, width =>
        {
            page.Transform.LocalScale = new(width, 1, 1);
            page.Transform.AnchoredPosition = place + new System.Numerics.Vector2(from * half * (1 - width), 0);
        });
        return controller.FadeIn();
    }

    /// <summary>Makes the page that has swung in the current one, and creates its neighbours.</summary>
    void OnPageTurned(int step)
    {
        var (arrived, passed) = step > 0 ? (nextPage, previousPage) : (previousPage, nextPage);
        (current, next, previous) = (Round(current), Round(next), Round(previous));
        SafeDestroy(currentPage);
        currentPage = arrived;
        SafeDestroy(passed);
        RenderCurrentPage();
        DisableArrows(false);

        int Round(int index) => (index + step + count) % count;
    }

    /// <summary>Disables or enables both arrows. They are disabled during a flip, because a press would destroy the page that is swinging in.</summary>
    void DisableArrows(bool areDisabled) => RightButton.Interactable = LeftButton.Interactable = !areDisabled;

    void RaiseViewed(int index) => _appManager.SystemEventManager.RaiseEvent(SystemEventType.EventPageViewed, events[index].eTID);
}

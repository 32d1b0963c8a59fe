using System.Globalization;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Pictures;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>Leads from screen to screen. One slides in while another leaves.</summary>
public partial class UIManager
{
    public enum AnchorPositions { TOP, BOTTOM, LEFT, RIGHT, CENTER }

    const float SlideSeconds = .75f;

    /// <summary>A whole view away from the middle, so that what has slid there is out of sight in every window.</summary>
    public Transform? TopAnchor, BottomAnchor, LeftAnchor, RightAnchor;

    static readonly Dictionary<AnchorPositions, AnchorPositions> opposites = new()
    {
        [AnchorPositions.TOP] = AnchorPositions.BOTTOM,
        [AnchorPositions.BOTTOM] = AnchorPositions.TOP,
        [AnchorPositions.LEFT] = AnchorPositions.RIGHT,
        [AnchorPositions.RIGHT] = AnchorPositions.LEFT,
    };

    readonly Dictionary<AnchorPositions, Transform?> anchors = [];
    readonly List<Tween> slides = [];
    UIElement? previousBaseScreen;

    // ---- Where ----

    void BuildAnchors()
    {
        anchors[AnchorPositions.TOP] = TopAnchor;
        anchors[AnchorPositions.BOTTOM] = BottomAnchor;
        anchors[AnchorPositions.LEFT] = LeftAnchor;
        anchors[AnchorPositions.RIGHT] = RightAnchor;
        anchors[AnchorPositions.CENTER] = ScreenViewport;
    }

    /// <summary>A place in the world.</summary>
    public Vector3 GetAnchor(AnchorPositions input) => anchors.GetValueOrDefault(input)?.Position ?? Vector3.Zero;

    public AnchorPositions GetOpositeAnchor(AnchorPositions input)
    {
        if (opposites.TryGetValue(input, out var opposite)) return opposite;
        Log<UIManager>.Error("Anchor has no opposite: {0}", input);
        return input;
    }

    /// <summary>The screen below all others.</summary>
    public UIElement? GetCurrentBaseScreen() => uiElements.Find(static element => element.Exists());

    /// <summary>The screen that the last transition led away from.</summary>
    public UIElement? GetPreviousBaseScreen() => previousBaseScreen;

    public UIElement? GetPreviousBaseScreenSafe() => previousBaseScreen.OrNull() ?? EventCoordinationController;

    // ---- What waits until the player returns from a level ----

    /// <inheritdoc cref="CelebrationManager.RunNext"/>
    public void RunActionQueue() => _appManager.Celebrations.RunNext();

    /// <summary>Asks for permission to track the player, if the game should ask here, before anything is celebrated.</summary>
    public void QueueATTDialogAttempt(ATTPopupLocation fromLocation) => _appManager.Celebrations.Enqueue(() =>
    {
        if (!_appManager.TryPopATTDialog(fromLocation)) RunActionQueue();
    });

    // ---- Slides ----

    /// <summary>Moves an element to an anchor. It closes when it arrives at a side.</summary>
    public Tween Slide(UIElement element, AnchorPositions pos) =>
        Slide(element.Object, pos, SlideSeconds, Ease.InOutCubic, pos == AnchorPositions.CENTER ? null : element.Close);

    public Tween Slide(SceneObject go, AnchorPositions pos, float duration, Action? onCloseCallback = null) =>
        Slide(go, pos, duration, Ease.InOutSine, onCloseCallback);

    Tween Slide(SceneObject item, AnchorPositions to, float seconds, Ease ease, Action? then)
    {
        EndSlide(item);
        Count(to == AnchorPositions.CENTER ? "slide_open" : "slide_close", item);
        var slide = item.Transform.SlideTo(GetAnchor(to) with { Z = item.Transform.Position.Z }, seconds).Ease(ease).OnComplete(() => then?.Invoke());
        slides.Add(slide);
        return slide;
    }

    /// <summary>Puts something there at once, and keeps it there.</summary>
    void PlaceAt(SceneObject item, AnchorPositions anchor)
    {
        EndSlide(item);
        var depth = item.Transform.LocalPosition.Z;
        item.Transform.Position = GetAnchor(anchor);
        item.Transform.LocalPosition = item.Transform.LocalPosition with { Z = depth };
    }

    /// <summary>Whoever is on the way out and is wanted again must not close on arrival.</summary>
    void EndSlide(SceneObject item)
    {
        foreach (var slide in slides)
            if (slide.Target == item.Transform) slide.Kill();
        slides.RemoveAll(static slide => !slide.IsRunning);
    }

    /// <summary>Ends all ways in and out at once, where they lead.</summary>
    public void Arrive()
    {
        foreach (var slide in slides.ToArray()) slide.Complete();
        foreach (var element in Object.GetAllBelow<UIElement>()) element.CurrentElementTweener?.Complete();
    }

    // ---- From screen to screen ----

    /// <summary>Opens a screen in its own way, while another slides off to the right.</summary>
    public void TransitionScreens(Dialog? toOpen, UIElement? toClose) => Transit(toOpen, toClose, opened =>
    {
        var sequence = new Sequence(this);
        if (opened.CurrentElementTweener is { } coming) sequence.Join(coming);
        if (toClose.Exists()) sequence.Join(Slide(toClose, AnchorPositions.RIGHT));
        return sequence;
    });

    /// <summary>Slides a screen in, and the one that is there out at the other side.</summary>
    public void TransitionBothScreens(Dialog? toOpen, AnchorPositions fromDirection) => TransitionBothScreens(toOpen, GetCurrentBaseScreen(), fromDirection);

    public void TransitionBothScreens(Dialog? toOpen, UIElement? toClose, AnchorPositions fromDirection) => Transit(toOpen, toClose, opened =>
    {
        PlaceAt(opened.Object, fromDirection);
        var sequence = new Sequence(this).Join(Slide(opened, AnchorPositions.CENTER));
        if (toClose.Exists() && toClose != opened) sequence.Join(Slide(toClose, GetOpositeAnchor(fromDirection)));
        return sequence;
    });

    /// <summary>Gives the town behind all screens the colours of a chapter. The map covers it meanwhile, so that it can be painted beside the game.</summary>
    public void ShowTownOf(GameEvent chapter)
    {
        if (_town is null) return;
        _town.Sprite = Town.Of(chapter.background);
        Picture.PaintAhead(_town.Object);
    }

    /// <summary>Leaves the chapter for the list of all, if the player knows that yet and nothing else is going on.</summary>
    public void ReturnToEventsMenu(bool open)
    {
        if (!IsValid || !open || UniqueTask.IsTaskInProgress || PopupsOpen) return;
        if (_appManager.CurrentGameEvent is null || !HudElement.IsEarned(ChapterSelectHUDIcon.Id)) return;

        _appManager.SystemEventManager.RaiseEvent(SystemEventType.ReturnToEventsMenu);
        LeaveEvent();
    }

    /// <summary>Ends the stay in the current event, if there is one, and leads back to the list of all.</summary>
    internal void LeaveEvent()
    {
        if (UniqueTask.IsTaskInProgress || _appManager.CurrentGameEvent is not { } left) return;
        var player = _appManager.Context.Player;
        AppManager.data.countCall(StatsCommon.Game, "event_close", left.eTID, GameState.GetGameState().getCounter(left.GetEventLevelCounter()).ToString(CultureInfo.InvariantCulture),
            (player?.CurrentExperience ?? 0).ToString(CultureInfo.InvariantCulture), (player?.Inventory.GetAmount("e_item_coin") ?? 0).ToString(CultureInfo.InvariantCulture));
        _appManager.CurrentGameEvent = null;
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnEventEnded);
        EventCoordinationController.OrNull()?.ShowChapter(null);
        TransitionBothScreens(EventCoordinationController, AnchorPositions.LEFT);
    }

    /// <summary>Leaves a chapter that has ended for the list of all, which turns to the next one.</summary>
    internal void LeadOn(GameEvent ended)
    {
        LeaveEvent();
        EventCoordinationController?.LeadOn(ended);
    }

    /// <summary>One change of screens at a time: what is asked for meanwhile does not happen.</summary>
    void Transit(Dialog? toOpen, UIElement? toClose, Func<Dialog, Sequence> play)
    {
        var (started, receipt) = UniqueTask.TryStartUniqueTask();
        if (!started) return;
        previousBaseScreen = toClose;
        Sequence? motion = null;
        try
        {
            if (OpenDialog(toOpen) is not { } opened) return;
            motion = play(opened);
            motion.AppendCallback(() => UniqueTask.ClearTask(receipt));
            Count("transition", opened.Object, toClose.OrNull()?.Object.Name ?? "");
        }
        finally
        {
            if (motion is null) UniqueTask.ClearTask(receipt);   // or no button would ever work again
        }
    }
}

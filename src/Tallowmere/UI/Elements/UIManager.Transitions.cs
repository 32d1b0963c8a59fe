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

/// <summary>Changes from one screen to another by sliding them in and out.</summary>
public partial class UIManager
{
    public enum AnchorPositions { TOP, BOTTOM, LEFT, RIGHT, CENTER }

    const float SlideSeconds = .75f;

    /// <summary>
    /// The position to which elements slide out upwards. Like the other three, it is a whole view away from the middle, so that nothing remains visible in a
    /// window of any shape.
    /// </summary>
    public Transform? TopAnchor;
    public Transform? BottomAnchor;
    public Transform? LeftAnchor;
    public Transform? RightAnchor;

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

    // ---- Anchors ----

    void BuildAnchors()
    {
        anchors[AnchorPositions.TOP] = TopAnchor;
        anchors[AnchorPositions.BOTTOM] = BottomAnchor;
        anchors[AnchorPositions.LEFT] = LeftAnchor;
        anchors[AnchorPositions.RIGHT] = RightAnchor;
        anchors[AnchorPositions.CENTER] = ScreenViewport;
    }

    /// <summary>Returns the position of an anchor in the world; zero if the anchor is missing.</summary>
    public Vector3 GetAnchor(AnchorPositions input) => anchors.GetValueOrDefault(input)?.Position ?? Vector3.Zero;

    public AnchorPositions GetOpositeAnchor(AnchorPositions input)
    {
        if (opposites.TryGetValue(input, out var opposite)) return opposite;
        Log<UIManager>.Error("Anchor has no opposite: {0}", input);
        return input;
    }

    /// <summary>Returns the open screen that lies below all others, or null.</summary>
    public UIElement? GetCurrentBaseScreen() => uiElements.Find(static element => element.Exists());

    /// <summary>Returns the screen that the last transition closed, or null.</summary>
    public UIElement? GetPreviousBaseScreen() => previousBaseScreen;

    public UIElement? GetPreviousBaseScreenSafe() => previousBaseScreen.OrNull() ?? EventCoordinationController;

    // ---- Actions that wait until the player returns from a level ----

    /// <inheritdoc cref="CelebrationManager.RunNext"/>
    public void RunActionQueue() => _appManager.Celebrations.RunNext();

    /// <summary>Queues the dialog that asks for permission to track the player. It is skipped if the game should not ask at this location.</summary>
    public void QueueATTDialogAttempt(ATTPopupLocation fromLocation) => _appManager.Celebrations.Enqueue(() =>
    {
        if (!_appManager.TryPopATTDialog(fromLocation)) RunActionQueue();
    });

    // ---- Slides ----

    /// <summary>Slides an element to an anchor. Unless that is the centre, the element closes when it arrives.</summary>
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

    /// <summary>Moves an object to an anchor at once, and stops its slide.</summary>
    void PlaceAt(SceneObject item, AnchorPositions anchor)
    {
        EndSlide(item);
        var depth = item.Transform.LocalPosition.Z;
        item.Transform.Position = GetAnchor(anchor);
        item.Transform.LocalPosition = item.Transform.LocalPosition with { Z = depth };
    }

    /// <summary>Stops an object's slide without its callback, which would close an element that has been opened again.</summary>
    void EndSlide(SceneObject item)
    {
        foreach (var slide in slides)
            if (slide.Target == item.Transform) slide.Kill();
        slides.RemoveAll(static slide => !slide.IsRunning);
    }

    /// <summary>Completes all running slides and transitions at once.</summary>
    public void CompleteTransitions()
    {
        foreach (var slide in slides.ToArray()) slide.Complete();
        foreach (var element in Object.GetAllBelow<UIElement>()) element.CurrentElementTweener?.Complete();
    }

    // ---- From screen to screen ----

    /// <summary>Opens a screen with its own transition, while another one slides out to the right.</summary>
    public void TransitionScreens(Dialog? toOpen, UIElement? toClose) => Transit(toOpen, toClose, opened =>
    {
        var sequence = new Sequence(this);
        if (opened.CurrentElementTweener is { } coming) sequence.Join(coming);
        if (toClose.Exists()) sequence.Join(Slide(toClose, AnchorPositions.RIGHT));
        return sequence;
    });

    /// <summary>Slides a screen in from one side, and the current one out to the opposite side.</summary>
    public void TransitionBothScreens(Dialog? toOpen, AnchorPositions fromDirection) => TransitionBothScreens(toOpen, GetCurrentBaseScreen(), fromDirection);

    public void TransitionBothScreens(Dialog? toOpen, UIElement? toClose, AnchorPositions fromDirection) => Transit(toOpen, toClose, opened =>
    {
        PlaceAt(opened.Object, fromDirection);
        var sequence = new Sequence(this).Join(Slide(opened, AnchorPositions.CENTER));
        if (toClose.Exists() && toClose != opened) sequence.Join(Slide(toClose, GetOpositeAnchor(fromDirection)));
        return sequence;
    });

    /// <summary>Shows the town behind all screens in the colours of a chapter. It is painted on another thread while the map still covers it.</summary>
    public void ShowTownOf(GameEvent chapter)
    {
        if (_town is null) return;
        _town.Sprite = Town.Of(chapter.background);
        Picture.PaintAhead(_town.Object);
    }

    /// <summary>Returns from a chapter to the list of chapters, if the player has unlocked the list and no popup or transition is open.</summary>
    public void ReturnToEventsMenu(bool open)
    {
        if (!IsValid || !open || UniqueTask.IsTaskInProgress || PopupsOpen) return;
        if (_appManager.CurrentGameEvent is null || !HudElement.IsEarned(ChapterSelectHUDIcon.Id)) return;

        _appManager.SystemEventManager.RaiseEvent(SystemEventType.ReturnToEventsMenu);
        LeaveEvent();
    }

    /// <summary>Leaves the current chapter, if there is one, and shows the list of chapters.</summary>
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

    /// <summary>Leaves a chapter that has ended, and shows the list of chapters, which moves on to the next one.</summary>
    internal void AdvanceToNextChapter(GameEvent ended)
    {
        LeaveEvent();
        EventCoordinationController?.AdvanceToNextChapter(ended);
    }

    /// <summary>Runs a change of screens. Ignores the request if another one is still running.</summary>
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
            if (motion is null) UniqueTask.ClearTask(receipt);   // otherwise all buttons would stay blocked
        }
    }
}

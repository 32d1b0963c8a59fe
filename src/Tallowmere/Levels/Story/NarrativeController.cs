using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Story;

/// <summary>
/// Shows a story: one or two characters come up and say their lines, frame by frame. The player goes on with a button, and must answer a question before
/// the story continues.
/// </summary>
public sealed class NarrativeController : UIElement
{
    const string Cast = "e_narrative_characters", Suffix = "_counter";

    /// <summary>The position of the left character while it is visible.</summary>
    public Transform TopLeftAnchor = null!;
    /// <summary>The position of the right character while it is visible.</summary>
    public Transform TopRightAnchor = null!;
    /// <summary>The position of the left character below the screen.</summary>
    public Transform BottomLeftAnchor = null!;
    /// <summary>The position of the right character below the screen.</summary>
    public Transform BottomRightAnchor = null!;

    public NarrativeElement LeftNarrativeElement = null!, RightNarrativeElement = null!;
    public NarrativeFeedbackPanel FeedbackPanel = null!;
    public SceneObject ContinueButton = null!, DebugSkipNarrativeButton = null!;

    /// <summary>Shows the place of the story; null in tests without pictures.</summary>
    internal StoryPlace? _place;

    readonly List<NarrativeFrame> frames = [];
    List<Character> characters = [];
    List<NarrativeElementParameters> narrativeElementParameters = [];
    NarrativeConfigData? config;
    string? narrativeId;
    int currentFrameIndex;
    bool closingSequence;

    /// <summary>The animation that was started last and has to end before the story can continue.</summary>
    public Tween? CurrentTween { get; private set; }

    public NarrativeFrame currentFrame => frames[currentFrameIndex];

    /// <summary>Returns the name of the counter that belongs to a story.</summary>
    public static string GetCounter(string narrativeId) => narrativeId + Suffix;

    /// <summary>The id of the chapter during which the story is told, for analytics.</summary>
    public string? GetContextId() => _uiElementParams?.ContextId;

    public bool Open(UIElementParams? elementParams, Action? onCloseCallback = null, Action? onOpenCallback = null, bool openChildren = false) =>
        Open(null, elementParams, onCloseCallback, onOpenCallback, openChildren);

    // ---- Lifecycle ----

    protected override bool OnInit()
    {
        (characters, narrativeElementParameters) = ([], []);
        Scrim?.HideImmediate();
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnNarrativeActivated, OnNarrativeActivated);
        return true;
    }

    /// <summary>Hides the screen until an event names the story, one frame later.</summary>
    protected override void OnBeforeOpen() => UIUtils.SafeSetAlpha(CanvasGroup, 0);

    public void OnNarrativeActivated(SystemEvent systemEvent)
    {
        UIUtils.SafeSetAlpha(CanvasGroup, 1);
        narrativeId = systemEvent.Data as string;
        if (narrativeId is null || !ModelDatabase.TryGetModel(narrativeId, out config)) return;
        if (!ModelDatabase.TryGetModel<NarrativeCharacterData>(Cast, out var cast)) return;
        (characters, narrativeElementParameters) = (cast.Characters ?? [], config.NarrativeElementParameters ?? []);
        _place?.Show(config.Place ?? StoryPlaces.Default);
        DebugSkipNarrativeButton.SetActive(!UI.DebugUIDisabled);
        BuildFrames();
        AdvanceFrame();
    }

    protected override void OnShown() => UpdateContinueButton();

    void UpdateContinueButton() => ContinueButton.SetActive(!FeedbackPanel.RatingActive && !IsAnimating());

    /// <summary>Moves both characters off the screen, before the screen itself closes.</summary>
    protected override void OnPreClose()
    {
        closingSequence = true;
        LeftNarrativeElement.Hide();
        RightNarrativeElement.Hide();
        base.OnPreClose();
    }

    /// <summary>Announces the end of the story. That happens after closing, because a listener may start the next story.</summary>
    protected override void OnAfterClose()
    {
        LeftNarrativeElement.DestroyCharacter();
        RightNarrativeElement.DestroyCharacter();
        FeedbackPanel.HideAndReset();
        ContinueButton.SetActive(false);
        if (!closingSequence) return;
        closingSequence = false;
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnNarrativeCompleted, narrativeId);
    }

    // ---- Frames ----

    /// <summary>Groups the lines by their frame number. A line whose number is neither the same as before nor the next one is left out.</summary>
    public void BuildFrames()
    {
        currentFrameIndex = 0;
        frames.Clear();
        frames.Add(new());
        foreach (var line in narrativeElementParameters)
        {
            if (line.Frame == frames.Count) frames.Add(new());
            if (line.Frame != frames.Count - 1) continue;
            frames[^1].ElementParameters.Add(line);
            if (GetFeedback(line.Frame) is { } question) frames[^1].Feedback = question;
        }
    }

    /// <summary>Returns the question of a frame; null if it has none.</summary>
    public Feedback? GetFeedback(int frame)
    {
        foreach (var question in config?.Feedbacks ?? [])
            if (question.Frame == frame) return question;
        return null;
    }

    /// <summary>Shows the next frame, or closes the story after the last one.</summary>
    public void AdvanceFrame()
    {
        if (!IsOpen || IsClosing) return;   // an answered question calls this when it has slid away, perhaps too late
        if (currentFrameIndex >= frames.Count)
        {
            Close();
            return;
        }
        AppManager.data.countCall("narrative", "load", currentFrameIndex, "", narrativeId);
        var frame = currentFrame;
        if (frame.Feedback.FeedbackType != FeedbackType.NONE) UpdateFeedbackPanel(frame.Feedback.FeedbackType, frame.Feedback.FeedbackKey, frame.Feedback.Frame);

        var (leftSpeaks, rightSpeaks) = (false, false);
        foreach (var line in frame.ElementParameters)
        {
            if (GetCharacter(line.CharacterId) is not { } speaker) continue;
            var isLeft = speaker.NarrativeCharacterPosition == NarrativeCharacterPosition.LEFT;
            UpdateElement(isLeft ? LeftNarrativeElement : RightNarrativeElement, line);
            (leftSpeaks, rightSpeaks) = (leftSpeaks || isLeft, rightSpeaks || !isLeft);
        }
        if (!leftSpeaks) Dismiss(LeftNarrativeElement);
        if (!rightSpeaks) Dismiss(RightNarrativeElement);
        currentFrameIndex++;
        UpdateContinueButton();   // a second press may come in this very frame
    }

    void Dismiss(NarrativeElement element)
    {
        if (element.IsInitialized() && !element.Hidden) SetTween(element.Hide());
    }

    /// <summary>Shows a line on one side. If another character is there, that one leaves first.</summary>
    public void UpdateElement(NarrativeElement element, NarrativeElementParameters newParameters)
    {
        if (!element.IsInitialized())
        {
            element.Init(newParameters, _appManager);
            element.Open();
            SetTween(element.Show());
        }
        else if (element.Parameters?.CharacterId != newParameters.CharacterId)
        {
            SetTween(element.Hide().OnComplete(() =>
            {
                element.DestroyCharacter();
                element.UpdateParameters(newParameters, updateCharacter: true, updateText: true);
                SetTween(element.Show());
            }));
        }
        else
        {
            element.UpdateParameters(newParameters, updateCharacter: false, updateText: true);
            if (element.Hidden) SetTween(element.Show());
        }
    }

    public Character? GetCharacter(string? characterId) => characters.Find(character => character.CharacterId == characterId);

    public void UpdateFeedbackPanel(FeedbackType feedbackType, string? key, int frame) =>
        FeedbackPanel.Init(new() { FeedbackType = feedbackType, FeedbackKey = key, Frame = frame }, _appManager);

    // ---- Animations ----

    public void SetTween(Tween? tween) => CurrentTween = tween;

    /// <summary>Whether an animation is running. Both characters may move at once, for different times, so each is checked.</summary>
    public bool IsAnimating() => CurrentTween is { IsRunning: true } || LeftNarrativeElement.IsMoving || RightNarrativeElement.IsMoving;
}

using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Story;

/// <summary>
/// People of the town who talk to one another, and to the player. They come in from both sides, say their lines frame by
/// frame, as fast as the player reads, and leave. A question has to be answered before they go on.
/// </summary>
public sealed class NarrativeController : UIElement
{
    const string Cast = "e_narrative_characters", Suffix = "_counter";

    /// <summary>Where each side stands when it has a line (top), and where it waits out of sight (bottom).</summary>
    public Transform TopLeftAnchor = null!, TopRightAnchor = null!, BottomLeftAnchor = null!, BottomRightAnchor = null!;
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

    /// <summary>The last move that the story waits for.</summary>
    public Tween? CurrentTween { get; private set; }

    public NarrativeFrame currentFrame => frames[currentFrameIndex];

    /// <summary>The counter that belongs to a story.</summary>
    public static string GetCounter(string narrativeId) => narrativeId + Suffix;

    /// <summary>In the course of what the story is told.</summary>
    public string? GetContextId() => _uiElementParams?.ContextId;

    public bool Open(UIElementParams? elementParams, Action? onCloseCallback = null, Action? onOpenCallback = null, bool openChildren = false) =>
        Open(null, elementParams, onCloseCallback, onOpenCallback, openChildren);

    // ---- Life ----

    protected override bool OnInit()
    {
        (characters, narrativeElementParameters) = ([], []);
        Scrim?.HideImmediate();
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnNarrativeActivated, OnNarrativeActivated);
        return true;
    }

    /// <summary>Which story will be told is known a frame later. Until then nothing is seen.</summary>
    protected override void OnBeforeOpen() => UIUtils.SafeSetAlpha(CanvasGroup, 0);

    public void OnNarrativeActivated(SystemEvent systemEvent)
    {
        UIUtils.SafeSetAlpha(CanvasGroup, 1);
        narrativeId = systemEvent.Data as string;
        if (narrativeId is null || !ModelDatabase.TryGetModel(narrativeId, out config)) return;
        if (!ModelDatabase.TryGetModel<NarrativeCharacterData>(Cast, out var cast)) return;
        (characters, narrativeElementParameters) = (cast.Characters ?? [], config.NarrativeElementParameters ?? []);
        _place?.Show(config.Place ?? StoryPlaces.Usual);
        DebugSkipNarrativeButton.SetActive(!UI.DebugUIDisabled);
        BuildFrames();
        AdvanceFrame();
    }

    protected override void OnShown() => OfferToGoOn();

    void OfferToGoOn() => ContinueButton.SetActive(!FeedbackPanel.RatingActive && !IsAnimating());

    /// <summary>Sends both away. They are gone before the dialog is.</summary>
    protected override void OnPreClose()
    {
        closingSequence = true;
        LeftNarrativeElement.Hide();
        RightNarrativeElement.Hide();
        base.OnPreClose();
    }

    /// <summary>Only now: whoever hears that the story has ended may want to tell the next one.</summary>
    protected override void OnAfterClose()
    {
        LeftNarrativeElement.DestroyCharacter();
        RightNarrativeElement.DestroyCharacter();
        FeedbackPanel.PutAway();
        ContinueButton.SetActive(false);
        if (!closingSequence) return;
        closingSequence = false;
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnNarrativeCompleted, narrativeId);
    }

    // ---- Frames ----

    /// <summary>Puts lines of the same number together. What does not go on from the one before is left out.</summary>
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

    /// <summary>The question that a frame asks, if it asks one.</summary>
    public Feedback? GetFeedback(int frame)
    {
        foreach (var question in config?.Feedbacks ?? [])
            if (question.Frame == frame) return question;
        return null;
    }

    /// <summary>Goes on with the next frame, or ends after the last.</summary>
    public void AdvanceFrame()
    {
        if (!IsOpen || IsLeaving) return;   // the answer to a question may still be on its way up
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
        OfferToGoOn();   // a second press may come in this very frame
    }

    void Dismiss(NarrativeElement element)
    {
        if (element.IsInitialized() && !element.Hidden) SetTween(element.Hide());
    }

    /// <summary>Gives a side its next line. Whoever else stands there makes room first.</summary>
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

    // ---- Moves ----

    public void SetTween(Tween? tween) => CurrentTween = tween;

    /// <summary>Whether anybody is still coming or going. Two may do so at once, and take different times.</summary>
    public bool IsAnimating() => CurrentTween is { IsRunning: true } || LeftNarrativeElement.IsMoving || RightNarrativeElement.IsMoving;
}

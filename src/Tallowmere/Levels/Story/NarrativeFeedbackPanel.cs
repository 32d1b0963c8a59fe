/*
 * Init starts a question for the controller, which keeps its continue button hidden while
 * RatingActive is true. A press on a star, like or dislike counts the answer, clears that flag and
 * slides the question away; when the slide ends, the panel resets itself and calls AdvanceFrame
 * for the next step.
 */
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Story;

/// <summary>Asks the player to rate the story. After the answer the question slides off the screen, and the story continues.</summary>
public sealed class NarrativeFeedbackPanel : Component
{
    const float SlideSeconds = 2;

    public SceneObject StarRatingContainer = null!, BinaryRatingContainer = null!;
    public FeedbackStar[] Stars = [];

    [Cloned] internal Text _starQuestion = null!, _binaryQuestion = null!;

    Feedback feedback;
    string? contextId;
    AppManager appManager = null!;
    Tween? leaving;

    /// <summary>Whether a question waits for its answer.</summary>
    public bool RatingActive { get; private set; }

    NarrativeController Story => appManager.UIManager.NarrativeController!;

    public void Init(Feedback feedback, AppManager appManager)
    {
        // Kills a slide that is still running, so that the completion of an earlier question
        // cannot hide this one or advance the story.
        HideAndReset();
        (this.feedback, this.appManager) = (feedback, appManager);
        contextId = Story.GetContextId();
        Object.SetActive(true);
        if (feedback.FeedbackType == FeedbackType.BINARY_RATING) SetupBinary();
        else if (feedback.FeedbackType == FeedbackType.STAR_RATING) SetupStars();
    }

    public void SetupStars()
    {
        _starQuestion.Content = Localize("story_question_stars");
        // Ratings follow the order of the array: the star at index 0 gives 1, the one at index 2
        // gives 3.
        for (var i = 0; i < Stars.Length; i++) Stars[i].Init(i + 1);
        Ask(StarRatingContainer, BinaryRatingContainer);
    }

    public void SetupBinary()
    {
        _binaryQuestion.Content = Localize("story_question_like");
        Ask(BinaryRatingContainer, StarRatingContainer);
    }

    void Ask(SceneObject question, SceneObject other)
    {
        RatingActive = true;
        question.SetActive(true);
        other.SetActive(false);
    }

    string Localize(string key) => appManager.LocalizationManager.Localize(key, LocPackage.Narrative);

    // ---- Answers ----

    public void OnStarClicked(FeedbackStar selectedStar)
    {
        if (!RatingActive) return;   // it can still be pressed while it slides away
        // Choosing the star rated 3 lights 1, 2 and 3, and turns any higher ones grey.
        foreach (var star in Stars) star.ToggleActive(star.Rating <= selectedStar.Rating);
        Answer(selectedStar.Rating, StarRatingContainer);
    }

    public void OnLikeClicked() => Answer(1, BinaryRatingContainer);

    public void OnDisikeClicked() => Answer(-1, BinaryRatingContainer);

    void Answer(int value, SceneObject container)
    {
        // Like and dislike have no check of their own, so this one keeps a second press during the
        // slide from being counted.
        if (!RatingActive) return;
        AppManager.data.countCall(StatsCommon.Game, "narrative_feedback", value, feedback.FeedbackKey, contextId);
        CloseRatingContainer(container);
    }

    public void CloseRatingContainer(SceneObject container)
    {
        RatingActive = false;
        leaving = appManager.UIManager.Slide(container, UIManager.AnchorPositions.TOP, SlideSeconds, () =>
        {
            // The reset must come before AdvanceFrame, because the next frame may ask a new
            // question, which a later reset would hide.
            HideAndReset();
            Story.AdvanceFrame();
        });
        // While the slide runs, the story's IsAnimating is true.
        Story.SetTween(leaving);
    }

    /// <summary>Hides both questions and resets their positions and stars.</summary>
    public void HideAndReset()
    {
        // Uses nothing that Init sets, so the controller can also call this after a story without
        // questions.
        RatingActive = false;
        leaving?.Kill();
        foreach (var question in new[] { StarRatingContainer, BinaryRatingContainer })
        {
            question.Transform.AnchoredPosition = default;
            question.SetActive(false);
        }
        foreach (var star in Stars) star.ToggleActive(false);
    }
}

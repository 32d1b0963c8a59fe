/*
 * Works out from a chapter's requirements whether its page is open, locked, for sale or outside
 * its time, and makes picture, button, countdown and rewards match. Setup does the whole job: it
 * resets the page, lets Evaluate override those defaults, and only then shows the resulting state
 * and the rewards. OnUpdate runs Setup again once the countdown's target has passed, so an open
 * page changes by itself. A purchase takes a shorter way: the button calls SetActive, which does
 * not evaluate the requirements again.
 */
using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Chapters;

/// <summary>The page of a chapter: its picture, whether and for how long it can be played, and the rewards for completing it.</summary>
public sealed class EventPageController : Component
{
    /// <summary>
    /// The fade must not be shorter than the page's swing in EventCoordinationController, also .3
    /// seconds, because the end of the FadeIn tween ends the flip.
    /// </summary>
    const float FadeSeconds = .3f, BrightenSeconds = 1, ClosedAlpha = .3f;

    public Picture Image = null!;
    public Text EventTitle = null!;
    public CanvasGroup CanvasGroup = null!;
    public StateSwitch StateSwitch = null!;
    public EventButtonController EventButtonController = null!;

    /// <summary>Counts down to the start or the end of the chapter. Hidden if there is neither.</summary>
    public CountdownTimerController CountdownTimer = null!;

    public Text CountdownText = null!;
    public SceneObject RewardsContainer = null!;
    public PrefabListController RewardList = null!;
    public Text RewardsTitle = null!;
    public SceneObject LockedTextContainer = null!;
    public Text LockedText = null!;

    /// <summary>Shown when the player has completed the chapter.</summary>
    public SceneObject EventPageIndicator = null!;

    EventPageState state;
    GameEvent gameEvent = null!;
    AppManager app = null!;
    TimeStamp? countdownTarget;
    bool isCounting;

    public void Setup(AppManager appManager, GameEvent gameEvent)
    {
        app = appManager;
        this.gameEvent = gameEvent;
        state = EventPageState.Active;
        countdownTarget = null;
        isCounting = false;
        // Undoes Darken from an earlier run, because OnUpdate can call Setup again on the same
        // page.
        Image.Tint = Image.Tint.WithAlpha(1);
        Image.Sprite = gameEvent.background is { } background ? Content.Sprite(background) : null;
        EventTitle.Content = gameEvent.eventName ?? "";
        LockedTextContainer.SetActive(false);
        EventButtonController.SetupButton(appManager, gameEvent, EventPageState.Active, null, null);
        if (gameEvent.requirements is { } requirements) Evaluate(requirements);

        // Must precede SetupRewards, which reads this indicator to choose the title of the
        // rewards.
        EventPageIndicator.SetActive(gameEvent.IsFinished);
        CountdownTimer.Object.SetActive(countdownTarget is not null);
        SetState();
        SetupRewards();
    }

    /// <summary>
    /// Sets the state by the chapter's requirements. Later checks override earlier ones: a locked chapter can be bought, but not before its start or
    /// after its end.
    /// </summary>
    void Evaluate(RequirementSetData requirements)
    {
        var manager = app.RequirementManager;
        List<RequirementData> inactive = [], locks = [], debts = [];
        var isActive = manager.CheckRequirements(requirements.Active, inactive);
        var isUnlocked = manager.CheckRequirements(requirements.Unlock, locks);
        var isPayable = manager.CheckRequirements(requirements.Cost, debts);
        var isPurchased = gameEvent.CheckEventPurchased();

        // With a price of 50 and only 30 in hand, the chapter is locked by its debts; once it is
        // bought, the price no longer matters.
        if (!isUnlocked) SetupLockedState(locks);
        else if (!isPayable && !isPurchased) SetupLockedState(debts);

        if (!isActive) SetupInactiveState(inactive);
        else if (FindTime(requirements.Active, isStart: false) is { } end) SetupActiveCountdownState(end);

        if (isActive && isPayable && requirements.Cost is { Count: > 0 } cost && !isPurchased) SetupCanAffordState(cost);
    }

    // ---- States ----

    public void SetState() => StateSwitch.State = state.ToString();

    /// <summary>
    /// Only the first failed requirement supplies the text. Without one, or without a description
    /// of it, the chapter is still locked but no reason is set.
    /// </summary>
    public void SetupLockedState(IList<RequirementData>? failedRequirements)
    {
        Close(EventPageState.Locked);
        if (failedRequirements is not [var first, ..] || app.RequirementManager.GetRequirementDescription(first) is not { } reason) return;
        LockedText.Content = reason;
        LockedTextContainer.SetActive(true);
    }

    /// <summary>
    /// Evaluate calls this after the lock check, so the text here replaces the reason of a lock.
    /// </summary>
    public void SetupInactiveState(IList<RequirementData>? failedRequirements)
    {
        Close(EventPageState.Inactive);
        CountDownTo(FindTime(failedRequirements, isStart: true), "starts_in");   // null if the chapter is over
        LockedText.Content = app.LocalizationManager.Localize("event_inactive");
        LockedTextContainer.SetActive(true);
    }

    /// <summary>
    /// Leaves button and picture as an earlier check has set them. An end that has passed gets no
    /// target, or OnUpdate would run Setup in every frame. With an end at second 1000, the
    /// countdown still starts at 1000, and Setup runs again at 1001.
    /// </summary>
    public void SetupActiveCountdownState(TimeStamp target)
    {
        state = EventPageState.ActiveCountdown;
        if (target.TotalSeconds >= AppManager.CurrentUnixTimeSec) CountDownTo(target, "ends_in");
    }

    /// <summary>
    /// Keeps a countdown target that is already set, so the timer still shows the chapter's end.
    /// The button invokes SetActive after the payment.
    /// </summary>
    public void SetupCanAffordState(List<RequirementData> requirements)
    {
        state = EventPageState.CanAfford;
        Darken();
        EventButtonController.SetupButton(app, gameEvent, EventPageState.CanAfford, requirements, SetActive);
    }

    /// <summary>Shows the chapter as playable, after the player has bought it.</summary>
    public void SetActive()
    {
        state = EventPageState.Active;
        SetState();
        LockedTextContainer.SetActive(false);
        Image.FadeTo(1, BrightenSeconds);
        // The button has made itself Inactive before the payment and reacts to presses again only
        // through this call.
        EventButtonController.SetupButton(app, gameEvent, EventPageState.Active, null, null);
    }

    /// <summary>
    /// The button becomes Locked for either page state, and ignores presses in it.
    /// </summary>
    void Close(EventPageState state)
    {
        this.state = state;
        Darken();
        EventButtonController.SetupButton(app, gameEvent, EventPageState.Locked, null, null);
    }

    void Darken() => Image.Tint = Image.Tint.WithAlpha(ClosedAlpha);

    // ---- Time ----

    /// <summary>Returns the first start time, or end time, among the requirements; null if there is none.</summary>
    static TimeStamp? FindTime(IList<RequirementData>? requirements, bool isStart)
    {
        // CheckAmount is in seconds: a GreaterThan check with 1000 gives a start at second 1000.
        // Equal checks are skipped, and the remaining types count as an end.
        foreach (var requirement in requirements ?? [])
            if (requirement.RequirementType == RequirementType.Timed && requirement.CheckType is not CheckType.Equal
                && isStart == (requirement.CheckType is CheckType.GreaterThan or CheckType.GreaterThanOrEqual))
                return new(requirement.CheckAmount * TimeStamp.TicksPerSecond);
        return null;
    }

    void CountDownTo(TimeStamp? target, string textKey)
    {
        countdownTarget = target;
        CountdownText.Content = app.LocalizationManager.Localize(textKey);
    }

    /// <summary>Starts the countdown again in the next frame, because it has stopped while the page was inactive.</summary>
    protected override void OnEnabled() => isCounting = false;

    /// <summary>
    /// Starts the timer once for each target, not in every frame; Setup and OnEnabled clear
    /// isCounting to allow another start.
    /// </summary>
    protected override void OnUpdate()
    {
        if (countdownTarget is not { } target) return;
        if (AppManager.CurrentUnixTimeSec > target.TotalSeconds) Setup(app, gameEvent);   // the chapter has begun, or is over
        else if (!isCounting)
        {
            isCounting = true;
            CountdownTimer.Setup(target, null);
        }
    }

    // ---- Rewards ----

    public void SetupRewards()
    {
        RewardsContainer.SetActive(gameEvent.endGrants is not null);
        if (gameEvent.endGrants is not { } grants) return;
        RewardsTitle.Content = app.LocalizationManager.Localize(EventPageIndicator.IsActiveSelf ? "level_info_rewards_collected_text" : "event_rewards");
        RewardList.ClearList();
        var count = 0;
        foreach (var grant in grants)
        {
            // Skips before count rises, so the labels have no gaps: if the second of three grants
            // is not an item, the others get labels 0 and 1.
            if (!ItemExtensions.TryParse(grant.Data, out var item)) continue;
            var label = RewardList.GetOrMake<ItemIconLabel>(count++);
            label.Object.SetActive(true);
            label.SetupHeap(new(item, grant.Amount), FormattableString.Invariant($"x{grant.Amount}"));
        }
    }

    // ---- Turning pages ----

    public Tween FadeIn() => CanvasGroup.FadeTo(1, FadeSeconds);

    public void FadeOut()
    {
        CanvasGroup.FadeTo(0, FadeSeconds);
        Object.SetActive(false);
    }

    /// <summary>
    /// Needed when the chapter selection closes, since its pages are not destroyed then and their
    /// buttons would stay registered.
    /// </summary>
    public void CleanUp() => EventButtonController.CleanUpFocusElements();
}

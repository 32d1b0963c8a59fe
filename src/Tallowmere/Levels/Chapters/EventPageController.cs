using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Chapters;

/// <summary>The page of a chapter: its picture, whether it can be played and for how long, and what its end brings.</summary>
public sealed class EventPageController : Component
{
    const float FadeSeconds = .3f, BrightenSeconds = 1, ClosedAlpha = .3f;

    public Picture Image = null!;
    public Text EventTitle = null!;
    public CanvasGroup CanvasGroup = null!;
    public StateSwitch StateSwitch = null!;
    public EventButtonController EventButtonController = null!;

    /// <summary>Hidden where nothing is awaited.</summary>
    public CountdownTimerController CountdownTimer = null!;

    public Text CountdownText = null!;
    public SceneObject RewardsContainer = null!;
    public PrefabListController RewardList = null!;
    public Text RewardsTitle = null!;
    public SceneObject LockedTextContainer = null!;
    public Text LockedText = null!;

    /// <summary>Says that the chapter was played to its end.</summary>
    public SceneObject EventPageIndicator = null!;

    EventPageState state;
    GameEvent gameEvent = null!;
    AppManager app = null!;
    TimeStamp? awaited;
    bool isCounting;

    public void Setup(AppManager appManager, GameEvent gameEvent)
    {
        (app, this.gameEvent, state, awaited, isCounting) = (appManager, gameEvent, EventPageState.Active, null, false);
        Image.Tint = Image.Tint.WithAlpha(1);
        Image.Sprite = gameEvent.background is { } background ? Content.Sprite(background) : null;
        EventTitle.Content = gameEvent.eventName ?? "";
        LockedTextContainer.SetActive(false);
        EventButtonController.SetupButton(appManager, gameEvent, EventPageState.Active, null, null);
        if (gameEvent.requirements is { } requirements) Evaluate(requirements);

        EventPageIndicator.SetActive(gameEvent.IsFinished);
        CountdownTimer.Object.SetActive(awaited is not null);
        SetState();
        SetupRewards();
    }

    /// <summary>What is found last holds: a chapter can be bought though it is locked, but not before its time or after it.</summary>
    void Evaluate(RequirementSetData requirements)
    {
        var manager = app.RequirementManager;
        List<RequirementData> inactive = [], locks = [], debts = [];
        var isActive = manager.CheckRequirements(requirements.Active, inactive);
        var isUnlocked = manager.CheckRequirements(requirements.Unlock, locks);
        var isPayable = manager.CheckRequirements(requirements.Cost, debts);
        var isPurchased = gameEvent.CheckEventPurchased();

        if (!isUnlocked) SetupLockedState(locks);
        else if (!isPayable && !isPurchased) SetupLockedState(debts);

        if (!isActive) SetupInactiveState(inactive);
        else if (FindTime(requirements.Active, isStart: false) is { } end) SetupActiveCountdownState(end);

        if (isActive && isPayable && requirements.Cost is { Count: > 0 } cost && !isPurchased) SetupCanAffordState(cost);
    }

    // ---- States ----

    public void SetState() => StateSwitch.State = state.ToString();

    public void SetupLockedState(IList<RequirementData>? failedRequirements)
    {
        Close(EventPageState.Locked);
        if (failedRequirements is not [var first, ..] || app.RequirementManager.GetRequirementDescription(first) is not { } reason) return;
        LockedText.Content = reason;
        LockedTextContainer.SetActive(true);
    }

    public void SetupInactiveState(IList<RequirementData>? failedRequirements)
    {
        Close(EventPageState.Inactive);
        Await(FindTime(failedRequirements, isStart: true), "starts_in");   // what is over does not start again
        LockedText.Content = app.LocalizationManager.Localize("event_inactive");
        LockedTextContainer.SetActive(true);
    }

    public void SetupActiveCountdownState(TimeStamp target)
    {
        state = EventPageState.ActiveCountdown;
        if (target.TotalSeconds >= AppManager.CurrentUnixTimeSec) Await(target, "ends_in");
    }

    public void SetupCanAffordState(List<RequirementData> requirements)
    {
        state = EventPageState.CanAfford;
        Darken();
        EventButtonController.SetupButton(app, gameEvent, EventPageState.CanAfford, requirements, SetActive);
    }

    /// <summary>Lights the page up: the chapter was bought.</summary>
    public void SetActive()
    {
        state = EventPageState.Active;
        SetState();
        LockedTextContainer.SetActive(false);
        Image.FadeTo(1, BrightenSeconds);
        EventButtonController.SetupButton(app, gameEvent, EventPageState.Active, null, null);
    }

    void Close(EventPageState state)
    {
        this.state = state;
        Darken();
        EventButtonController.SetupButton(app, gameEvent, EventPageState.Locked, null, null);
    }

    void Darken() => Image.Tint = Image.Tint.WithAlpha(ClosedAlpha);

    // ---- Time ----

    /// <summary>The first start or end that a list names.</summary>
    static TimeStamp? FindTime(IList<RequirementData>? requirements, bool isStart)
    {
        foreach (var requirement in requirements ?? [])
            if (requirement.RequirementType == RequirementType.Timed && requirement.CheckType is not CheckType.Equal
                && isStart == (requirement.CheckType is CheckType.GreaterThan or CheckType.GreaterThanOrEqual))
                return new(requirement.CheckAmount * TimeStamp.TicksPerSecond);
        return null;
    }

    void Await(TimeStamp? target, string textKey)
    {
        awaited = target;
        CountdownText.Content = app.LocalizationManager.Localize(textKey);
    }

    /// <summary>The countdown stops with a page that is turned away, or with a book that is closed.</summary>
    protected override void OnEnabled() => isCounting = false;

    protected override void OnUpdate()
    {
        if (awaited is not { } target) return;
        if (AppManager.CurrentUnixTimeSec > target.TotalSeconds) Setup(app, gameEvent);   // the chapter has begun, or is over
        else if (!isCounting)
        {
            isCounting = true;
            CountdownTimer.Setup(target, null);
        }
    }

    // ---- What the end brings ----

    public void SetupRewards()
    {
        RewardsContainer.SetActive(gameEvent.endGrants is not null);
        if (gameEvent.endGrants is not { } grants) return;
        RewardsTitle.Content = app.LocalizationManager.Localize(EventPageIndicator.IsActiveSelf ? "level_info_rewards_collected_text" : "event_rewards");
        RewardList.ClearList();
        var count = 0;
        foreach (var grant in grants)
        {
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

    public void CleanUp() => EventButtonController.CleanUpFocusElements();
}

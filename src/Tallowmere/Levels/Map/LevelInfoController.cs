using System.Globalization;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Levels.Play;
using Tallowmere.Levels.Story;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>Whether a level can be played. The names are also those of the popup's <see cref="StateSwitch"/> states.</summary>
public enum LevelState
{
    /// <summary>The level's own unlock requirements are not met.</summary>
    Locked,

    /// <summary>The levels before it have to be won first.</summary>
    LevelLocked,

    Unlocked,
    CanAfford,
    CannotAfford,
}

/// <summary>The popup that opens before a level: its stars and their rewards, its rules, and its price or the requirements that are not met.</summary>
public class LevelInfoController : Popup
{
    const int MostCollectables = 2;

    [Cloned] internal Text _header = null!;
    public FeedbackStar[] Stars = [];
    public ItemIconLabel? CostButtonLabel;
    [Cloned] internal StateSwitch _stateSwitch = null!;
    [Cloned] internal Text? _requirementsText;
    [Cloned] internal SceneObject? _depthContainer;
    /// <summary>Announces that the level unlocks a new item. Hidden once the level is won.</summary>
    [Cloned] internal Text? _dynamicText;

    [Cloned] internal SceneObject? _dynamicContainer;
    [Cloned] internal SceneObject? _collectablesContainer;

    /// <summary>Shows how many collectables are needed, if the ruleset has a text for that.</summary>
    [Cloned] internal GameModifier? _collectablesGameModifier;

    [Cloned] internal PrefabListController _collectableItemList = null!;

    /// <summary>Shown when the board has more kinds of collectables than the popup shows.</summary>
    [Cloned] internal SceneObject? _additionalCollectableItemsIndicator;

    /// <summary>The left card, which shows one of the level's rules.</summary>
    [Cloned] internal GameModifier? _timeGameModifier;
    /// <summary>The number on the left card.</summary>
    [Cloned] internal Text? _timeText;

    /// <summary>The right card, which shows another rule.</summary>
    [Cloned] internal GameModifier? _depthGameModifier;
    /// <summary>The number on the right card.</summary>
    [Cloned] internal Text? _depthText;

    /// <summary>Describes how to earn the last star.</summary>
    [Cloned] internal Text? _threshold;

    /// <summary>The rewards for the stars, in the order of the stars.</summary>
    public LevelInfoRewardItem[] RewardItems = [];

    public SceneObject? RewardsContainer, RewardsCollectedContainer;
    public Text? RewardsCollectedText;
    public FocusElement? PlayButton, LockedButton;
    public UIElement? PurchaseButton;

    Level level = null!;
    Action? clickCallback;
    LevelState state;
    IReadOnlyList<RequirementData> failedRequirements = [], costRequirements = [];
    Dictionary<string, GameModifierData>? gameModifiers;

    protected override bool OnInit() => true;

    /// <summary>Fills the popup in for a level.</summary>
    /// <param name="level">The level to show.</param>
    /// <param name="locked">Whether the levels before it have to be won first.</param>
    /// <param name="clickCallback">Called when the player presses Play.</param>
    public void Setup(Level level, bool locked, Action clickCallback)
    {
        (this.level, this.clickCallback) = (level, clickCallback);
        gameModifiers = Ruleset.GetRulesetByETID(level.ruleSet)?.GameModifiers?.LevelInfo;
        state = Evaluate(level.Requirements);
        if (locked && state != LevelState.Locked) state = LevelState.LevelLocked;
        _stateSwitch.State = state.ToString();
        if (state == LevelState.CanAfford) PurchaseButton.OrNull()?.Open();
        Register(PlayButton);
        Register(LockedButton);
        Announce();

        var stars = level.GetBestStars();
        ShowHeading(stars);
        ShowWhatIsMissing();
        ShowRules();
        ShowCollectables();
        ShowRewards(stars);
        if (state is LevelState.Unlocked or LevelState.CanAfford) UIUtils.SafeSetText(_threshold, DescribeLastStar());
    }

    // ---- Buttons ----

    public void OnPlay()
    {
        CallOnce(ref clickCallback);
        Close();
    }

    public void OnPurchase()
    {
        if (state != LevelState.CanAfford) return;   // the player has pressed twice, and has paid already
        _appManager.RequirementManager.ConsumeRequirements(costRequirements);
        level.SetLevelPurchased(true);
        state = LevelState.Unlocked;
        _stateSwitch.State = nameof(LevelState.Unlocked);
    }

    // ---- Whether it can be played ----

    LevelState Evaluate(RequirementSetData? requirements)
    {
        if (requirements is null) return LevelState.Unlocked;
        var manager = _appManager.RequirementManager;
        List<RequirementData> locks = [], debts = [];
        bool isOpen = manager.CheckRequirements(requirements.Unlock, locks), isPayable = manager.CheckRequirements(requirements.Cost, debts);
        costRequirements = requirements.Cost ?? [];
        if (!isOpen)
        {
            failedRequirements = locks;
            return LevelState.Locked;
        }
        if (costRequirements.Count == 0 || level.CheckLevelPurchased()) return LevelState.Unlocked;
        if (isPayable) return LevelState.CanAfford;
        failedRequirements = debts;
        return LevelState.CannotAfford;
    }

    void Register(FocusElement? button)
    {
        if (button.Exists()) _appManager.FocusElementManager.Register(button.ElementId!, button);
    }

    /// <summary>Whether the player has won the level before.</summary>
    bool IsWon => _appManager.CurrentGameEvent is { } chapter && chapter.GetIndexOfLevel(level.eTID) is >= 0 and var index
        && index < GameState.GetGameState().getCounter(chapter.GetEventLevelCounter());

    /// <summary>Raises the events that tutorials wait for, if this is the player's next level.</summary>
    void Announce()
    {
        if (_appManager.CurrentGameEvent is not { } chapter || chapter.GetLevelAtIndex(GameState.GetGameState().getCounter(chapter.GetEventLevelCounter())) != level.eTID) return;
        var (state, subject) = this.state switch
        {
            LevelState.Locked => ("unlock_UNMET", Subject(failedRequirements)),
            LevelState.LevelLocked => ("level_locked", null),
            LevelState.CanAfford => ("cost_MET", Subject(costRequirements)),
            LevelState.CannotAfford => ("cost_UNMET", Subject(costRequirements)),
            _ => ("unlocked", null),
        };
        var bus = _appManager.SystemEventManager;
        bus.RaiseEvent(SystemEventType.OnNextLevelInfoScreenOpened, subject is null ? $"{state}_{level.eTID}" : $"{state}_{subject}_{level.eTID}");
        bus.RaiseEvent(SystemEventType.OnNextLevelInfoScreenOpenedNoParams, $"{state}_{level.eTID}");

        static string? Subject(IReadOnlyList<RequirementData> requirements) => requirements is [var first, ..] ? first.CheckSubject : null;
    }

    // ---- Contents ----

    void ShowHeading(int stars)
    {
        var number = (_appManager.CurrentGameEvent?.GetIndexOfLevel(level.eTID) ?? -1) + 1;
        _header.Content = FormattableString.Invariant($"Level {number}");
        for (var i = 0; i < Stars.Length; i++)
        {
            Stars[i].Init(0);
            Stars[i].ToggleActive(stars > i);
        }
        if (state == LevelState.CanAfford && ItemExtensions.TryParse(costRequirements[0].CheckSubject, out var item)) CostButtonLabel?.Setup(item, costRequirements[0].CheckAmount);
    }

    void ShowWhatIsMissing()
    {
        if (state is LevelState.Unlocked or LevelState.CanAfford) return;
        var manager = _appManager.RequirementManager;
        Func<RequirementData, string?> explain = state == LevelState.Locked ? manager.GetFailureReason : manager.GetRequirementDescription;
        var reasons = state == LevelState.LevelLocked ? "" : string.Concat(failedRequirements.Select(explain));
        UIUtils.SafeSetText(_requirementsText, reasons.Length > 0 ? reasons : Localize("level_info_locked_text"));
    }

    void ShowRules()
    {
        Show(_timeGameModifier, "Left");
        Show(_depthGameModifier, "Right");
        if (level.HasItemUnlock() && !IsWon) UIUtils.SafeSetText(_dynamicText, Localize("level_info_new_item_text"));
        else UIUtils.SafeSetActive(_dynamicContainer, false);

        void Show(GameModifier? widget, string name)
        {
            if (!widget.Exists()) return;
            if (gameModifiers?.GetValueOrDefault(name) is { } rule) widget.Setup(rule, GameModifier.GetInitCounters(rule.CounterValues, level));
            else UIUtils.SafeSetActive(widget.Container, false);
        }
    }

    /// <summary>Describes how to earn the last star: in the ruleset's own text if it has one, otherwise as the score to reach.</summary>
    string DescribeLastStar() => gameModifiers?.GetValueOrDefault("Threshold") is { CounterLoc: { } text } rule
        ? _appManager.LocalizationManager.Localize(text, GameModifier.GetInitCounters(rule.CounterValues, level) ?? [])
        : Localize("level_info_threshold_text", level.GetPointsForMaxStars());

    /// <summary>Shows the collectables on the board, if there are any, in place of the second rule.</summary>
    void ShowCollectables()
    {
        var drops = level.GetCollectableDrops();
        if (drops.Count == 0) return;
        UIUtils.SafeSetActive(_depthContainer, false);
        UIUtils.SafeSetActive(_collectablesContainer, true);
        if (_collectablesGameModifier.Exists() && gameModifiers?.GetValueOrDefault("Collectables") is { } rule)
            _collectablesGameModifier.Setup(rule, GameModifier.GetInitCounters(rule.CounterValues, level));
        ItemIconLabel.ShowAll(_collectableItemList, drops.Take(MostCollectables));
        if (drops.Count > MostCollectables) UIUtils.SafeSetActive(_additionalCollectableItemsIndicator, true);
    }

    void ShowRewards(int stars)
    {
        List<ItemAmount> rewards = [];
        foreach (var threshold in level.RewardThresholds)
            foreach (var (id, amount) in threshold.Rewards ?? [])
                if (ItemExtensions.TryParse(id, out var item)) rewards.Add(new(item, amount));

        var areCollected = stars == 3;
        UIUtils.SafeSetActive(RewardsContainer, !areCollected && rewards.Count > 0);
        UIUtils.SafeSetActive(RewardsCollectedContainer, areCollected);
        if (areCollected)
        {
            UIUtils.SafeSetText(RewardsCollectedText, Localize("level_info_rewards_collected_text"));
            return;
        }
        var first = rewards.Count > 2 ? 0 : 1;   // with one or two rewards, the first star has none
        for (var i = 0; i < RewardItems.Length; i++)
        {
            var hasReward = i >= first && i - first < rewards.Count;
            UIUtils.SafeSetActive(RewardItems[i].Container, hasReward);
            if (!hasReward) continue;
            RewardItems[i].Setup(rewards[i - first], stars);
            RewardItems[i].SetCompleteState(i);
        }
    }

    string Localize(string key) => _appManager.LocalizationManager.Localize(key);

    string Localize(string key, int number) => _appManager.LocalizationManager.Localize(key, [number.ToString(CultureInfo.InvariantCulture)]);
}

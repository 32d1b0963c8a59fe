using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Progress.LoginReward;

/// <summary>The popup with the daily rewards: which are collected, which can be collected, and when the next one comes.</summary>
public sealed class LoginRewardController : Popup
{
    const string CollectSound = "e_sfx_reward_collect";

    [Cloned] internal PrefabListController _listController = null!;
    [Cloned] internal Text _buttonText = null!;

    /// <summary>The card of the last day, if that is alone in its row of the grid.</summary>
    [Cloned] internal TimedRewardListItemController? _uniqueCard;
    [Cloned] internal GridLayout _itemGrid = null!;

    /// <summary>The number of days to show before the current one. Not used, because there is room for all days.</summary>
    [Cloned] internal int _pastIntervals;

    /// <summary>The number of days to show after the current one. Not used either.</summary>
    [Cloned] internal int _nextIntervals;

    List<LoginDayReward>? allCollectibleRewards;

    PlayerLoginRewardSystem? Rewards => _appManager.Context.Player?.LoginReward;

    protected override bool OnInit() => true;

    protected override void OnAfterOpen() => _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnDailyRewardsOpened);

    protected override void OnBeforeClose() => allCollectibleRewards = null;

    public override void OnCloseClicked()
    {
        AppManager.data.countCall(StatsCommon.DailyRewards, "close");
        base.OnCloseClicked();
    }

    public void Open()
    {
        Rewards?.RefreshRewardsLocalSim();
        Setup();
    }

    public void Setup()
    {
        allCollectibleRewards = null;
        if (Rewards is not { } system)
        {
            Log<LoginRewardController>.Error("Player not loaded when opening login reward controller");
            return;
        }
        _listController.ClearList();
        UIUtils.SafeSetActive(_uniqueCard, false);
        if (system.Settings is null)
        {
            Log<LoginRewardController>.Error("Player does not have login reward configuration");
            return;
        }
        var (next, days) = (system.NextEarnedIntervalIndex, system.Rewards ?? []);
        for (var i = 0; i < days.Count; i++)
        {
            TimeStamp? target = i < next ? TimeStamp.Zero : i == next ? AppManager.NowTimeStamp + system.TimeRemaining : null;
            var isAlone = i == days.Count - 1 && _itemGrid.Columns > 0 && days.Count % _itemGrid.Columns != 0;
            var card = isAlone && _uniqueCard.Exists() ? _uniqueCard : _listController.GetOrMake<TimedRewardListItemController>(i);
            card.Object.SetActive(true);
            card.Setup(FormattableString.Invariant($"Day {i + 1}"), days[i], i == next, target, OnCardCollected);
            if (days[i].CollectStatus == LoginRewardCollectStatus.Collectible) (allCollectibleRewards ??= []).Add(days[i]);
        }
        _buttonText.Content = allCollectibleRewards is null ? "OK" : "COLLECT ALL";
    }

    // ---- Collecting ----

    public void OnCardCollected(TimedRewardListItemController card, LoginDayReward reward)
    {
        if (TryCollect([reward]))
        {
            _appManager.AudioManager.PlaySFX(CollectSound, 1);
            ShowCardCollectionVFX(card);
        }
        Setup();
    }

    public void OnMainButtonClicked()
    {
        if (IgnoresPresses) return;   // ignores the second press of a double click, which would hit the new "OK"
        if (allCollectibleRewards is not { } waiting)
        {
            OnCloseClicked();
            return;
        }
        TryCollect(waiting);
        _listController.ForEach<TimedRewardListItemController>(Celebrate);
        if (_uniqueCard.Exists()) Celebrate(_uniqueCard);
        Setup();
        IgnorePressesBriefly();

        void Celebrate(TimedRewardListItemController card)
        {
            if (card.Object.IsActiveSelf && card.Reward is { } reward && waiting.Contains(reward)) ShowCardCollectionVFX(card);
        }
    }

    /// <summary>Collects the given rewards that can be collected, and shows the items flying to their counters. Returns false if there were none.</summary>
    public bool TryCollect(List<LoginDayReward> rewardsToTryToCollect)
    {
        if (Rewards is not { } system) return false;
        system.RefreshRewardsLocalSim();
        if (!system.TryClaimReward(rewardsToTryToCollect)) return false;
        _appManager.CollectibleManager.PopItemsRandom(system.LastEarnedLoginRewards, Vector3.Zero, 0);
        return true;
    }

    /// <summary>Plays the effect of collecting on a copy of the card.</summary>
    public void ShowCardCollectionVFX(TimedRewardListItemController card)
    {
        if (Content.Template(LoginRewardTemplate.CollectEffect) is not { } template || UI.OverlayViewport is not { } sky) return;
        var effect = template.Clone(sky.Object);
        effect.Transform.Position = card.Transform.Position;
        if (effect.Get<LoginRewardCollectVFXController>() is not { } player) return;

        var copy = card.Object.CloneDetached();
        UIUtils.MatchRectTransforms(card.Object, copy);
        (copy.Transform.AnchorMin, copy.Transform.AnchorMax) = (new(.5f), new(.5f));
        copy.Broadcast(nameof(TimedRewardListItemController.DisableForAnimation));
        player.SetupAndPlay(copy);
        copy.Transform.LocalPosition = Vector3.Zero;
    }
}

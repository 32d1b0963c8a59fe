/*
 * Shows the new level and a card for each reward, and reports both to the statistics. Open calls
 * Setup to fill the popup and then counts the rewards, while Setup alone counts nothing. The cards
 * are clones of one hidden template, which Setup reuses by index.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress;

/// <summary>The popup that celebrates a new experience level and shows its rewards.</summary>
public sealed class LevelUpController : Popup
{
    [Cloned] internal Text _levelText = null!;

    /// <summary>The template of a reward. Its clones are reused.</summary>
    [Cloned] internal ItemIconLabel _rewardPrefab = null!;

    /// <summary>
    /// Label i shows reward i. Labels are hidden but not removed, so the list is as long as the
    /// longest set of rewards so far.
    /// </summary>
    readonly List<ItemIconLabel> itemIconLabels = [];

    protected override bool OnInit()
    {
        _rewardPrefab.Object.SetActive(false);
        return true;
    }

    public void Open(ItemArray? rewards, ExperienceLevelData newLevel)
    {
        Setup(rewards, newLevel);
        // Null rewards still count once, with amount 0 and no item name; an empty array counts
        // nothing.
        if (rewards is null) Count(0, "", newLevel);
        else
            foreach (var reward in rewards) Count(reward.Amount, reward.Item?.Name, newLevel);
    }

    public void Setup(ItemArray? rewards, ExperienceLevelData? newLevel)
    {
        // Hides the old cards first, or a shorter list would leave some of them visible.
        ClearRewards();
        // With null rewards the comparison is false, so the loop does not run.
        for (var i = 0; i < rewards?.Count; i++)
        {
            // With two labels and three rewards, indexes 0 and 1 reuse a label and index 2 clones
            // one.
            var label = i < itemIconLabels.Count ? itemIconLabels[i] : NewRewardGO();
            label.SetupHeap(rewards[i], rewards[i].Amount.ToString(CultureInfo.InvariantCulture));
            label.Object.SetActive(true);
        }
        if (newLevel is not null) _levelText.Content = FormattableString.Invariant($"Level <color=#FFAE00>{newLevel.Number}</color>!");
    }

    public void ClearRewards()
    {
        foreach (var label in itemIconLabels) label.Object.SetActive(false);
    }

    ItemIconLabel NewRewardGO()
    {
        // The clone joins the template's parent, so the same row lays it out.
        var label = _rewardPrefab.Object.Clone(_rewardPrefab.Object.Parent).Get<ItemIconLabel>()!;
        itemIconLabels.Add(label);
        return label;
    }

    static void Count(int amount, string? item, ExperienceLevelData level) => AppManager.data.countCall(StatsCommon.Game, "level_up", amount,
        item, level.Number.ToString(CultureInfo.InvariantCulture), level.RequiredExperience.ToString(CultureInfo.InvariantCulture));
}

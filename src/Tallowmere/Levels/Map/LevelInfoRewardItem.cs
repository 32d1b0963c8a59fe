using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>What one star of a level brings.</summary>
public sealed class LevelInfoRewardItem : Component
{
    const float CollectedAlpha = .5f;

    /// <summary>What fades when the reward was collected.</summary>
    public CanvasGroup? CanvasGroup;

    public SceneObject? Container;
    public ItemIconLabel? IconLabel;

    /// <summary>The seal on what was collected.</summary>
    public SceneObject? CollectedState;

    int stars;

    public void Setup(ItemAmount itemAmount, int starCount)
    {
        if (!IconLabel.Exists()) return;
        IconLabel.Setup(itemAmount.Item, FormattableString.Invariant($"x{itemAmount.Amount}"));
        IconLabel.Object.SetActive(true);
        stars = starCount;
    }

    /// <summary>Seals the reward if the star of this index, counted from 0, was earned.</summary>
    public void SetCompleteState(int index)
    {
        if (index >= stars) return;
        UIUtils.SafeSetActive(CollectedState, true);
        UIUtils.SafeSetAlpha(CanvasGroup, CollectedAlpha);
    }
}

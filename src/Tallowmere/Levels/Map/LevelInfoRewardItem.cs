using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>Shows the reward for one star of a level.</summary>
public sealed class LevelInfoRewardItem : Component
{
    const float CollectedAlpha = .5f;

    /// <summary>The part that becomes translucent when the reward has been collected.</summary>
    public CanvasGroup? CanvasGroup;

    public SceneObject? Container;
    public ItemIconLabel? IconLabel;

    /// <summary>The seal that marks a collected reward.</summary>
    public SceneObject? CollectedState;

    int stars;

    public void Setup(ItemAmount itemAmount, int starCount)
    {
        if (!IconLabel.Exists()) return;
        IconLabel.Setup(itemAmount.Item, FormattableString.Invariant($"x{itemAmount.Amount}"));
        IconLabel.Object.SetActive(true);
        stars = starCount;
    }

    /// <summary>Marks the reward as collected if the star of this index, counted from 0, was earned.</summary>
    public void SetCompleteState(int index)
    {
        if (index >= stars) return;
        UIUtils.SafeSetActive(CollectedState, true);
        UIUtils.SafeSetAlpha(CanvasGroup, CollectedAlpha);
    }
}

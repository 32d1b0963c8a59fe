using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Story;

/// <summary>One star of a rating, lit or of stone.</summary>
public sealed class FeedbackStar : Component
{
    public SceneObject? Active, Inactive;

    /// <summary>What choosing it means, from 1.</summary>
    public int Rating { get; private set; }

    public void Init(int rating) => Rating = rating;

    public void ToggleActive(bool active)
    {
        UIUtils.SafeSetActive(Active, active);
        UIUtils.SafeSetActive(Inactive, !active);
    }
}

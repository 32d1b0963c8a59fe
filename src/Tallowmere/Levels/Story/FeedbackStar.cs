using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Story;

/// <summary>One star of a rating, which is either lit or grey.</summary>
public sealed class FeedbackStar : Component
{
    public SceneObject? Active, Inactive;

    /// <summary>The rating that the player gives by choosing this star, from 1.</summary>
    public int Rating { get; private set; }

    public void Init(int rating) => Rating = rating;

    public void ToggleActive(bool active)
    {
        UIUtils.SafeSetActive(Active, active);
        UIUtils.SafeSetActive(Inactive, !active);
    }
}

using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.LoginReward;

/// <summary>The days for which the player is rewarded.</summary>
public abstract class LoginRewardController : Popup
{
    public abstract void Open();
}

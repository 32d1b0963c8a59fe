using Tallowmere.App;

namespace Tallowmere.Ads;

/// <summary>Decides when an ad is shown, and what it is worth.</summary>
public abstract class AdManager : BaseManager
{
    /// <summary>So many levels lie between two ads.</summary>
    public abstract void OnLevelAttempted();

    /// <summary>The daily caps begin again.</summary>
    public abstract void OnNewDayRefresh();
}

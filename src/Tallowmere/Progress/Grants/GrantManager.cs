using Tallowmere.App;

namespace Tallowmere.Progress.Grants;

/// <summary>Pays what configuration grants to the player.</summary>
public abstract class GrantManager : BaseManager
{
    /// <param name="grants">Paid in order; none pays nothing.</param>
    /// <param name="results">Receives what was paid, if given.</param>
    /// <param name="toDoobers">Whether items are seen flying to their counters.</param>
    /// <param name="clearResults">Whether <paramref name="results"/> is emptied first.</param>
    /// <param name="doGrant">False only records.</param>
    /// <param name="isIAP">Whether it was bought for money.</param>
    public abstract void Execute(IList<GrantData>? grants, IList<GrantResult>? results, bool toDoobers, bool clearResults, bool doGrant, bool isIAP);
}

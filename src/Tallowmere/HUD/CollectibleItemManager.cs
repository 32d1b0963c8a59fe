using System.Numerics;
using Tallowmere.App;
using Tallowmere.Progress.Items;

namespace Tallowmere.HUD;

/// <summary>Lets what was won fly to where it is counted.</summary>
public class CollectibleItemManager : BaseManager
{
    /// <summary>Scatters the items before they fly.</summary>
    public void PopItemsRandom(IReadOnlyList<ItemAmount> items, Vector3 fromWorldPosition, float delay) => throw new NotImplementedException();
}

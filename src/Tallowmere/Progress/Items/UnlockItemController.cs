using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.Items;

/// <summary>Presents something that the player can use from now on.</summary>
public abstract class UnlockItemController : Popup
{
    public abstract void Open(Item item);
}

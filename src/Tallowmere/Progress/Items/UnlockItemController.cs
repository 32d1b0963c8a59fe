/*
 * Shows one unlocked item in the texts and the picture that UnlockItemTemplate puts into the
 * fields. Open stores the item and calls Setup, which reads it back from the field, so Setup does
 * nothing until an item is stored.
 */
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Items;

/// <summary>The popup that announces a newly unlocked item.</summary>
public sealed class UnlockItemController : Popup
{
    [Cloned] internal Text _title = null!, _itemName = null!, _itemDescription = null!;

    /// <summary>Whether the shop sells the item now, or only sometimes.</summary>
    [Cloned] internal Text _where = null!;

    [Cloned] internal Picture _itemIcon = null!;

    Item? item;

    protected override bool OnInit() => true;

    public void Open(Item item)
    {
        this.item = item;
        Setup();
    }

    public void Setup()
    {
        if (item is null) return;
        _title.Content = (item is PowerupItem ? "Power Up" : "Item") + " Unlocked!";
        (_itemName.Content, _itemDescription.Content) = (item.GetFriendlyName(), item.GetFriendlyDescription());
        // Comparing with true makes a missing player count as "Sometimes in the shop".
        _where.Content = _appManager.Context.Player?.Shop.Offers(item) == true ? "Now in the shop" : "Sometimes in the shop";
        // Without an icon the sprite becomes null, and the next statement then disables the
        // picture.
        _itemIcon.Sprite = string.IsNullOrEmpty(item.Icon) ? null : Content.Sprite(item.Icon);
        (_itemIcon.Enabled, _itemIcon.Tint) = (_itemIcon.Sprite is not null, item.GetDefaultColor());
    }
}

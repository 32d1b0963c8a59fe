using System.Globalization;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>An icon with an amount beside it. Each of them is hidden when it is empty.</summary>
public sealed class ItemIconLabel : Component
{
    [Cloned] internal Text? _amount;
    [Cloned] internal Picture? _image;
    [Cloned] internal SceneObject? _optionalImageContainer;

    /// <summary>The alignment of the amount when there is no icon.</summary>
    [Cloned] internal Alignment _textAlignmentIsolated = Alignment.Center;

    [Cloned] Alignment? initialAlignment;

    public void Setup(Item? item, int? amount = null) => Setup(item, amount?.ToString(CultureInfo.InvariantCulture));

    public void Setup(Item? item, string? amount) => Setup(item?.Icon, amount, item?.GetDefaultColor(Color.White) ?? Color.White);

    public void Setup(ItemAmount itemAmount) => Setup(itemAmount.Item, itemAmount.Amount);

    /// <summary>Shows an amount with an icon that depends on it: a heap for a large one.</summary>
    public void SetupHeap(ItemAmount heap, string? amount) =>
        Setup(Things.HeapOf(heap.Item?.Icon, heap.Amount), amount, heap.Item?.GetDefaultColor() ?? Color.White);

    public void Setup(string? iconPath, int? amount = null) => Setup(iconPath, amount?.ToString(CultureInfo.InvariantCulture));

    public void Setup(string? iconPath, string? amount) => Setup(iconPath, amount, Color.White);

    public void Setup(string? iconPath, string? amount, Color color)
    {
        var hasIcon = !string.IsNullOrEmpty(iconPath);
        UIUtils.SafeSetActive(_image, hasIcon);
        UIUtils.SafeSetActive(_optionalImageContainer, hasIcon);
        if (hasIcon && _image.Exists()) (_image.Sprite, _image.Tint) = (Sprite.At(iconPath!), color);
        if (!_amount.Exists()) return;

        initialAlignment ??= _amount.Alignment;
        _amount.Alignment = hasIcon && _image.Exists() ? initialAlignment.Value : _textAlignmentIsolated;
        UIUtils.SafeSetActive(_amount, !string.IsNullOrEmpty(amount));
        UIUtils.SafeSetText(_amount, amount);
    }

    /// <summary>Clears a list, and adds a label for each item.</summary>
    public static void ShowAll(PrefabListController list, IEnumerable<ItemAmount> items)
    {
        list.ClearList();
        var place = 0;
        foreach (var (item, amount) in items)
        {
            var label = list.GetOrMake<ItemIconLabel>(place++);
            label.Object.SetActive(true);
            label.Setup(item, FormattableString.Invariant($"x{amount}"));
        }
    }
}

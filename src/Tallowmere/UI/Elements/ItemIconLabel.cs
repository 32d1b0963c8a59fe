using Tallowmere.Progress.Items;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>An icon with an amount beside it. Either is hidden when there is nothing to show.</summary>
public sealed class ItemIconLabel : Component
{
    [Cloned] internal Text? _amount;
    [Cloned] internal Picture? _image;
    [Cloned] internal SceneObject? _optionalImageContainer;

    public void Setup(Item item, int? amount = null) => Setup(item.Icon, Text(amount), item.GetDefaultColor(Color.White));

    public void Setup(ItemAmount itemAmount) => Setup(itemAmount.Item!, itemAmount.Amount);

    public void Setup(string? iconPath, int? amount = null) => Setup(iconPath, Text(amount), Color.White);

    public void Setup(string? iconPath, string? amount, Color color)
    {
        var hasIcon = !string.IsNullOrEmpty(iconPath);
        if (_image is not null)
        {
            _image.Object.SetActive(hasIcon);
            if (hasIcon) (_image.Sprite, _image.Tint) = (Sprite.At(iconPath!), color);
        }
        _optionalImageContainer?.SetActive(hasIcon);
        if (_amount is null) return;
        _amount.Object.SetActive(!string.IsNullOrEmpty(amount));
        _amount.Content = amount ?? "";
    }

    static string? Text(int? amount) => amount is { } number ? FormattableString.Invariant($"{number}") : null;
}

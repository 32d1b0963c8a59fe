using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;

namespace Tallowmere.Board;

/// <summary>Shows on a special tile what the player can win with it.</summary>
public class CollectibleTile : Component, IPointerClick
{
    [Cloned] internal Text? _label;
    [Cloned] internal Picture? _icon;
    [Cloned] internal string _labelTemplate = "x{0}";

    // Settings of the tileset overwrite these.
    public int value;
    public string icon = "";

    public void SetupFromJSON(string json)
    {
        FieldJson.Overwrite(this, json);
        Show();
    }

    protected override void OnCreated() => Show();

    void Show()
    {
        SetupIcon();
        SetupValue();
    }

    protected virtual void SetupIcon()
    {
        if (icon.Length > 0 && _icon is not null) _icon.Sprite = Sprite.At(icon);
    }

    protected virtual void SetupValue()
    {
        if (_label is null) return;
        _label.Object.SetActive(value > 0);
        _label.Content = string.Format(CultureInfo.InvariantCulture, _labelTemplate, value);
    }

    public virtual void OnPress() { }

    public void OnPointerClick(PointerEvent e) => OnPress();
}

/// <summary>Shows the item of a special tile, and its tooltip when the tile is pressed.</summary>
public sealed class ItemTile : CollectibleTile
{
    public string itemId = "";

    protected override void SetupIcon()
    {
        if (_icon is null) return;
        var color = _icon.Tint;
        if (icon.Length > 0) base.SetupIcon();
        else if (itemId.Length == 0) return;   // the template itself, before its settings
        else if (ModelDatabase.TryGetModel<Item>(itemId, out var item)) (_icon.Sprite, color) = (Sprite.At(item.Icon ?? ""), item.GetDefaultColor(color));
        else Log<ItemTile>.Error($"Unknown item for item tile: {itemId} in {Object.Name}");
        _icon.Tint = color;
    }

    public override void OnPress()
    {
        if (Object.Get<TileController>()?.tileObject is { } tile) VisualActions.Visualize(["TileTooltip", tile]);
    }
}

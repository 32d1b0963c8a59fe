using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Widgets;

/// <summary>Creates thick buttons with an icon before the word. Positions are those of <see cref="Build"/>.</summary>
public static class IconButtons
{
    static readonly Color disabledInk = Theme.FaintCream.WithAlpha(.6f);

    /// <summary>Adds a button that shows a price. Without a face it is green.</summary>
    public static SceneObject PriceButton(this SceneObject parent, string name, float x, float y, float width, float height, out ItemIconLabel price, Sprite? face = null)
    {
        var button = parent.Box(name, x, y, width, height).Show(face ?? Art.SageButton, catches: true);
        var row = button.Row(height);
        var coin = row.Sign(height * .5f);
        var amount = row.Word("", height, Theme.Cream);
        price = row.Add<ItemIconLabel>(l => (l._image, l._amount) = (coin, amount));
        return button;
    }

    /// <summary>Adds a disabled button with a padlock, which shakes when it is pressed.</summary>
    public static SceneObject LockedButton(this SceneObject parent, string name, string word, float x, float y, float width, float height)
    {
        var button = parent.Box(name, x, y, width, height).Show(Art.DimButton, catches: true);
        var row = button.Row(height);
        var padlock = row.Sign(height * .42f);
        (padlock.Sprite, padlock.Tint) = (Sprite.At("Icons/padlock"), disabledInk);
        row.Word(word, height, disabledInk);
        button.Add<UIButton>(static b => b.Interactable = false).KeepLooks();
        return button;
    }

    /// <summary>Keeps a button from changing its colours when it is pressed or disabled, by giving it an invisible face.</summary>
    public static UIButton KeepLooks(this UIButton button)
    {
        var face = button.Object.Box("Rest", 0, 0, 0, 0).Show(Art.Badge);
        (button.Face, button.Whole) = (face.Get<Picture>(), face.Add<CanvasGroup>());
        return button;
    }

    /// <summary>Adds an icon in front of the word of a button.</summary>
    public static SceneObject WithIcon(this SceneObject button, string icon)
    {
        var word = button.GetBelow<Text>()!;
        var row = button.Fill("Face");
        (row.Transform.OffsetMin, row.Transform.OffsetMax) = (word.Transform.OffsetMin, word.Transform.OffsetMax);
        row.Add<HorizontalLayout>(static l => (l.Spacing, l.SizesChildren) = (new(20, 0), true));
        row.Icon(icon, 0, 0, word.Size, word.Tint).Add<LayoutElement>(e => (e.Width, e.Height) = (word.Size, word.Size));
        (word.SmallestSize, word.Wraps) = (0, false);
        word.Transform.SetParent(row.Transform, keepPlace: false);
        return button;
    }

    static SceneObject Row(this SceneObject button, float height)
    {
        var row = button.Fill("Face");
        (row.Transform.OffsetMin, row.Transform.OffsetMax) = (new(24, height * Art.ButtonDepth), new(-24, 0));
        row.Add<HorizontalLayout>(l => (l.Spacing, l.SizesChildren) = (new(height * .1f, 0), true));
        return row;
    }

    static Picture Sign(this SceneObject row, float size)
    {
        var sign = row.Box("Icon", 0, 0, size, size);
        sign.Add<LayoutElement>(e => (e.Width, e.Height) = (size, size));
        return sign.ForPicture();
    }

    static Text Word(this SceneObject row, string word, float height, Color ink)
    {
        var text = row.Box("Word", 0, 0, 0, 0).ShowText(word, height * .44f, ink, Theme.Serif);
        (text.SmallestSize, text.Wraps, text.Relief) = (0, false, Theme.Shadow.WithAlpha(.3f));
        return text;
    }
}

using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Widgets;

/// <summary>Methods that create the objects of templates. Positions are those of the object's centre, relative to the centre of the parent.</summary>
public static class Build
{
    public static SceneObject Box(this SceneObject parent, string name, float x, float y, float width, float height)
    {
        var box = new SceneObject(name, parent);
        box.Transform.Size = new(width, height);
        box.Transform.AnchoredPosition = new(x, y);
        return box;
    }

    /// <summary>Adds an object that fills its parent except for a margin.</summary>
    public static SceneObject Fill(this SceneObject parent, string name, float margin = 0)
    {
        var box = new SceneObject(name, parent);
        box.Transform.Stretch(margin);
        return box;
    }

    /// <summary>Anchors the object to a point of its parent: (0, 0) is the lower left corner, (1, 1) the upper right one.</summary>
    public static SceneObject At(this SceneObject box, float x, float y)
    {
        (box.Transform.AnchorMin, box.Transform.AnchorMax) = (new(x, y), new(x, y));
        return box;
    }

    public static SceneObject Show(this SceneObject box, Sprite sprite, Color? tint = null, bool catches = false)
    {
        box.Add<Picture>(p => (p.Sprite, p.Tint, p.CatchesPointer) = (sprite, tint ?? Color.White, catches));
        return box;
    }

    /// <summary>Adds an empty picture whose sprite is set later, and is shown in its own proportions.</summary>
    public static Picture ForPicture(this SceneObject box) => box.Add<Picture>(static p => (p.KeepsAspect, p.CatchesPointer) = (true, false));

    public static SceneObject Icon(this SceneObject parent, string icon, float x, float y, float size, Color tint)
    {
        var box = parent.Box(icon, x, y, size, size);
        box.Add<Picture>(p => (p.Sprite, p.Tint, p.KeepsAspect, p.CatchesPointer) = (Sprite.At($"Icons/{icon}"), tint, true, false));
        return box;
    }

    public static Text ShowText(this SceneObject box, string content, float size, Color color, Font? font = null, int weight = 800) => box.Add<Text>(t =>
    {
        t.Content = content;
        t.Size = size;
        t.Tint = color;
        t.Font = font ?? Theme.Sans;
        t.Weight = weight;
        (t.CatchesPointer, t.SmallestSize) = (false, size * .5f);
    });

    /// <summary>Makes the object a button that calls a method of a controller. The object's picture is the button's face.</summary>
    public static UIButton Press(this SceneObject box, Component controller, string operation) =>
        box.Add<UIButton>(b => b.Clicked.Bind(controller, operation));

    /// <summary>Adds a thick button with a word on it. Without a face it is gold.</summary>
    public static SceneObject BigButton(this SceneObject parent, string name, string word, float x, float y, float width, float height, Sprite? face = null, Color? ink = null)
    {
        var button = parent.Box(name, x, y, width, height).Show(face ?? Art.GoldButton, catches: true);
        var label = button.Fill("Word");
        (label.Transform.OffsetMin, label.Transform.OffsetMax) = (new(24, height * Art.ButtonDepth), new(-24, 0));
        var isDark = face is null || face == Art.GoldButton || face == Art.PaperButton;
        label.ShowText(word, height * .44f, ink ?? (face == Art.PaperButton ? Theme.InkBrown : isDark ? Theme.LitBrown : Theme.Cream), Theme.Serif)
            .Relief = isDark ? Color.White.WithAlpha(.35f) : Theme.Shadow.WithAlpha(.3f);
        return button;
    }
}

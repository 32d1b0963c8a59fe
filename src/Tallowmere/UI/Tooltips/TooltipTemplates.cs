/*
 * Builds the templates that TooltipManager clones into its pools, and fills the manager's lists of
 * templates and anchors. SetUp has to run before the manager is first initialised, because the
 * pools are filled only then. The path constants link each template method to its entry in SetUp.
 * Each method puts the controller on the root, where the manager looks for it, and the visible box
 * below, so that the box can shift while the root stays at its anchor.
 */
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Tooltips;

/// <summary>The templates of all tooltips, and the positions of those of the tutorial.</summary>
static class TooltipTemplates
{
    const string Item = "Prefabs/UICommon/Tooltips/ItemTooltip";
    const string Doober = "Prefabs/UICommon/Tooltips/DooberTooltip";
    const string Scriptable = "Prefabs/UICommon/Tooltips/ScriptableTooltip";

    const float TipHeight = 45;
    const float Gap = 44;   // from the centre of an object to the tip of its tooltip, which still touches it

    public static void SetUp(TooltipManager manager, SceneObject room)
    {
        // List a type only once: the manager stops filling its pools at the first repeated type or
        // missing template, and the types after it could not be opened.
        manager.PrefabConfigs =
        [
            Of(TooltipType.ItemTooltip, Item),
            Of(TooltipType.ScriptableTooltip, Scriptable),
            Of(TooltipType.DooberTooltip, Doober),
        ];
        // Points without a size. A tooltip that has one as its anchor takes over its position,
        // except for Z.
        manager.FtueAnchors =
        [
            new(TooltipLocation.Center, room.Box("Center", 0, 0, 0, 0)),
            new(TooltipLocation.BottomCenter, room.Box("BottomCenter", 0, 176, 0, 0).At(.5f, 0).KeepClear(ofFoot: true)),   // covers the buttons, so that the letters stay visible
            new(TooltipLocation.TopCenter, room.Box("TopCenter", 0, -215, 0, 0).At(.5f, 1).KeepClear()),       // covers the header, so that the word stays visible
        ];

        static TooltipPrefab Of(TooltipType type, string path) => new(type.ToString(), type, Content.Template(path));
    }

    [Template(Item)]
    static SceneObject ItemTooltip()
    {
        var tooltip = new SceneObject("ItemTooltip");
        var box = Note(tooltip, 640);
        Column(box, new(40, 40, 36, 36), Alignment.Left);
        return tooltip.Add<ItemTooltipController>(t =>
        {
            (t._mainContainer, t._arrow) = (box.Transform, Tip(box));
            (t._title, t._description) = (Line(box, 50, Theme.InkBrown, Theme.Serif, 800, Alignment.Left), Line(box, 32, Theme.FaintBrown, Theme.Sans, 700, Alignment.Left));
        }).Object;
    }

    [Template(Doober)]
    static SceneObject DooberTooltip()
    {
        var tooltip = new SceneObject("DooberTooltip");
        var box = Note(tooltip, 300);
        // Note leaves the height at 0 and this layout fits only the width, so the height is set
        // here. The width grows with the amount.
        box.Transform.Size = new(300, 128);
        box.Add<HorizontalLayout>(l => (l.Padding, l.Spacing, l.FitsWidth, l.SizesChildren) = (new(50, 54, 0, 0), new(18, 0), true, true));
        var glass = box.Box("Glass", 0, 0, 84, 84).Show(Art.Glass(42));   // a dark background, because the icons of items are light
        glass.Add<LayoutElement>(e => (e.Width, e.Height) = (84, 84));
        var icon = glass.Fill("Icon", 15).ForPicture();
        var amount = Line(box, 56, Theme.InkBrown, Theme.Serif, 800, Alignment.Center);
        amount.Wraps = false;
        // Title and description stay unset, because this controller's Setup passes only the icon
        // path and the body text to the ItemIconLabel. It ignores ShowCaret too, so the tip stays.
        return tooltip.Add<DooberTooltipController>(t =>
        {
            (t._mainContainer, t._arrow) = (box.Transform, Tip(box));
            t._itemIconLabel = box.Add<ItemIconLabel>(l => (l._optionalImageContainer, l._image, l._amount) = (glass, icon, amount));
        }).Object;
    }

    /// <summary>A heading and a sentence on a sheet without a caret.</summary>
    [Template(Scriptable)]
    static SceneObject ScriptableTooltip()
    {
        var tooltip = new SceneObject("ScriptableTooltip");
        var box = tooltip.Box("Box", 0, 0, 860, 380).Show(Art.Sheet);
        Column(box, new(80, 80, 64, 64), Alignment.Center);
        return tooltip.Add<ScriptableTooltipController>(t =>
        {
            // Without an arrow, AdjustPosition returns at once and the box stays where the anchor
            // puts it. The heading's smallest size is set after Line, which resets it to 0.
            t._mainContainer = box.Transform;
            (t._title, t._description) = (Line(box, 76, Theme.InkBrown, Theme.Serif, 800, Alignment.Center), Line(box, 46, Theme.FaintBrown, Theme.Sans, 700, Alignment.Center));
            (t._title.Wraps, t._title.SmallestSize) = (false, 54);
        }).Object;
    }

    // ---- Parts of tooltips ----

    /// <summary>Adds the tooltip's box above its position, with room for the caret.</summary>
    static SceneObject Note(SceneObject tooltip, float width)
    {
        // The box's lower edge is 44 + 45 - 3 = 86 above the root. The caret begins 3 higher, at
        // 89, to overlap the box, and is 45 high, so its point ends at 44, which is Gap. The pivot
        // at the lower edge lets the box grow upwards only.
        var box = tooltip.Box("Box", 0, Gap + TipHeight - 3, width, 0).Show(Art.Note);
        box.Transform.Pivot = new(.5f, 0);
        return box;
    }

    /// <summary>
    /// The height follows the texts, so a hidden line leaves no gap; the controller rebuilds the
    /// layout each time it is enabled.
    /// </summary>
    static void Column(SceneObject box, Edges padding, Alignment alignment) => box.Add<VerticalLayout>(l =>
    {
        l.Padding = padding;
        l.Spacing = new(0, 4);
        l.Alignment = alignment;
        l.FitsHeight = true;
        l.SizesChildren = true;
        l.FillsAcross = true;
    });

    static Text Line(SceneObject box, float size, Color color, Font? font, int weight, Alignment alignment)
    {
        // Reads the box's width, which must be set before. The text stays empty until the
        // controller's Setup fills it.
        var text = box.Box("Text", 0, 0, box.Transform.Size.X, 0).ShowText("", size, color, font, weight);
        (text.Alignment, text.SmallestSize) = (alignment, 0);
        return text;
    }

    static Transform Tip(SceneObject box)
    {
        var tip = box.Box("Tip", 0, 3, 68, TipHeight).At(.5f, 0).Show(Art.NoteTip);
        tip.Transform.Pivot = new(.5f, 1);
        // Otherwise the box's layout would arrange the caret as if it were one of its lines.
        tip.Add<LayoutElement>().IgnoresLayout = true;
        return tip.Transform;
    }
}

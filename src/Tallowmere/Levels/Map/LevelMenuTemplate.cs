/*
 * Assembles the map screen as a tree of scene objects and gives the controller the references it
 * needs. Make stacks the town from AddMap, the dusk that darkens it behind a chapter's reward and
 * the layer for moving lights, then adds the MapStep that plays on them and the
 * LevelMenuController. AddMap builds a scrolling window whose content belongs to a
 * NodeMapGenerator, and lays side shades and the sky over it. Outside the depth-sorted content,
 * siblings are added from back to front, so the order of the calls decides what covers what.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Start;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Levels.Map;

/// <summary>Builds the map screen: the scrolling town, the sky above it, and the layers for animations.</summary>
static class LevelMenuTemplate
{
    /// <summary>
    /// InFront is a depth, and smaller depths lie nearer to the viewer. Objects standing on tiles
    /// have only the depth of their row, which is below 1000, and the ground layers lie behind
    /// them, so -5000 puts the mist over the whole town.
    /// </summary>
    const float SkyHeight = 700, MistHeight = 400, InFront = -5000;

    static readonly Sprite sky = new(1080, SkyHeight, static (canvas, size) =>
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#3a2160").WithAlpha(.97f)), (.4f, Color.Hex("#55387c").WithAlpha(.66f)), (1, Color.Hex("#7d4f8d").WithAlpha(0))));

    /// <summary>The colour behind the town, and of the mist that hides its ends.</summary>
    static readonly Color beyond = Color.Hex("#454a82");

    static readonly Sprite mist = new(1080, MistHeight, static (canvas, size) => canvas.Wash(SKRect.Create(size), (0, beyond.WithAlpha(0)), (.25f, beyond), (1, beyond)));

    public static LevelMenuController Make(LoadingController title)
    {
        var menu = new SceneObject("LevelMenu");
        menu.Transform.Stretch();
        var map = AddMap(menu);
        // Dusk comes after the map and before the moments, so it darkens the town but not the
        // light, the sparks or the reward. MapStep hides it when it initialises and later fades it
        // through its CanvasGroup.
        var dusk = menu.Fill("Dusk");
        dusk.Add<Picture>(static p => (p.Tint, p.CatchesPointer) = (Theme.Shadow.WithAlpha(.42f), false));
        dusk.Add<FillsView>();
        dusk.Box("Light", 0, 440, 1120, 1120).Show(Art.Glow, Theme.Candle.WithAlpha(.6f));
        var rays = dusk.Box("Rays", 0, 440, 1800, 1800).Show(MomentArt.Rays, Color.White.WithAlpha(.36f));
        var moments = menu.Fill("Moments").Add<MomentLayer>(static l => (l.CatchesPointer, l.IsOnMap) = (false, true));
        // Comes after the parts that it drives, because it takes references to them. MapStep opens
        // itself in Play.
        var step = map.Content!.Box("Step", 0, 0, 0, 0).Add<MapStep>(s =>
        {
            s._map = map;
            s._moments = moments;
            s._dusk = dusk.Add<CanvasGroup>();
            s._rays = rays;
            s.ChildAutoOpen = false;
            s.IsAutoPop = true;
        });
        // Back has no size and no picture: its press action is there for the AndroidBackButton
        // added below.
        var (back, leave) = (menu.Box("Back", 0, 0, 0, 0), StartTemplate.AddQuitButton(menu, title));
        return menu.Add<LevelMenuController>(m =>
        {
            m.CanvasGroup = menu.Add<CanvasGroup>();
            m._step = step;
            m._dummyBackButton = back;
            m._leaveButton = leave;
            m.CloseType = CloseTransition.FADE_OUT;
            back.Press(m, nameof(m.ReturnToEventsMenu)).Object.Add<AndroidBackButton>();
        });
    }

    static NodeMapGenerator AddMap(SceneObject menu)
    {
        var map = menu.Fill("Map");
        map.Add<Picture>(static p => p.Tint = beyond);
        map.Add<FillsView>(static f => f.KeepsPlace = true);   // it slides along with the menu
        var window = map.Fill("Window");
        window.Add<Picture>(static p => p.Tint = Color.Clear);   // receives the drag
        window.Add<Mask>();   // clips the houses at the edges while the menu slides
        // The content is anchored to the middle of the window with its pivot at the bottom centre,
        // so it stays centred in a window of any width and extends upwards from its lower end.
        var content = window.Fill("Content");
        content.Add<DepthSorted>();
        (content.Transform.AnchorMin, content.Transform.AnchorMax, content.Transform.Pivot) = (new(.5f), new(.5f), new(.5f, 0));
        Mist(content, edge: 0, within: 60);
        Mist(content, edge: 1, within: 170);   // there the street ends, too
        var view = window.Add<ScrollView>(v => (v.Content, v.Position) = (content.Transform, 0));

        Evening(map, -1);
        Evening(map, 1);
        var above = map.Fill("Sky").Show(sky);
        (above.Transform.AnchorMin, above.Transform.OffsetMin) = (new(0, 1), new(0, -SkyHeight));

        var generator = map.Add<NodeMapGenerator>(m =>
        {
            (m.ScrollRect, m.Content, m.PerlinNoise) = (view, content, map.Add<PerlinNoise>());
            m.GrassTile = MapTemplates.Grass();
            m.VergeTile = MapTemplates.Verge();
            m.PathTile = MapTemplates.Path();
            m.WaterTile = MapTemplates.Water();
            m.OutskirtsTile = MapTemplates.Outskirts();
        });
        // The generator takes the view as its ScrollRect, so the link back from the view can only
        // be made once both exist.
        view.Changed.Raised += generator.OnValueChanged;
        return generator;
    }

    /// <summary>Adds the mist over the lower (0) or the upper edge (1) of the town, which becomes visible when the player scrolls beyond the end.</summary>
    static void Mist(SceneObject town, int edge, float within)
    {
        // The sprite is clear at its top and solid from a quarter of its height, 100 units,
        // downwards. At the lower edge with within = 60 it spans -340 to 60, so it is solid from
        // 40 below the edge. At the upper edge it is turned by 180 degrees and spans -170 to 230,
        // so it is solid from 70 inside the edge.
        var (bank, foot) = (town.Box("Mist", 0, 0, 0, 0).Show(mist).Transform, edge == 0 ? within - MistHeight : -within);
        (bank.AnchorMin, bank.AnchorMax, bank.LocalAngle) = (new(0, edge), new(1, edge), 180 * edge);
        (bank.OffsetMin, bank.OffsetMax) = (new(0, foot), new(0, foot + MistHeight));
        bank.LocalPosition = bank.LocalPosition with { Z = InFront };
    }

    /// <summary>Darkens the left (-1) or the right side (1) of a wide window, to draw the eye to the street.</summary>
    static void Evening(SceneObject map, int side)
    {
        // How far each shade reaches into the area that is Canvas.Size.X wide.
        const float reach = 60;
        var shade = map.Fill("Evening").Show(new Sprite(400, 1920, (canvas, size) =>
        {
            // A window no wider than that area leaves a strip of at most 60 units, which stays
            // unpainted; the extra unit allows for rounding.
            if (size.Width <= reach + 1) return;
            var (dark, inner) = (Color.Hex("#1d1238").WithAlpha(.5f), side < 0 ? size.Width : 0);
            canvas.DrawRect(SKRect.Create(size), Brush.Across(inner, size.Width - inner, dark.WithAlpha(0), dark));
        }));
        // Distance from the window's middle to the inner edge of the shade. With a canvas width of
        // 1080 it is 480, so a window 1600 wide gets a strip of 800 - 480 = 320 on each side.
        var half = Canvas.Size.X / 2 - reach;
        if (side < 0) (shade.Transform.AnchorMax, shade.Transform.OffsetMax) = (new(.5f, 1), new(-half, 0));
        else (shade.Transform.AnchorMin, shade.Transform.OffsetMin) = (new(.5f, 0), new(half, 0));
    }
}

/*
 * Creates the templates for the map's tiles and the level button, with all their variants built in
 * advance; the tile controllers then choose what a cell shows. Tile makes the object with its
 * tinted patch and controller, Lay adds a sprite in a depth layer, and Stand and With add the
 * objects from MapSpots. Path also clones the template that LevelButton registers under
 * ButtonPath. LevelMenuTemplate passes the tiles to the NodeMapGenerator and marks the map's
 * content as DepthSorted, on which the layers rely.
 */
using System.Numerics;
using Tallowmere.App.Tutorial;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>
/// Builds the map's tiles and level buttons. Tiles overlap, so their parts are sorted by depth: objects that stand on a tile have the depth of its row,
/// and the ground lies behind them in layers.
/// </summary>
static class MapTemplates
{
    /// <summary>The animation of the ripples, which fade out and in again.</summary>
    static readonly AnimationLayer glitter = new(new AnimationState("Glitter")
    {
        Loops = true, Tracks = [new(Animated.Alpha, new([new(0, 1), new(2.5f, .35f, Ease.InOutSine), new(5, 1, Ease.InOutSine)]))],
    });

    /// <summary>The distance between two layers, which is greater than the depth of any row.</summary>
    const float Layer = 1000;

    /// <summary>The layers of the map, from front to back.</summary>
    enum Depth { Standing, StreetLight, Landing, Stones, Bed, Kerb, Side, Ripples, WaterLight, Deep, Shallows, Bank, Flagstones, Ground }

    /// <summary>
    /// Spots creates the objects hidden, and With attaches them to the tile as its hotspotHolder.
    /// </summary>
    public static SceneObject Grass() => Tile<NodeMapGrassController>("Grass", "land", Depth.Ground, MapArt.Land).With(Spots(MapSpots.Land)).Object;

    /// <summary>The tile for land beside the map's own columns.</summary>
    public static SceneObject Outskirts() => Tile<NodeMapGrassController>("Outskirts", "land", Depth.Ground, MapArt.Outskirts).With(Spots(MapSpots.Outskirts)).Object;

    /// <summary>
    /// A land tile with low objects, flagstones and a few embers. With must run before the loop,
    /// which reads hotspotHolder.
    /// </summary>
    public static SceneObject Verge()
    {
        var tile = Tile<NodeMapGrassController>("Verge", "verge", Depth.Ground, MapArt.Verge).With(Spots(MapSpots.Verge));
        for (var i = 0; i < MapSpots.Verge.Length; i++)
        {
            // Child i belongs to entry i, because Spots adds the children in the order of the
            // array. As children of the object, the stones appear only together with it. Standing
            // is layer 0, so being nested adds nothing to their layer.
            var stones = tile.hotspotHolder!.Transform.Child(i).Object.Lay("Flagstones", Depth.Flagstones, MapArt.Flagstones(i));
            // Undoes the object's own offset, so that the stones are centred on the cell. For
            // bounds from (-130, -190) to (80, 66) the object is at (-25, 62) and its stones are
            // at (25, -62) within it.
            stones.Transform.AnchoredPosition = -MiddleOf(MapSpots.Verge[i]);
        }
        var embers = tile.Object.Box("Embers", 0, 30, 120, 40);
        embers.Add<NodeMapReparentRef>();
        embers.Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Loops = true;
            p.Duration = 10;
            p.Rate = .12f;
            p.Most = 2;
            p.CatchesPointer = false;
            p.Life = new(3, 6);
            p.Speed = new(12, 30);
            // The directions spread evenly around 90 degrees, so the sparks rise. They fade out
            // through EndTint instead of vanishing at the end of their life.
            p.Direction = new(60, 120);
            p.StartSize = new(.5f, .95f);
            p.EndSize = .6f;
            p.EndTint = Color.White.WithAlpha(0);
        });
        tile.ActiveHotspots.Add(embers);
        return tile.Object;
    }

    /// <summary>
    /// Here the tile's tinted patch is not the ground but the light on the lake, so it lies in
    /// front of the three pools.
    /// </summary>
    public static SceneObject Water()
    {
        var tile = Tile<NodeMapGrassController>("Water", "water", Depth.WaterLight, MapArt.WaterLight);
        // The bank is 16 units higher and wider than the shallows and sits 8 lower. So 8 units of
        // it show at each side, 16 below and none above, which makes the shore look raised.
        tile.Object.Lay("Bank", Depth.Bank, MapArt.Bank, y: -8);
        tile.Object.Lay("Shallows", Depth.Shallows, MapArt.Shallows);
        tile.Object.Lay("Deep", Depth.Deep, MapArt.Deep);
        // Takes the place of the holder that Spots creates for land: five hidden variants, here
        // ripples with different seeds.
        tile.hotspotHolder = tile.Object.Box("Ripples", 0, 0, 0, 0);
        for (var i = 0; i < 5; i++)
        {
            var ripple = tile.hotspotHolder.Lay("Ripple", Depth.Ripples, MapArt.Ripples(i));
            ripple.Add<Animator>(static a => a.Layers = [glitter]);
            ripple.Add<AnimationStartpointController>();
            ripple.SetActive(false);
        }
        return tile.Object;
    }

    /// <summary>
    /// Holds all that a street cell may need: four street pieces, the closing hedge and a level's
    /// platform with its button. As with water, the tinted patch is the light on top, so the ground
    /// is a separate Yard.
    /// </summary>
    public static SceneObject Path()
    {
        var tile = Tile<NodeMapPathController>("Path", "path", Depth.StreetLight, MapArt.StreetLight);
        tile._yard = tile.Object.Lay("Yard", Depth.Ground, MapArt.Yard).Get<Picture>();
        (tile.URLL, tile.ULLR, tile.ULLL, tile.URLR) = (Piece("URLL", -1, 1), Piece("ULLR", 1, -1), Piece("ULLL", -1, -1), Piece("URLR", 1, 1));
        tile._hedge = tile.Object.Box("End", 0, 0, 0, 0);
        Stand(tile._hedge, MapSpots.Hedge);
        tile.Node = tile.Object.Box("Node", 0, 0, 0, 0);
        tile.Node.Lay("Landing", Depth.Landing, MapArt.Landing);
        // The clone keeps its own offset of 24 units within the node, because keepPlace is false.
        // The template must exist, as a missing one is not handled.
        Content.Template(ButtonPath)!.CloneDetached().Transform.SetParent(tile.Node.Transform, keepPlace: false);
        return tile.Object;

        // Lower and upper are -1 for left and 1 for right. URLL therefore runs from the lower
        // left, 50 units left of the middle of the cell's bottom border, to the upper right, 50
        // units right of the middle of its top border.
        SceneObject Piece(string name, int lower, int upper)
        {
            var piece = tile.Object.Box(name, 0, 0, 0, 0);
            var art = MapArt.Street(lower, upper);
            piece.Lay("Side", Depth.Side, art.Side);
            piece.Lay("Kerb", Depth.Kerb, art.Kerb);
            piece.Lay("Bed", Depth.Bed, art.Bed);
            piece.Lay("Stones", Depth.Stones, art.Stones);
            return piece;
        }
    }

    /// <summary>
    /// The patch is created first, because the controller keeps it as grass, the picture that takes
    /// the colours of its set.
    /// </summary>
    static T Tile<T>(string name, string colors, Depth depth, Sprite ground) where T : NodeMapBaseNodeController, new()
    {
        var tile = new SceneObject(name);
        var patch = tile.Lay("Ground", depth, ground);
        return tile.Add<T>(t => (t.colorSetId, t.grass) = (colors, patch));
    }

    /// <summary>
    /// Adds a centred sprite at its natural size and moves it back by its layer. Kerbs lie at 5000
    /// and sides at 6000; since a row adds less than 1000, the side of any tile stays behind the
    /// kerbs of all tiles. A positive y moves it up.
    /// </summary>
    static SceneObject Lay(this SceneObject tile, string name, Depth depth, Sprite art, float y = 0)
    {
        var sheet = tile.Box(name, 0, y, art.Size.X, art.Size.Y).Show(art);
        sheet.Transform.LocalPosition = sheet.Transform.LocalPosition with { Z = (float)depth * Layer };
        return sheet;
    }

    /// <summary>Creates all objects that can stand on a tile, hidden. Each tile then shows one of them.</summary>
    static SceneObject Spots(MapSpots.Spot[] things)
    {
        var holder = new SceneObject("Spots");
        foreach (var thing in things) Stand(holder, thing).SetActive(false);
        return holder;
    }

    /// <summary>
    /// Returns the object visible: Spots hides it, while the hedge is left to its End parent.
    /// </summary>
    static SceneObject Stand(SceneObject on, MapSpots.Spot thing)
    {
        var spot = on.Lay("Spot", Depth.Standing, thing.Sprite);
        spot.Transform.AnchoredPosition = MiddleOf(thing);
        return spot;
    }

    /// <summary>
    /// Canvas y grows downwards and transform y upwards, hence the minus. A tall house reaches from
    /// -212 to 66, so its middle is at -73 and the sprite is placed 73 above the cell's centre.
    /// </summary>
    static Vector2 MiddleOf(MapSpots.Spot thing) => new(thing.Reach.MidX, -thing.Reach.MidY);

    /// <summary>
    /// Attaches the holder at the tile's origin and returns the tile, so that the call can be
    /// chained.
    /// </summary>
    static NodeMapGrassController With(this NodeMapGrassController tile, SceneObject spots)
    {
        spots.Transform.SetParent(tile.Transform, keepPlace: false);
        tile.hotspotHolder = spots;
        return tile;
    }

    // ---- Levels ----

    const string ButtonPath = "Prefabs/Levels/LevelButton";

    /// <summary>The button of a level: a letter tile with its number, which looks different when the level is open, locked or has a price.</summary>
    [Template(ButtonPath)]
    static SceneObject LevelButton()
    {
        var root = new SceneObject("LevelButton");
        root.Transform.Size = new(LevelArt.Side);
        root.Transform.AnchoredPosition = new(0, 24);
        var top = root.Fill("Top");
        top.Add<Picture>(static p => p.Tint = Color.Clear);   // receives the press

        // The three faces fill the same place, and the StateSwitch below shows the one for the
        // level's state. The glow belongs to the active face and comes before its number and
        // stars, so it stays behind them.
        var (active, locked, priced) = (top.Fill("Active").Show(LevelArt.Won), top.Fill("Locked").Show(LevelArt.Locked), top.Fill("RequirementLocked").Show(LevelArt.Priced));
        var glow = active.Fill("Glow");
        glow.Box("Light", 0, -12, 500, 500).Show(LevelArt.Light);
        glow.Fill("Face").Show(LevelArt.Next);
        var (pale, cream) = (Color.Hex("#d6c6ee"), Color.Hex("#fff4dc"));
        locked.Icon("padlock", 0, 20, 46, pale);
        priced.Box("Key", 0, 22, 56, 56).Show(Things.Prop("key", "#ffe08a", "#f39a2e"));
        // One number for each face; MultiTextController holds all three labels, so the level's
        // number is set in one place.
        Text[] numbers = [Number(active, 0, 60, Theme.InkBrown), Number(locked, -27, 38, pale), Number(priced, -27, 38, cream)];
        // The middle star is created last, so that it overlaps its neighbours: the stars are 48
        // wide but only 44 apart.
        SceneObject[] stars = [Star(active, -1), Star(active, 1), Star(active, 0)];

        return root.Add<LevelButtonController>(b =>
        {
            b._top = top;
            b.Glow = glow;
            // Reorders them to left, middle, right, the order in which they are filled. MapStep
            // relies on it when it takes stars[star - 1].
            b.stars = [stars[0], stars[2], stars[1]];
            b.filledStar = Things.Star;
            b.emptyStar = Things.StoneStar;
            b._levelText = top.Add<MultiTextController>(t => t.labels = numbers);
            b._switch = top.Add<StateSwitch>(s => s._states = [new(LevelButtonController.Active, active), new(LevelButtonController.Locked, locked), new(LevelButtonController.RequirementLocked, priced)]);
            b._focusElement = top.Add<FocusElement>(static f => f.ChildAutoOpen = false);   // it has no id before it has a level
            top.Press(b, nameof(b.OnClick));
        }).Object;

        static Text Number(SceneObject face, float y, float size, Color ink) => face.Box("Number", 0, y, 110, size * 1.2f).ShowText("", size, ink, Theme.Serif);

        static SceneObject Star(SceneObject face, int side) => face.Box("Star", side * 44, -66 + (side == 0 ? -7 : 0), 48, 48).Show(Things.StoneStar);
    }
}

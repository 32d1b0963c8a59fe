using SkiaSharp;
using Tallowmere.Ads;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>The places where stories are told. The record of a story names one of them.</summary>
static class StoryPlaces
{
    /// <summary>The place of a story that names none.</summary>
    public const string Default = "witch";

    const float ShelfTop = 630;

    static readonly Sprite stones = new(1080, 320, static (canvas, size) =>
    {
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, Color.Hex("#5f4a78"), Color.Hex("#1c1130")));
        var random = new Random(6);
        for (var row = 0; row < 6; row++)
            for (var x = size.Width / 2 % 180 - 360 + row % 2 * 90; x < size.Width + 180; x += 180)
            {
                var (top, shade) = (34 + row * 92f, random.NextSingle() * .14f);
                canvas.DrawRoundRect(x + 5, top + 5, 170, 82, 20, 20, Brush.Down(top, top + 92, Color.Lerp(Color.Hex("#7a6294"), Theme.Ink, .22f + row * .13f + shade), Color.Lerp(Color.Hex("#4d3a68"), Theme.Ink, .25f + row * .13f)));
            }
        canvas.DrawRect(0, 0, size.Width, 34, Brush.Down(0, 34, Color.Hex("#c0a0b8"), Color.Hex("#7d6390")));
        canvas.DrawRect(0, 34, size.Width, 12, Brush.Down(34, 46, Theme.Shadow.WithAlpha(.5f), Theme.Shadow.WithAlpha(0)));
    });

    static readonly Sprite brass = new(1080, 320, static (canvas, size) =>
    {
        canvas.DrawRect(SKRect.Create(size), Brush.Down(0, size.Height, Color.Hex("#4a4184"), Color.Hex("#15102e")));
        for (var x = size.Width / 2 % 270 - 270; x < size.Width; x += 270)
            canvas.Rim(SKRect.Create(x + 20, 56, 230, size.Height), 30, Color.Hex("#8f86d0").WithAlpha(.28f), 5);
        canvas.DrawRect(0, 0, size.Width, 22, Brush.Down(0, 22, Color.Hex("#ffe2a0"), Color.Hex("#b97a3c")));
    });

    static readonly Dictionary<string, (Sprite Counter, Action<SceneObject> Build)> all = new()
    {
        ["dark lane"] = (stones, static room => Outdoors(room, Town.DarkLane)),
        ["lane"] = (stones, static room => Outdoors(room, Town.Lane)),
        ["chandler"] = (Rooms.Counter, static room => Indoors(room, "#2a2140", "#5f4a3e", Town.Outside, "lantern", "oil", "stub")),
        [Default] = (Rooms.Counter, static room => AddCandles(Indoors(room, "#2c1738", "#6a3a3c", Town.OutsideTheLagoon))),
        ["bakery"] = (Rooms.Counter, static room => Indoors(room, "#4a2436", "#a2593a", Town.OutsideTheLagoon, "loaf", "bun", "pretzel", "loaf")),
        ["bindery"] = (Rooms.Counter, static room => Indoors(room, "#16303a", "#4f5a3c", Town.OutsideTheLagoon, "books", "last pages", "scroll", "books")),
        ["observatory"] = (brass, static room => Outdoors(room, Town.UnderTheDome)),
    };

    public static bool Exists(string name) => all.ContainsKey(name);

    /// <summary>Adds the component that shows a place.</summary>
    /// <param name="room">The object behind the characters, to which the background is added.</param>
    /// <param name="counter">The object in front of the characters, as large as the window, to which the counter or wall is added.</param>
    public static StoryPlace AddTo(SceneObject room, SceneObject counter)
    {
        var top = counter.Fill("Top").Show(Rooms.Counter).MoveEdges(TallWindow.Foot, 0);
        (top.Transform.AnchorMax, top.Transform.OffsetMax) = (new(1, 0), new(0, Canvas.Size.Y / 2 + Rooms.CounterTop));
        return room.Add<StoryPlace>(p => p._counter = top.Get<Picture>()!);
    }

    /// <summary>Adds the background of a place to a room, and returns the picture of the counter or wall in front of it.</summary>
    internal static Sprite BuildRoom(SceneObject room, string name)
    {
        var (counter, build) = all.GetValueOrDefault(name, all[Default]);
        build(room);
        return counter;
    }

    static void Outdoors(SceneObject room, Sprite view) => room.Fill("View").Show(view).Add<FillsView>();

    /// <summary>
    /// Builds a wall of boards with a round window, and a shelf with up to four wares. Returns the object to which everything on the wall belongs.
    /// </summary>
    static SceneObject Indoors(SceneObject room, string top, string low, Sprite outside, params ReadOnlySpan<string> wares)
    {
        Outdoors(room, Rooms.Wall(Color.Hex(top), Color.Hex(low)));
        var wall = room.Upper("On the wall");
        wall.Box("Outside", 260, 710, 352, 352).Show(outside);
        wall.Box("Window", 260, 710, 396, 396).Show(Rooms.Porthole);
        wall.Box("Shelf", -310, ShelfTop - 13, 480, 26).Show(Rooms.Board);
        for (var i = 0; i < wares.Length; i++) wall.Box("Ware", -478 + i * 116, ShelfTop + 92, 200, 200).Show(Wares.Find(wares[i]));
        return wall;
    }

    static void AddCandles(SceneObject wall)
    {
        foreach (var (x, width, height, isLit, wax) in new[] { (-480f, 44f, 90f, true, "#ffffff"), (-412, 36, 60, false, "#e6a8d0"), (-350, 50, 118, false, "#b4e6e0"), (-120, 38, 74, true, "#ffe2a0") })
            wall.Candle(x, ShelfTop, width, height, isLit).Get<Picture>()!.Tint = Color.Hex(wax);
        wall.Box("Flask", -272, 672, 84, 84).Show(StoryArt.Flask);
        wall.Box("Book", -194, 670, 84, 84).Show(StoryArt.Book);
    }
}

/// <summary>Shows the place of the current story. It builds only one place at a time, because the pictures are large.</summary>
sealed class StoryPlace : Component
{
    internal Picture _counter = null!;

    string? shown;

    public void Show(string name)
    {
        if (shown == name) return;
        shown = name;
        for (var i = Transform.ChildCount - 1; i >= 0; i--) Transform.Child(i).Object.Destroy();
        _counter.Sprite = StoryPlaces.BuildRoom(Object, name);
    }
}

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
    public const string Usual = "witch";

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

    /// <summary>Builds all places, and returns what shows one of them.</summary>
    /// <param name="room">What lies behind the people.</param>
    /// <param name="counter">What they stand behind.</param>
    public static StateSwitch Build(SceneObject room, SceneObject counter)
    {
        var (wood, wall, desk) = (Standing(counter, "Wood", Rooms.Counter), Standing(counter, "Stones", stones), Standing(counter, "Brass", brass));
        return room.Add<StateSwitch>(s => s._states =
        [
            new("dark lane", Outdoors(room, "Dark lane", Town.DarkLane), wall),
            new("lane", Outdoors(room, "Lane", Town.Lane), wall),
            new("chandler", Indoors(room, "Chandler’s", "#2a2140", "#5f4a3e", Town.Outside, "lantern", "oil", "stub"), wood),
            new(Usual, Candles(Indoors(room, "Witch’s", "#2c1738", "#6a3a3c", Town.OutsideTheLagoon)), wood),
            new("bakery", Indoors(room, "Bakery", "#4a2436", "#a2593a", Town.OutsideTheLagoon, "loaf", "bun", "pretzel", "loaf"), wood),
            new("bindery", Indoors(room, "Bindery", "#16303a", "#4f5a3c", Town.OutsideTheLagoon, "books", "last pages", "scroll", "books"), wood),
            new("observatory", Outdoors(room, "Observatory", Town.UnderTheDome), desk),
        ]);
    }

    static SceneObject Standing(SceneObject counter, string name, Sprite face)
    {
        var top = counter.Fill(name).Show(face).MoveEdges(TallWindow.Foot, 0);
        (top.Transform.AnchorMax, top.Transform.OffsetMax) = (new(1, 0), new(0, Canvas.Size.Y / 2 + Rooms.CounterTop));
        return top;
    }

    static SceneObject Outdoors(SceneObject room, string name, Sprite view)
    {
        var place = room.Fill(name);
        place.Fill("View").Show(view).Add<FillsView>();
        return place;
    }

    /// <summary>A wall of boards with a round window, and a shelf with up to four things.</summary>
    static SceneObject Indoors(SceneObject room, string name, string top, string low, Sprite outside, params ReadOnlySpan<string> wares)
    {
        var place = Outdoors(room, name, Rooms.Wall(Color.Hex(top), Color.Hex(low)));
        var wall = place.Upper("On the wall");
        wall.Box("Outside", 260, 710, 352, 352).Show(outside);
        wall.Box("Window", 260, 710, 396, 396).Show(Rooms.Porthole);
        wall.Box("Shelf", -310, ShelfTop - 13, 480, 26).Show(Rooms.Board);
        for (var i = 0; i < wares.Length; i++) wall.Box("Ware", -478 + i * 116, ShelfTop + 92, 200, 200).Show(Wares.Find(wares[i]));
        return place;
    }

    static SceneObject Candles(SceneObject place)
    {
        var wall = place.Find("On the wall")!;
        foreach (var (x, width, height, isLit, wax) in new[] { (-480f, 44f, 90f, true, "#ffffff"), (-412, 36, 60, false, "#e6a8d0"), (-350, 50, 118, false, "#b4e6e0"), (-120, 38, 74, true, "#ffe2a0") })
            wall.Candle(x, ShelfTop, width, height, isLit).Get<Picture>()!.Tint = Color.Hex(wax);
        wall.Box("Flask", -272, 672, 84, 84).Show(StoryArt.Flask);
        wall.Box("Book", -194, 670, 84, 84).Show(StoryArt.Book);
        return place;
    }
}

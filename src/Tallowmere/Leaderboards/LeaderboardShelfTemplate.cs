/*
 * Builds the scene objects of the leaderboard's shelf and connects them to their controllers.
 * Shelf makes the strip with its plank, its row of players and its error text, and adds the
 * animator that moves it. Cell makes the prefab from which the list controller gets a cell for
 * each player. The names "Show", "ShowError" and "Hide" must match those that
 * LeaderboardShelfController triggers, and "Strip" must match the object that the tracks move.
 */
using SkiaSharp;
using Tallowmere.Progress.Profile;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.Leaderboards;

/// <summary>Builds the shelf of the leaderboard: a board at the lower edge of the screen, with the portraits of the players.</summary>
static class LeaderboardShelfTemplate
{
    const float Width = 206, Height = 306;

    /// <summary>The distance from the shelf's lower edge to its cards.</summary>
    const float Foot = 70;

    /// <summary>
    /// The glow is centred behind the face: the face lies 50 above the middle of a card 306 high,
    /// which is 153 - 50 = 103 from the top.
    /// </summary>
    static readonly Sprite ownPlace = new(200, 306, static (canvas, size) =>
    {
        canvas.Block(SKRect.Create(size), 36, Theme.Candle.WithAlpha(.5f), Theme.Candle.WithAlpha(.1f));
        canvas.DrawCircle(100, 103, 77, Brush.Blur(Theme.Candle.WithAlpha(.9f), 15));
    });

    /// <summary>
    /// Insetting 146 by 4.5 on each side leaves 137, and the radius of 68.5 is half of that, so the
    /// frame is a circle.
    /// </summary>
    static readonly Sprite ownFrame = new(146, 146, static (canvas, size) =>
        canvas.Rim(SKRect.Inflate(SKRect.Create(size), -4.5f, -4.5f), 68.5f, Theme.GoldLow, 10));

    static readonly Sprite rank = Marks.BadgeOf(Color.Hex("#a98be8"), Color.Hex("#6544b3"));
    static readonly Sprite ownRank = Marks.BadgeOf(Theme.GoldTop, Theme.GoldLow);

    /// <summary>The animation that moves the shelf up from below the screen when there is something to show, and back again.</summary>
    static readonly AnimationLayer movement = new(
        new AnimationState("Hidden") { Tracks = [new(Animated.Y, new(new CurveKey(0, -Height - 160)), "Strip")] },
        new AnimationState("Shown") { Blend = Theme.Slow, Tracks = [new(Animated.Y, new(new CurveKey(0, 0)), "Strip")] })
    {
        // Both "Show" and "ShowError" lead to the same state, because the error text lies on the
        // strip as well.
        FromAnywhere = [new("Shown", "Show"), new("Shown", "ShowError"), new("Hidden", "Hide")],
    };

    public static LeaderboardShelfController Shelf(SceneObject screen)
    {
        var shelf = screen.Fill("Leaderboard");
        // The strip's centre lies 306 / 2 + 70 = 223 above the screen's lower edge, so its top is
        // at 376. The hidden state lowers it by 466, which puts the top 90 below the edge.
        var strip = shelf.Box("Strip", 0, Height / 2 + Foot, 1080, Height).At(.5f, 0);
        strip.Box("Plank", 0, -Height / 2 - 18, 1080, 40).Show(Rooms.Board);
        var window = strip.Fill("Players");
        var view = window.Shelf(spacing: 0, margin: 15);
        view.Content!.Object.Get<HorizontalLayout>()!.LeastSize = new(1080, 0);   // centres a short list
        var cell = Cell();
        var list = window.Add<PrefabListController>(l => (l._prefab, l._container) = (cell, view.Content));
        var trouble = strip.Box("Trouble", 0, 0, 900, 110).ShowText("", Theme.Label, Theme.FaintCream, weight: 700);
        // Stays hidden until ShowError activates it; ShowShelf hides it again.
        trouble.Object.SetActive(false);

        var controller = shelf.Add<LeaderboardShelfController>(s =>
            (s._listController, s._scrollRect, s._errorText, s._shelfAnimator) = (list, view, trouble, shelf.Add<Animator>(static a => a.Layers = [movement])));
        // A drag stops the automatic scroll, which would otherwise pull the row against the
        // player's finger.
        window.Add<DragHandler>().OnDragEvent.Bind(controller, nameof(controller.KillTween));
        return controller;
    }

    static SceneObject Cell()
    {
        var cell = new SceneObject("Player");
        cell.Transform.Size = new(Width, Height);
        // Visible only for the local player, since the cell's controller tints it white for them
        // and clear for others.
        var place = cell.Box("Place", 0, 0, 200, Height).Show(ownPlace);
        var face = cell.Box("Face", 0, 50, 146, 146).Show(Sprite.Missing);
        cell.Box("Rank", -56, 106, 54, 54).Show(rank);
        // Holds what only the local player's cell shows, so that one switch controls it. Its badge
        // has the same place as the plain one and is made after it, to cover it; the number is
        // made later still, to stay on top of both.
        var light = cell.Fill("Light");
        light.Box("Frame", 0, 50, 146, 146).Show(ownFrame);
        light.Box("Rank", -56, 106, 54, 54).Show(ownRank);
        var name = cell.Box("Name", 0, -62, 200, 72).ShowText("", 34, Theme.FaintCream);
        (name.ReadsTags, name.LineSpacing) = (false, .85f);   // other players choose their names
        var number = cell.Box("Number", -56, 106, 44, 42).ShowText("", 32, Color.White);
        (number.Wraps, number.SmallestSize) = (false, 12);   // low ranks have many digits
        return cell.Add<LeaderboardShelfCellController>(c =>
        {
            (c._nameText, c._scoreText) = (name, cell.Box("Score", 0, -116, 190, 60).ShowText("", 48, Theme.Cream, Theme.Serif));
            (c._rankText, c._backgroundImage, c._yourLight) = (number, place.Get<Picture>()!, light);
            c._profileIcon = face.Add<ProfileIconController>(i => (i._icon, i._placeholder) = (face.Get<Picture>(), Townsfolk.Stranger));
            (c._yourColor, c._theirColor) = (Color.White, Color.Clear);
        }).Object;
    }
}

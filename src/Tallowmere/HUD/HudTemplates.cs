using SkiaSharp;
using Tallowmere.Progress.Profile;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Builds the head-up display with its groups at the window's edges, and the templates of its counters.</summary>
static class HudTemplates
{
    /// <summary>The distance by which a group slides out, until no part of it is visible in a window of any shape.</summary>
    const float SlideDistance = 300;

    /// <summary>The delay before a group slides in, in seconds. Between two levels no screen is open for a frame or two, which must not show the display.</summary>
    const float ShowDelay = .1f;

    /// <summary>How far the dark background extends above the window. The upper group overshoots when it slides in, and must not show the background's edge.</summary>
    const float Above = 40;

    static readonly Sprite dusk = new(1080, 230 + Above, static (canvas, size) =>
        canvas.Wash(SKRect.Create(size), (Above / size.Height, Theme.Ink.WithAlpha(.85f)), (1, Theme.Ink.WithAlpha(0))));

    static readonly Sprite ringGroove = Ring(Color.Hex("#4b3668")), ring = Ring(Theme.Gold);

    static readonly AnimationLayer[] layers =
    [
        Slide("Top", Animated.Y, SlideDistance), Slide("Left", Animated.X, -SlideDistance), Slide("Right", Animated.X, SlideDistance), Slide("Bottom", Animated.Y, -SlideDistance),
    ];

    /// <summary>Creates the head-up display without its elements.</summary>
    public static Hud Make(SceneObject parent)
    {
        var whole = parent.Fill("HUD");
        whole.Add<FillsView>();
        whole.Add<CanvasGroup>();
        SceneObject top = whole.Fill("Top"), left = whole.Fill("Left"), right = whole.Fill("Right"), bottom = whole.Fill("Bottom");
        var sky = top.Box("Dusk", 0, (Above - 230) / 2, 0, 230 + Above).Show(dusk);
        (sky.Transform.AnchorMin, sky.Transform.AnchorMax) = (new(0, 1), new(1, 1));
        return whole.Add<Hud>(hud =>
        {
            (hud._topLeftAnchor, hud._topRightAnchor) = (Anchor(top, "TopLeft", 0, 1).KeepClear().Transform, Anchor(top, "TopRight", 1, 1).KeepClear().Transform);
            (hud._leftMiddleAnchor, hud._rightMiddleAnchor) = (Side(left, "LeftMiddle", 0), Side(right, "RightMiddle", 1));
            hud._bottomMiddleAnchor = Anchor(bottom, "BottomMiddle", .5f, 0).KeepClear(ofFoot: true).Transform;
            hud._animator = whole.Add<Animator>(static a => a.Layers = layers);
            hud._hudCounters = whole.Add<HudCounters>();
        });

        static SceneObject Anchor(SceneObject group, string name, float x, float y) => group.Box(name, 0, 0, 0, 0).At(x, y);

        // The middle of a side in a window of 9:16. In a taller window the distance from the lower edge is the same, so that the buttons stay within the thumb's reach.
        static Transform Side(SceneObject group, string name, float x) => group.Box(name, 0, Canvas.Size.Y / 2, 0, 0).At(x, 0).KeepClear(ofFoot: true).Transform;
    }

    static AnimationLayer Slide(string group, Animated way, float away)
    {
        var wanted = $"HUD{group}Visible";
        return new(
            new("Hidden") { Blend = 0, Tracks = [Move((0, away, Ease.Linear))], Exits = [new("Show", wanted)] },
            new("Show") { Tracks = [Move((0, away, Ease.Linear), (ShowDelay, away, Ease.Linear), (ShowDelay + .35f, 0, Ease.OutBack))], Exits = [new("Hide", "!" + wanted), new("Showing")] },
            new("Showing") { Blend = 0, Exits = [new("Hide", "!" + wanted)] },
            new("Hide") { Tracks = [Move((0, 0, Ease.Linear), (.22f, away, Ease.InQuad))], Exits = [new("Show", wanted), new("Hidden")] })
        {
            Behaviours = [new HudAnimationController()],
        };

        AnimationTrack Move(params (float Time, float Value, Ease Ease)[] keys) => new(way, new([.. keys.Select(static key => new CurveKey(key.Time, key.Value, key.Ease))]), group);
    }

    // ---- Counters. Positions are relative to the upper left corner of the window. ----

    [Template("Prefabs/HUD/Coins")]
    static SceneObject Coins()
    {
        const float size = 50;
        var purse = Purse("Coins", 343, 262, Things.Coin);
        purse.Get<Picture>()!.CatchesPointer = true;
        purse.Find("Room")!.Transform.OffsetMax = new(-62, 0);
        var plus = purse.Box("Plus", -36, 0, size, size * 1.04f).At(1, .5f).Show(Art.Round(Color.Hex("#8fdcb0"), Theme.SageLow));
        plus.Fill("Sign").Show(Art.Cross).Transform.LocalAngle = 45;
        plus.Add<HiddenByPopups>(w => w._group = plus.Add<CanvasGroup>());
        var counter = purse.Get<HudCounter>()!;
        (counter._dialogPrefab, counter._plus) = (Templates.Find(HudIconTemplates.Shop), plus);
        purse.Press(counter, nameof(counter.OnShopTap));
        return purse;
    }

    [Template("Prefabs/HUD/Gems")]
    static SceneObject Gems() => Purse("Gems", 600, 200, Things.Gem);

    static SceneObject Purse(string name, float x, float width, Sprite thing)
    {
        const float height = 76;
        var purse = new SceneObject(name).Show(Art.Glass(height / 2));
        (purse.Transform.Size, purse.Transform.AnchoredPosition) = (new(width, height), new(x, -104));
        var picture = purse.Box("Thing", height / 2, 0, height * .86f, height * .86f).At(0, .5f).Show(thing);
        var room = purse.Fill("Room");
        (room.Transform.OffsetMin, room.Transform.OffsetMax) = (new(height * .95f, 0), new(-height * .3f, 0));
        purse.Add<HudCounter>(c =>
        {
            (c.TextCount, c._flyTarget) = (room.ShowText("0", 38, Theme.Cream), picture.Transform);
            (c._bounceOnChange, c._bounceTransform, c._bounceStrength) = (true, picture.Transform, .3f);
        });
        return purse;
    }

    /// <summary>The player's portrait, in a ring that shows the progress to the next experience level. A press opens the profile.</summary>
    [Template("Prefabs/HUD/Portrait")]
    static SceneObject Portrait()
    {
        var frame = new SceneObject("Portrait").Show(ringGroove, catches: true);
        frame.Add<CanvasGroup>();
        (frame.Transform.Size, frame.Transform.AnchoredPosition) = (new(132), new(98, -104));
        var light = frame.Fill("Way").Show(ring);
        var face = frame.Box("Face", 0, 0, 102, 102).Show(Townsfolk.Portrait("witch"));
        var level = frame.Chip("Level", "1", 0, -66, 68, face: Marks.ChipOf(Color.Hex("#a98be8"), Color.Hex("#6544b3")), ink: Color.White, height: 44);
        var profile = Templates.Find(HudIconTemplates.Profile);
        frame.Add<ProfileHUDIcon>(i => (i._dialogPrefab, i._profileIcon) = (profile, frame.Add<ProfileIconController>(p => p._icon = face.Get<Picture>())));
        var counter = frame.Add<XpHudCounter>(c =>
        {
            (c._dialogPrefab, c.TextCount, c._flyTarget) = (profile, level, face.Transform);
            c._imageProgress = light.Get<Picture>();
            (c._imageProgress!.FillDirection, c._imageProgress.FillAmount) = (FillDirection.Clockwise, 0);
            (c._bounceOnChange, c._bounceTransform, c._bounceStrength) = (true, face.Transform, .1f);
        });
        frame.Press(counter, nameof(counter.OnTap));
        return frame;
    }

    static Sprite Ring(Color color) => new(132, 132, (canvas, size) =>
    {
        var r = size.Width / 2;
        if (color != Theme.Gold)
        {
            canvas.DrawCircle(r, r, r, Brush.Blur(Theme.Shadow.WithAlpha(.7f), 9));
            canvas.DrawCircle(r, r, r, Brush.Fill(Theme.Night));
        }
        canvas.DrawCircle(r, r, r * 59 / 66, Brush.Line(color, r / 6));
    }, overhang: 30);
}

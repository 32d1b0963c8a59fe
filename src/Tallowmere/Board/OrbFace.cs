using SkiaSharp;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>The orb's face: a candle flame in a glass ball that looks where it goes. An animator moves it about.</summary>
sealed class OrbFace : Visual
{
    static readonly AnimationLayer moves = new(
        new("Idle") { Loops = true, Tracks = [new(Animated.Y, Hop(3, 1.6f))] },
        Step("Left", "MoveLeft", lean: 9),
        Step("Right", "MoveRight", lean: -9),
        new("Fall") { Tracks = [new(Animated.ScaleX, Still(.93f)), new(Animated.ScaleY, Still(1.08f))], Exits = [new("Idle", "!Fall")] },
        new("Won") { Loops = true, Tracks = [new(Animated.Y, Hop(14, .45f))] },
        new("Lost") { Blend = .6f, Tracks = [new(Animated.Y, Still(-5)), new(Animated.ScaleY, Still(.9f))] })
    {
        FromAnywhere =
        [
            new("Won", "GameOverWin"), new("Lost", "GameOverLose"),
            .. new[] { ("Left", "MoveLeft"), ("Right", "MoveRight"), ("Fall", "Fall") }.Select(static way => new AnimationExit(way.Item1, way.Item2, "!GameOverWin", "!GameOverLose")),
        ],
        Behaviours = [new CharacterStateController()],
    };

    Animator? animator;
    float time, lean;

    static AnimationState Step(string name, string parameter, float lean) => new(name)
    {
        Loops = true,
        Tracks = [new(Animated.Y, Hop(8, .25f)), new(Animated.Angle, Still(lean))],
        Events = [new(0, nameof(OrbAnimationEventHandler.SetTrafficLightGreen))],
        Exits = [new("Idle", "!" + parameter)],
    };

    static Curve Hop(float height, float seconds) => new([new(0, 0), new(seconds / 2, height, Ease.OutQuad), new(seconds, 0, Ease.InQuad)]);

    static Curve Still(float value) => new([new(0, value)]);

    [Template("Prefabs/Entities/Orb")]
    static SceneObject Orb()
    {
        var orb = new SceneObject("Orb") { Tag = "GNCOrb" };
        orb.Transform.Size = new(143);
        orb.Add<GNCOrb>();
        orb.Fill("Light", -30).Show(Art.Glow, Theme.Candle.WithAlpha(.55f));
        var face = orb.Fill("Body", 18).Fill("Face");
        face.Add<Animator>(a => a.Layers = [moves]);
        face.Add<OrbAnimationEventHandler>();
        face.Add<OrbFace>(f => f.CatchesPointer = false);
        return orb;
    }

    protected override void OnCreated() => animator = Object.Get<Animator>();

    protected override void OnUpdate()
    {
        time += Scene.Clock.Delta;
        var target = Is("Left") ? -1f : Is("Right") ? 1 : 0;
        lean += (target - lean) * Math.Min(1, Scene.Clock.Delta * 8);
    }

    bool Is(string state) => animator?.StateOf()?.Is(state) == true;

    protected override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        var r = painter.Width / 2;
        canvas.Translate(r + lean * r * .12f, r);
        canvas.DrawCircle(0, 0, r * .94f, painter.Fill(Color.Hex("#fff3cf").WithAlpha(.22f)));
        var flicker = 1 + MathF.Sin(time * 11) * .03f;
        var isSad = Is("Lost");
        Flame(canvas, painter.Fill(Color.Hex(isSad ? "#9db7e8" : "#ff9d3c")), r * .78f * flicker);
        Flame(canvas, painter.Fill(Color.Hex(isSad ? "#dbe7ff" : "#ffd978")), r * .56f * flicker);
        var look = lean * r * .1f;
        var eye = Is("Fall") ? .13f : .09f;
        canvas.DrawCircle(-r * .2f + look, r * .12f, r * eye, painter.Fill(Theme.LitBrown));
        canvas.DrawCircle(r * .2f + look, r * .12f, r * eye, painter.Fill(Theme.LitBrown));
        canvas.DrawCircle(0, 0, r * .92f, painter.Stroke(Color.White.WithAlpha(.55f), r * .05f));
        canvas.DrawCircle(-r * .42f, -r * .48f, r * .12f, painter.Fill(Color.White.WithAlpha(.7f)));
    }

    static void Flame(SKCanvas canvas, SKPaint paint, float r)
    {
        canvas.DrawCircle(0, r * .25f, r * .62f, paint);
        canvas.Save();
        canvas.Translate(0, r * .25f);
        canvas.RotateDegrees(45);
        canvas.DrawRoundRect(-r * .62f, -r * .62f, r * .8f, r * .8f, r * .12f, r * .12f, paint);
        canvas.Restore();
    }
}

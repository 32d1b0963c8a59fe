/*
 * Animates and paints the orb: the animator moves, tilts and stretches the object, while OrbFace
 * paints flame, eyes and glass inside it. Parameters such as "MoveLeft" choose the animator's
 * state; OnUpdate turns that state into a smooth lean, and Draw takes the mood and the eye size
 * from it. The state names in the layer must therefore match those passed to Is. Paint serves both
 * the live face and the icon.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>Draws the orb, a candle flame with a face in a glass ball, which looks in the direction in which it moves.</summary>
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
        // The end of the game takes precedence: the moves and the fall are entered only while both
        // game-over parameters are off, so a direction that is still set can't replace "Won" or
        // "Lost".
        FromAnywhere =
        [
            new("Won", "GameOverWin"), new("Lost", "GameOverLose"),
            .. new[] { ("Left", "MoveLeft"), ("Right", "MoveRight"), ("Fall", "Fall") }.Select(static way => new AnimationExit(way.Item1, way.Item2, "!GameOverWin", "!GameOverLose")),
        ],
        Behaviours = [new CharacterStateController()],
    };

    /// <summary>The icon of the orb, which the level's screen shows beside the depth counter.</summary>
    public static readonly Sprite Portrait = new(100, 100, static (canvas, size) =>
    {
        // Paint expects the origin at the orb's centre, here (50, 50) with a radius of 50.
        canvas.Translate(size.Width / 2, size.Height / 2);
        Paint(canvas, size.Width / 2);
    });

    Animator? animator;
    float time, lean;

    /// <summary>
    /// A sideways state hops and tilts until its parameter is switched off. Its event at time 0
    /// names a method of the handler that Orb() puts beside the animator.
    /// </summary>
    static AnimationState Step(string name, string parameter, float lean) => new(name)
    {
        Loops = true,
        Tracks = [new(Animated.Y, Hop(8, .25f)), new(Animated.Angle, Still(lean))],
        Events = [new(0, nameof(OrbAnimationEventHandler.SetTrafficLightGreen))],
        Exits = [new("Idle", "!" + parameter)],
    };

    /// <summary>
    /// Starts and ends at 0, so a loop has no jump: Hop(8, .25f) reaches 8 after .125 s and is back
    /// at 0 after .25 s.
    /// </summary>
    static Curve Hop(float height, float seconds) => new([new(0, 0), new(seconds / 2, height, Ease.OutQuad), new(seconds, 0, Ease.InQuad)]);

    static Curve Still(float value) => new([new(0, value)]);

    [Template("Prefabs/Entities/Orb")]
    static SceneObject Orb()
    {
        var orb = new SceneObject("Orb") { Tag = "GNCOrb" };
        orb.Transform.Size = new(143);
        orb.Add<GNCOrb>();
        orb.Fill("Light", -30).Show(Art.Glow, Theme.Candle.WithAlpha(.55f));
        // Two levels are needed, because the event handler looks for the GNCOrb in the parent of
        // its parent.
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
        // Covers a share of the remaining way: at 60 frames a second about 13%, so 0, -.13, -.25
        // towards -1. The cap of 1 keeps a frame longer than 1/8 s from overshooting.
        lean += (target - lean) * Math.Min(1, Scene.Clock.Delta * 8);
    }

    /// <summary>
    /// False as long as there is no animator or no current state, which leaves the face calm and
    /// upright.
    /// </summary>
    bool Is(string state) => animator?.StateOf()?.Is(state) == true;

    protected override void Draw(Painter painter)
    {
        painter.Canvas.Translate(painter.Width / 2, painter.Width / 2);
        Paint(painter.Canvas, painter.Width / 2, painter, lean, 1 + MathF.Sin(time * 11) * .03f, isSad: Is("Lost"), isFalling: Is("Fall"));
    }

    /// <param name="canvas">The canvas, whose origin is the centre of the orb.</param>
    /// <param name="r">The orb's radius.</param>
    /// <param name="painter">Provides the paints in every frame; null for a picture that is painted once.</param>
    static void Paint(SKCanvas canvas, float r, Painter? painter = null, float lean = 0, float flicker = 1, bool isSad = false, bool isFalling = false)
    {
        canvas.Translate(lean * r * .12f, 0);
        canvas.DrawCircle(0, 0, r * .94f, Fill(Color.Hex("#fff3cf").WithAlpha(.22f)));
        Flame(canvas, Fill(Color.Hex(isSad ? "#9db7e8" : "#ff9d3c")), r * .78f * flicker);
        Flame(canvas, Fill(Color.Hex(isSad ? "#dbe7ff" : "#ffd978")), r * .56f * flicker);
        // The eyes shift by .1 r on top of the ball's own .12 r, so the face seems to turn ahead
        // of the movement.
        var (look, eye) = (lean * r * .1f, isFalling ? .13f : .09f);
        canvas.DrawCircle(-r * .2f + look, r * .12f, r * eye, Fill(Theme.LitBrown));
        canvas.DrawCircle(r * .2f + look, r * .12f, r * eye, Fill(Theme.LitBrown));
        var glass = Color.White.WithAlpha(.55f);
        canvas.DrawCircle(0, 0, r * .92f, painter?.Stroke(glass, r * .05f) ?? Brush.Line(glass, r * .05f));
        canvas.DrawCircle(-r * .42f, -r * .48f, r * .12f, Fill(Color.White.WithAlpha(.7f)));

        SKPaint Fill(Color color) => painter?.Fill(color) ?? Brush.Fill(color);
    }

    static void Flame(SKCanvas canvas, SKPaint paint, float r)
    {
        canvas.DrawCircle(0, r * .25f, r * .62f, paint);
        canvas.Save();
        canvas.Translate(0, r * .25f);
        canvas.RotateDegrees(45);
        // The square's outer edges lie .62 r from the circle's centre, as far as its radius, so
        // they join the circle as tangents. Change both numbers together.
        canvas.DrawRoundRect(-r * .62f, -r * .62f, r * .8f, r * .8f, r * .12f, r * .12f, paint);
        canvas.Restore();
    }
}

/*
 * Paints the orb from a set of switched-on parameters, without an animator. SetBool fills the set,
 * OnUpdate advances the clock and eases the lean towards the direction in the set, and Draw
 * derives hop, colours and eye size from all three. Parameters are independent, so a falling orb
 * can also be sad.
 */
using SkiaSharp;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>The orb itself: a candle flame in a glass ball that looks where it goes.</summary>
sealed class OrbBody : Visual, IOrbBody
{
    /// <summary>
    /// Holds just the parameters that are on; one that was never set counts as off.
    /// </summary>
    readonly HashSet<string> states = [];
    float time, lean;

    public void SetBool(string parameter, bool value)
    {
        if (value) states.Add(parameter);
        else states.Remove(parameter);
    }

    [Template("Prefabs/Entities/Orb")]
    static SceneObject Orb()
    {
        var orb = new SceneObject("Orb") { Tag = "GNCOrb" };
        orb.Transform.Size = new(143);
        orb.Add<GNCOrb>();
        orb.Fill("Light", -30).Show(Art.Glow, Theme.Candle.WithAlpha(.55f));
        orb.Fill("Body", 18).Add<OrbBody>(body => body.CatchesPointer = false);
        return orb;
    }

    protected override void OnUpdate()
    {
        time += Scene.Clock.Delta;
        // Left wins if both directions are on; with neither, the orb straightens up.
        var target = states.Contains("MoveLeft") ? -1f : states.Contains("MoveRight") ? 1 : 0;
        lean += (target - lean) * Math.Min(1, Scene.Clock.Delta * 8);
    }

    protected override void Draw(Painter painter)
    {
        var canvas = painter.Canvas;
        float r = painter.Width / 2, happy = states.Contains("GameOverWin") ? 1 : 0, sad = states.Contains("GameOverLose") ? 1 : 0;
        // The absolute sine makes each half wave a hop: every .45 s and .2 r high after a win,
        // otherwise about every 1.6 s and .04 r high.
        var hop = MathF.Abs(MathF.Sin(time * (happy > 0 ? 7 : 2))) * (happy > 0 ? .2f : .04f) * r;
        // The hop is subtracted because y grows downwards on the canvas.
        canvas.Translate(r + lean * r * .12f, r - hop);
        canvas.DrawCircle(0, 0, r * .94f, painter.Fill(Color.Hex("#fff3cf").WithAlpha(.22f)));
        var flicker = 1 + MathF.Sin(time * 11) * .03f;
        Flame(canvas, painter.Fill(Color.Hex(sad > 0 ? "#9db7e8" : "#ff9d3c")), r * .78f * flicker);
        Flame(canvas, painter.Fill(Color.Hex(sad > 0 ? "#dbe7ff" : "#ffd978")), r * .56f * flicker);
        var look = lean * r * .1f;
        var eye = states.Contains("Fall") ? .13f : .09f;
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
        // Turned by 45 degrees, the square's top left corner becomes the flame's tip, about .63 r
        // above the origin before rounding (.62 r * 1.41 - .25 r).
        canvas.DrawRoundRect(-r * .62f, -r * .62f, r * .8f, r * .8f, r * .12f, r * .12f, paint);
        canvas.Restore();
    }
}

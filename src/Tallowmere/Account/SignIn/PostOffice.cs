using System.Numerics;
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Account.SignIn;

/// <summary>
/// The background of the account dialog: a post office with an owl behind its counter. The pages lie on the counter, which is as high as the
/// current page, and the owl is scaled to the space above it.
/// </summary>
public sealed class PostOffice : Component
{
    const float Width = 1080, Height = 1920;
    const float Corner = 64;   // the radius of the counter's corners

    /// <summary>The space above the counter at which the owl has its full size.</summary>
    const float WholeOwl = 520;

    /// <summary>The height of the counter at which the town is at its normal position.</summary>
    const float UsualCounter = 1120;

    static readonly Sprite counter = new(Width, Height, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 10, size.Width, size.Height), Corner, Theme.Shadow.WithAlpha(.7f), 26);
        canvas.Block(all, Corner, Color.Hex("#fff8e6"), Color.Hex("#eed9ac"));
        canvas.Rim(SKRect.Inflate(all, -4, -4), Corner - 4, Color.White.WithAlpha(.7f), 5);
    }, overhang: 80);

    static readonly Sprite letter = new(224, 140, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 6, size.Width, size.Height), 16, Theme.Shadow.WithAlpha(.5f), 10);
        canvas.Block(all, 16, Color.Hex("#fffaea"), Color.Hex("#ecd6a6"));
        canvas.Translate(112, 72);
        canvas.Draw("M-106 -62 L0 18 L106 -62", Brush.Line(Color.Hex("#b98742"), 6));
        canvas.DrawCircle(0, 18, 26, Brush.Down(-8, 44, Theme.EmberTop, Theme.EmberDeep));
    }, overhang: 30);

    /// <summary>A postmark for empty areas of a page.</summary>
    public static readonly Sprite Postmark = new(420, 300, static (canvas, size) =>
    {
        var ink = Theme.FaintBrown.WithAlpha(.2f);
        canvas.DrawCircle(150, 150, 130, Brush.Line(ink, 6));
        canvas.DrawCircle(150, 150, 92, Brush.Line(ink, 4));
        for (var y = 84; y <= 216; y += 33) canvas.Draw(FormattableString.Invariant($"M284 {y} q17 -18 34 0 t34 0 t34 0 t34 0"), Brush.Line(ink, 6));
    });

    [Cloned] internal BasePagedUIController _dialog = null!;
    [Cloned] internal Transform _counter = null!, _owl = null!, _town = null!;

    float height = float.NaN;   // the height of the counter
    float goal = float.NaN;     // the height of the current page, to which the counter moves

    /// <summary>Builds the post office on a screen, and returns the part of the counter on which pages lie.</summary>
    public static SceneObject Build(SceneObject screen, BasePagedUIController dialog)
    {
        var town = screen.Box("Town", 0, 0, Width, Height).Show(Town.Near, catches: true);

        var owl = screen.Box("Owl", 0, 0, 0, 0);
        owl.Box("Light", 0, 240, 1400, 1400).Show(Art.Glow, Theme.Candle.WithAlpha(.35f));
        foreach (var (x, width, size) in new[] { (-410, 84, 190), (-316, 58, 110), (316, 58, 130), (410, 84, 220) }) owl.Candle(x, -4, width, size, isLit: true);
        const float scale = 1.75f;
        owl.Box("Postman", 0, 210 + (Townsfolk.FaceY - Townsfolk.Height / 2) * scale, Townsfolk.Width * scale, Townsfolk.Height * scale).Show(Townsfolk.Find("owl", talks: false));
        var mail = owl.Box("Letter", 0, 58, 224, 140).Show(letter);
        mail.Icon("flame", 0, -16, 34, Color.Hex("#ffe9c8"));
        mail.Transform.LocalAngle = 4;

        var paper = screen.Box("Counter", 0, 0, Width, Height + 200).At(.5f, 0).Show(counter, catches: true);
        paper.Transform.Pivot = new(.5f, 1);
        var pages = paper.Fill("Pages");
        pages.Transform.Pivot = new(.5f, 1);
        pages.Add<Mask>(static m => m.Radius = Corner);
        screen.Add<PostOffice>(p => (p._dialog, p._counter, p._owl, p._town) = (dialog, paper.Transform, owl.Transform, town.Transform));
        return pages;
    }

    protected override void OnUpdate()
    {
        // Larger than the view, because the town moves up and down with the counter.
        if (Camera.Showing(Object) is { } camera) _town.Size = camera.ViewSize * Camera.CanvasUnits + new Vector2(0, Height / 2);
        if (_dialog.CurrentPage is not { } page || page.Transform.Size.Y == goal) return;
        goal = page.Transform.Size.Y;
        if (float.IsNaN(height)) Raise(goal);
        else Tweens.Number(this, height, goal, Theme.Slow, Raise).InRealTime();
    }

    void Raise(float to)
    {
        height = to;
        _counter.AnchoredPosition = new(0, to);
        _owl.AnchoredPosition = new(0, to - Height / 2);
        _owl.LocalScale = new(Math.Min(1, (Height - to) / WholeOwl));
        _town.AnchoredPosition = new(0, to - UsualCounter);
    }
}

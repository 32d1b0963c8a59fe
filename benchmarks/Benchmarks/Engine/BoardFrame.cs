/*
 * Builds the same board twice and times one frame of each version. SetUp fills a scene with
 * sprites, texts and orbiting badges, then renders the sprites into images and records where they
 * and the letters belong, so that ByHand only has to draw what is prepared. ByScene steps and
 * draws the scene on the same surface. Both versions take the badges' paths from Orbit.At, but
 * sizes, positions and font settings appear in both halves of SetUp and must be changed together.
 * KitFrame calls SetUp and ByScene directly.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Benchmarks.Engine;

/// <summary>
/// One frame of a busy level, which the engine updates and draws in memory. The baseline draws the same picture directly with Skia, from the same images
/// and at whole pixels, too. The engine may take at most 1.25 times as long, and may not allocate.
/// </summary>
[MemoryDiagnoser]
public class BoardFrame
{
    const int Columns = 7, Rows = 9;
    const int Flying = 200;   // the number of flying objects
    const int Width = 1080, Height = 1920;

    readonly SKSurface surface = SKSurface.Create(new SKImageInfo(Width, Height));
    Scene scene = null!;

    readonly List<(SKImage Image, float X, float Y)> tiles = [];
    readonly List<(SKTextBlob Text, float X, float Y)> letters = [];
    readonly SKPaint plain = new() { IsAntialias = false };
    readonly SKPaint ink = new() { IsAntialias = true, Color = Theme.InkBrown };
    /// <summary>
    /// Images are drawn unscaled at whole pixels, so nearest sampling needs no blending between
    /// neighbouring pixels.
    /// </summary>
    readonly SKSamplingOptions exact = new(SKFilterMode.Nearest);
    SKImage town = null!, coin = null!;
    int frame;

    [GlobalSetup]
    public void SetUp()
    {
        scene = new();
        scene.Create("Camera").Add<Camera>();
        var canvas = Canvas.Make("Canvas").Object;
        Show(Town.High, 0, 0, Width, Height, canvas);
        Show(Art.Plaque, 0, 864, 590, 88, canvas);
        Show(Art.GoldButton, 314, -846, 372, 146, canvas);
        for (var i = 0; i < Columns * Rows; i++)
        {
            // Positions count from the middle of the screen, with y upwards. Tile 8 is in column 1
            // of row 1: x = (1 - 3) * 139 = -278, y = 600 - 139 = 461.
            var tile = Show(Art.Tile, (i % Columns - 3) * 139, 600 - i / Columns * 139, 129, 137, canvas);
            Write(((char)('A' + i % 26)).ToString(), 86, -4, 6, tile);
            Write("3", 27, 42, -40, tile);
        }
        for (var i = 0; i < Flying; i++) Show(Art.Badge, 0, 0, 54, 54, canvas).Add<Orbit>(o => o.Number = i);
        scene.Add(canvas);

        town = Paint(Town.High, Width, Height);
        coin = Paint(Art.Badge, 54, 54);
        SKImage tileImage = Paint(Art.Tile, 129, 137), plaque = Paint(Art.Plaque, 590, 88), button = Paint(Art.GoldButton, 372, 146);
        tiles.Add((plaque, Left(0, 590, Art.Plaque), Top(864, 88, Art.Plaque)));
        tiles.Add((button, Left(314, 372, Art.GoldButton), Top(-846, 146, Art.GoldButton)));
        using var large = new SKFont(SKTypeface.FromFile(Path.Combine(Content.Folder, "Fonts/Fraunces/800.ttf")), 86) { Subpixel = true, Hinting = SKFontHinting.None };
        using var small = new SKFont(large.Typeface, 27) { Subpixel = true, Hinting = SKFontHinting.None };
        for (var i = 0; i < Columns * Rows; i++)
        {
            float x = (i % Columns - 3) * 139, y = 600 - i / Columns * 139;
            tiles.Add((tileImage, Left(x, 129, Art.Tile), Top(y, 137, Art.Tile)));
            // Skia places text by the left end of its baseline. These offsets include the middle
            // of the screen (540, 960) and stand for the text boxes that Write creates above: the
            // first letter, at x = -417 and y = 600, starts at (88, 385).
            letters.Add((SKTextBlob.Create(((char)('A' + i % 26)).ToString(), large)!, x + 505, 985 - y));
            letters.Add((SKTextBlob.Create("3", small)!, x + 574, 1009 - y));
        }

        // An image from Paint includes the sprite's overhang, so its corner lies that much further
        // out. The plaque starts at 540 + 0 - 295 = 245, less the overhang.
        static float Left(float x, float width, Sprite sprite) => MathF.Round(Width / 2 + x - width / 2 - sprite.Overhang);
        // Skia's y grows downwards, so y is subtracted: the plaque's top is 960 - 864 - 44 = 52,
        // less the overhang.
        static float Top(float y, float height, Sprite sprite) => MathF.Round(Height / 2 - y - height / 2 - sprite.Overhang);
    }

    [Benchmark(Baseline = true)]
    public void ByHand()
    {
        // Counts on across calls, so the badges keep moving by a sixtieth of a second per frame,
        // as in ByScene.
        frame++;
        var canvas = surface.Canvas;
        canvas.Clear(SKColors.Black);
        canvas.DrawImage(town, 0, 0, exact, plain);
        foreach (var (image, x, y) in tiles) canvas.DrawImage(image, x, y, exact, plain);
        foreach (var (text, x, y) in letters) canvas.DrawText(text, x, y, ink);
        for (var i = 0; i < Flying; i++)
        {
            var at = Orbit.At(i, frame / 60f);
            canvas.DrawImage(coin, MathF.Round(Width / 2 + at.X - 27), MathF.Round(Height / 2 - at.Y - 27), exact, plain);
        }
    }

    [Benchmark]
    public void ByScene()
    {
        scene.Step(TimeSpan.FromSeconds(1 / 60d));
        scene.Draw(surface.Canvas, Width, Height);
    }

    static SceneObject Show(Sprite sprite, float x, float y, float width, float height, SceneObject parent)
    {
        var item = new SceneObject("item", parent);
        (item.Transform.Size, item.Transform.AnchoredPosition) = (new(width, height), new(x, y));
        item.Add<Picture>(p => p.Sprite = sprite);
        return item;
    }

    static void Write(string text, float size, float x, float y, SceneObject parent)
    {
        var item = new SceneObject("text", parent);
        (item.Transform.Size, item.Transform.AnchoredPosition) = (new(129, 129), new(x, y));
        item.Add<Text>(t =>
        {
            t.Content = text;
            t.Size = size;
            t.Font = Theme.Serif;
            t.Weight = 800;
            t.Tint = Theme.InkBrown;
        });
    }

    /// <summary>Returns an image of a sprite, drawn by a scene that contains nothing else.</summary>
    static SKImage Paint(Sprite sprite, float width, float height)
    {
        using var stage = new Scene();
        // A transparent background keeps the area around the sprite see-through when its image is
        // drawn over others.
        stage.Create("Camera").Add<Camera>(c => c.Background = Color.Clear);
        var canvas = Canvas.Make("Canvas").Object;
        Show(sprite, 0, 0, width, height, canvas);
        stage.Add(canvas);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        stage.Draw(surface.Canvas, Width, Height);
        // The sprite is in the middle of the stage, so the cut is centred, too. The limits matter
        // for the town, which fills the stage: its cut starts at 0 and is no larger than the
        // surface.
        var (w, h) = ((int)MathF.Ceiling(width + 2 * sprite.Overhang), (int)MathF.Ceiling(height + 2 * sprite.Overhang));
        var area = SKRectI.Create(Math.Max(0, (Width - w) / 2), Math.Max(0, (Height - h) / 2), Math.Min(w, Width), Math.Min(h, Height));
        using var all = surface.Snapshot();
        using var pixels = SKBitmap.FromImage(all);
        using var part = new SKBitmap();
        // The subset shares the memory of the full bitmap, so the image has to be made before that
        // is disposed.
        pixels.ExtractSubset(part, area);
        return SKImage.FromBitmap(part);
    }

    /// <summary>Moves an object in a circle around the middle of the screen.</summary>
    sealed class Orbit : Component
    {
        public int Number;

        /// <summary>The position at a time in seconds.</summary>
        public static Vector2 At(int number, float time)
        {
            // Neighbours start 0.7 radians apart and turn at one of five speeds, from 1 to 1.8
            // radians per second.
            var angle = number * .7f + time * (1 + number % 5 * .2f);
            // The radius grows from 120 to 518, so the outermost badges, 27 pixels to each side,
            // reach slightly past the screen's edge at 540.
            return new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * (120 + number * 2);
        }

        protected override void OnUpdate() => Transform.AnchoredPosition = At(Number, (float)Scene.Clock.Time);
    }
}

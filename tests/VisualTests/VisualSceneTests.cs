using System.Numerics;
using System.Text;
using Quarro.Core.QLogger;
using SkiaSharp;
using Vessel;

namespace VisualTests;

/// <summary>Drives every visual scene without a window and saves a picture of each step below artifacts/visual.</summary>
[CollectionDefinition(nameof(VisualSceneTests), DisableParallelization = true)]
[Collection(nameof(VisualSceneTests))]
public class VisualSceneTests
{
    const double Frame = 1 / 60d;

    static readonly Config usualLog = Config.Current;

    /// <summary>Each can be run by itself: <c>--filter-trait Scene=Popups</c>.</summary>
    public static IEnumerable<TheoryDataRow<string>> Scenes => VisualScenes.All.Select(static t => new TheoryDataRow<string>(t.Name).WithTrait("Scene", t.Name));

    [Theory]
    [MemberData(nameof(Scenes))]
    public void Every_step_runs_and_can_be_seen(string name)
    {
        Config.Current = usualLog;   // a scene with services leaves the kit's own in place for all that follow
        using var log = new CapturedEngineLog();
        using (var scene = new Scene())
        {
            var visual = VisualScenes.Make(name);
            visual.Open(scene);
            Let(scene, 2 * Frame);
            var number = 0;
            Save(scene, name, number, "start").Dispose();
            foreach (var step in visual.Steps)
            {
                using var kept = new KeptPicture(scene);
                step.Action();
                Let(scene, step.Seconds + 2 * Frame);
                kept.Redraw();
                using var picture = Save(scene, name, ++number, step.Name);
                kept.AssertShows(picture, step.Name);
            }
        }
        Assert.Empty(log.Errors);
    }

    [Theory]
    [InlineData(nameof(Engine.Buttons))]
    [InlineData(nameof(Engine.Layouts))]
    [InlineData(nameof(Engine.Scrolling))]
    [InlineData(nameof(Engine.Writing))]
    [InlineData(nameof(Levels.MapOfTallowmere))]
    [InlineData(nameof(Shell.HeadUpDisplay))]
    [InlineData(nameof(Shell.StartScreen))]
    [InlineData(nameof(Levels.GameScreens))]
    public void A_resting_screen_allocates_nothing(string name)
    {
        using var scene = new Scene();
        VisualScenes.Make(name).Open(scene);
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        Play(120);
        Assert.Equal(0, Garbage.Of(() => Play(60)));

        void Play(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                scene.Step(TimeSpan.FromSeconds(Frame));
                scene.Draw(surface.Canvas, 540, 960);
                scene.Redraw(surface.Canvas, 540, 960);
            }
        }
    }

    static void Let(Scene scene, double seconds)
    {
        for (var passed = 0d; passed < seconds; passed += Frame) scene.Step(TimeSpan.FromSeconds(Frame));
    }

    static SKImage Save(Scene scene, string name, int number, string step)
    {
        var (width, height) = ((int)scene.ScreenSize.X, (int)scene.ScreenSize.Y);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        for (var i = 0; i < 2; i++)   // the second is exact: large sprites are painted when their size has come to rest
            scene.Draw(surface.Canvas, width, height);
        var picture = surface.Snapshot();
        Assert.True(HasManyColors(picture), $"'{step}' shows next to nothing.");

        var folder = Directory.CreateDirectory(Path.Combine(VisualScenes.PictureFolder, name)).FullName;
        using var file = File.Create(Path.Combine(folder, $"{number:00}-{FileName(step)}.png"));
        using var pixels = picture.PeekPixels();
        pixels.Encode(file, new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 1));
        return picture;
    }

    /// <summary>A picture of which only the changes are drawn, as in a window without OpenGL.</summary>
    sealed class KeptPicture : IDisposable
    {
        readonly Scene scene;
        readonly SKSurface surface;
        readonly int width, height;

        public KeptPicture(Scene scene)
        {
            this.scene = scene;
            (width, height) = ((int)scene.ScreenSize.X, (int)scene.ScreenSize.Y);
            surface = SKSurface.Create(new SKImageInfo(width, height));
            Redraw();
        }

        public void Redraw()
        {
            if (scene.ScreenSize != new Vector2(width, height)) return;   // drawing would undo the new size
            for (var i = 0; i < 3; i++) scene.Redraw(surface.Canvas, width, height);   // until everything rests
        }

        /// <summary>
        /// Compares it with a picture that was drawn as a whole. Both are made smaller first, and a pixel may have any colour between those around
        /// it: edges, above all turned ones, are smoothed a little differently in parts of a picture.
        /// </summary>
        public void AssertShows(SKImage whole, string step)
        {
            if (whole.Width != width || whole.Height != height) return;   // the step has resized the screen
            using var own = surface.Snapshot();
            var (here, there) = (Shrunk(own), Shrunk(whole));
            for (var i = 0; i < here.Length; i++)
                if (!IsNear(here[i], there[i]) && !IsNear(here[i], NearestAround(there, i, here[i])))
                    Assert.Fail(FormattableString.Invariant($"'{step}' has changed the picture at ({i % Columns * Shrink}, {i / Columns * Shrink}), and that was not redrawn."));
        }

        const int Shrink = 4;

        int Columns => width / Shrink;

        Vector3[] Shrunk(SKImage picture)
        {
            using var small = new SKBitmap(Columns, height / Shrink);
            picture.ScalePixels(small.PeekPixels(), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            return Array.ConvertAll(small.Pixels, static c => new Vector3(c.Red, c.Green, c.Blue));
        }

        /// <summary>Returns the colour nearest to another one among those between a pixel and its neighbours.</summary>
        Vector3 NearestAround(Vector3[] pixels, int at, Vector3 color)
        {
            var (low, high) = (pixels[at], pixels[at]);
            for (var y = -1; y <= 1; y++)
                for (var x = -1; x <= 1; x++)
                {
                    var next = pixels[Math.Clamp(at + y * Columns + x, 0, pixels.Length - 1)];
                    (low, high) = (Vector3.Min(low, next), Vector3.Max(high, next));
                }
            return Vector3.Clamp(color, low, high);
        }

        static bool IsNear(Vector3 a, Vector3 b) => Vector3.LessThanOrEqualAll(Vector3.Abs(a - b), new(8));

        public void Dispose() => surface.Dispose();
    }

    static bool HasManyColors(SKImage picture)
    {
        using var small = new SKBitmap(64, 64);
        picture.ScalePixels(small.PeekPixels(), new SKSamplingOptions(SKFilterMode.Linear));
        return small.Pixels.Distinct().Count() > 100;
    }

    static string FileName(string step)
    {
        var name = new StringBuilder();
        foreach (var c in step.ToLowerInvariant()) name.Append(char.IsAsciiLetterOrDigit(c) ? c : '-');
        return name.ToString();
    }
}

using System.Numerics;
using System.Text;
using Quarro.Core.QLogger;
using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace VisualTests;

/// <summary>Runs every visual scene without a window, and saves a picture of each step in artifacts/visual.</summary>
[CollectionDefinition(nameof(VisualSceneTests), DisableParallelization = true)]
[Collection(nameof(VisualSceneTests))]
public class VisualSceneTests
{
    const double Frame = 1 / 60d;

    static readonly Config defaultLogging = Config.Current;

    /// <summary>Makes all rasters that earlier scenes have used count as idle, because the order of the scenes differs between computers.</summary>
    public VisualSceneTests() => Painter.FramesDrawn += 1000;

    /// <summary>The names of all scenes. A single one can be tested with <c>--filter-trait Scene=Popups</c>.</summary>
    public static IEnumerable<TheoryDataRow<string>> Scenes => VisualScenes.All.Select(static t => new TheoryDataRow<string>(t.Name).WithTrait("Scene", t.Name));

    [Theory]
    [MemberData(nameof(Scenes))]
    public async Task Every_step_runs_without_errors_and_is_drawn_completely(string name)
    {
        Config.Current = defaultLogging;   // scenes with services replace the log configuration
        using var log = new CapturedEngineLog();
        var checks = new List<Task>();
        using (var scene = new Scene())
        {
            var visual = VisualScenes.Make(name);
            visual.Open(scene);
            RunFrames(scene, 2 * Frame);
            var folder = FolderOf(name);
            if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);   // an earlier version of the scene may have had other steps
            Directory.CreateDirectory(folder);
            var start = Draw(scene);
            checks.Add(Task.Run(() => Save(start, folder, 0, "start")));
            foreach (var step in visual.Steps)
            {
                using var incremental = new IncrementalPicture(scene);
                step.Action();
                RunFrames(scene, step.Seconds + 2 * Frame);
                incremental.Redraw();
                var (redrawn, whole, number) = (incremental.Picture, Draw(scene), checks.Count);
                checks.Add(Task.Run(() =>   // the scene continues meanwhile
                {
                    using (redrawn) AssertEqual(redrawn, whole, step.Name);
                    Save(whole, folder, number, step.Name);
                }));
            }
        }
        await Task.WhenAll(checks);
        Assert.Empty(log.Errors);
    }

    [Theory]
    [InlineData(nameof(Engine.Buttons))]
    [InlineData(nameof(Engine.Layouts))]
    [InlineData(nameof(Engine.Scrolling))]
    [InlineData(nameof(Engine.InputFields))]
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

    static void RunFrames(Scene scene, double seconds)
    {
        for (var passed = 0d; passed < seconds; passed += Frame) scene.Step(TimeSpan.FromSeconds(Frame));
    }

    static string FolderOf(string scene) => Path.Combine(VisualScenes.PictureFolder, scene);

    static SKImage Draw(Scene scene)
    {
        var (width, height) = ((int)scene.ScreenSize.X, (int)scene.ScreenSize.Y);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        for (var i = 0; i < 2; i++)   // twice, because large sprites are painted sharply only when their size no longer changes
            scene.Draw(surface.Canvas, width, height);
        return surface.Snapshot();
    }

    /// <summary>Writes a picture to a file, and disposes it.</summary>
    static void Save(SKImage picture, string folder, int number, string step)
    {
        using (picture)
        {
            Assert.True(HasManyColors(picture), $"The picture of '{step}' is nearly empty.");
            using var file = File.Create(Path.Combine(folder, $"{number:00}-{FileName(step)}.png"));
            using var pixels = picture.PeekPixels();
            pixels.Encode(file, new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 1));
        }
    }

    /// <summary>A picture in which only the changed areas are drawn again, as in a window without OpenGL.</summary>
    sealed class IncrementalPicture : IDisposable
    {
        readonly Scene scene;
        readonly SKSurface surface;
        readonly int width, height;

        public IncrementalPicture(Scene scene)
        {
            this.scene = scene;
            (width, height) = ((int)scene.ScreenSize.X, (int)scene.ScreenSize.Y);
            surface = SKSurface.Create(new SKImageInfo(width, height));
            Redraw();
        }

        public void Redraw()
        {
            if (scene.ScreenSize != new Vector2(width, height)) return;   // the step has resized the screen, and drawing in the old size would undo that
            for (var i = 0; i < 3; i++) scene.Redraw(surface.Canvas, width, height);   // several times, until no area changes any more
        }

        public SKImage Picture => surface.Snapshot();

        public void Dispose() => surface.Dispose();
    }

    /// <summary>
    /// Asserts that a picture in which only changed areas were drawn again equals one that was drawn as a whole. Both are scaled down first, and a
    /// pixel may have any colour between those of its neighbours, because edges, above all rotated ones, are smoothed a little differently when only an
    /// area is drawn.
    /// </summary>
    static void AssertEqual(SKImage redrawn, SKImage whole, string step)
    {
        const int Shrink = 4;
        if (whole.Width != redrawn.Width || whole.Height != redrawn.Height) return;   // the step has resized the screen
        var columns = whole.Width / Shrink;
        var (here, there) = (Shrunk(redrawn), Shrunk(whole));
        for (var i = 0; i < here.Length; i++)
            if (!IsNear(here[i], there[i]) && !IsNear(here[i], NearestAround(there, i, here[i])))
                Assert.Fail(FormattableString.Invariant($"'{step}' has changed the picture at ({i % columns * Shrink}, {i / columns * Shrink}), and that was not redrawn."));

        Vector3[] Shrunk(SKImage picture)
        {
            using var small = new SKBitmap(columns, picture.Height / Shrink);
            picture.ScalePixels(small.PeekPixels(), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
            return Array.ConvertAll(small.Pixels, static c => new Vector3(c.Red, c.Green, c.Blue));
        }

        // Returns the colour that is nearest to the given one in the range between a pixel and its neighbours.
        Vector3 NearestAround(Vector3[] pixels, int at, Vector3 color)
        {
            var (low, high) = (pixels[at], pixels[at]);
            for (var y = -1; y <= 1; y++)
                for (var x = -1; x <= 1; x++)
                {
                    var next = pixels[Math.Clamp(at + y * columns + x, 0, pixels.Length - 1)];
                    (low, high) = (Vector3.Min(low, next), Vector3.Max(high, next));
                }
            return Vector3.Clamp(color, low, high);
        }

        static bool IsNear(Vector3 a, Vector3 b) => Vector3.LessThanOrEqualAll(Vector3.Abs(a - b), new(8));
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

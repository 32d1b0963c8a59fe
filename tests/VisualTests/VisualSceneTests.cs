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
        var complaints = new List<string>();
        void Listen(LogEntry entry)
        {
            if (entry.Kind is LogKind.Error or LogKind.Exception or LogKind.Assert) complaints.Add(entry.Text);
        }

        EngineLog.Written += Listen;
        try
        {
            using var scene = new Scene();
            var visual = VisualScenes.Make(name);
            visual.Open(scene);
            Let(scene, 2 * Frame);
            var number = 0;
            Save(scene, name, number, "start");
            foreach (var step in visual.Steps)
            {
                step.Action();
                Let(scene, step.Seconds + 2 * Frame);
                Save(scene, name, ++number, step.Name);
            }
        }
        finally { EngineLog.Written -= Listen; }
        Assert.Empty(complaints);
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
            }
        }
    }

    static void Let(Scene scene, double seconds)
    {
        for (var passed = 0d; passed < seconds; passed += Frame) scene.Step(TimeSpan.FromSeconds(Frame));
    }

    static void Save(Scene scene, string name, int number, string step)
    {
        var (width, height) = ((int)scene.ScreenSize.X, (int)scene.ScreenSize.Y);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        for (var i = 0; i < 2; i++)   // the second is exact: large sprites are painted when their size has come to rest
            scene.Draw(surface.Canvas, width, height);
        using var picture = surface.Snapshot();
        Assert.True(HasManyColors(picture), $"'{step}' shows next to nothing.");

        var folder = Directory.CreateDirectory(Path.Combine(VisualScenes.PictureFolder, name)).FullName;
        using var file = File.Create(Path.Combine(folder, $"{number:00}-{FileName(step)}.png"));
        using var pixels = picture.PeekPixels();
        pixels.Encode(file, new SKPngEncoderOptions(SKPngEncoderFilterFlags.Sub, zLibLevel: 1));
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

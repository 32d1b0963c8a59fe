using System.Diagnostics;
using System.Globalization;
using System.Runtime.InteropServices;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Progress;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using VisualTests;
using VisualTests.Levels;

namespace Benchmarks.Levels;

/// <summary>
/// Replays a recorded minute of play with much motion, drawn in memory as in a window without OpenGL: a level is won, the map opens, and the next level is
/// started and lost. No frame may take longer than 16 ms on an idle machine, and frames in which nothing happens may not allocate. Saving the player may
/// add at most the median frame time to a frame, also the first time.
/// <c>-- busy-minute</c> replays the touches, <c>-- busy-minute record FILE</c> lets a bot play again and writes its touches to a file.
/// </summary>
static class BusyMinute
{
    /// <summary>The id of the level that is won. It is in the middle of a chapter, because the last level leads to the next chapter instead of the map.</summary>
    const string wonLevel = "e_level_110";

    /// <summary>The id of the next level, which is lost.</summary>
    const string lostLevel = "e_level_111";

    const int Frames = 3600;
    const int RestFrames = 600;   // frames without input, in which nothing may be allocated
    const int Width = 1080, Height = 1920;
    const int MinWords = 20;      // the number of words that the recording has to spell at least

    static readonly string recording = Path.Combine(AppContext.BaseDirectory, "busy-minute.txt");

    /// <summary>Where the next button was in the frame before.</summary>
    static System.Numerics.Vector2 lastPlace;

    enum Touch { Down, Move, Up }

    readonly record struct Event(int Frame, Touch Touch, float X, float Y);

    /// <summary>Replays the recording and prints the results.</summary>
    /// <returns>The median and the 99th percentile of the frame times, in milliseconds.</returns>
    public static (double Median, double Percentile99) Replay()
    {
        var saves = new List<double> { PlayerSaves.SaveForTheFirstTime() };
        var events = new Queue<Event>(File.ReadLines(recording).Select(Parse));
        var scene = Begin();
        PlayerSaves.Fill();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        scene.Draw(surface.Canvas, Width, Height);   // not measured here: see the benchmark FirstPicture
        var (milliseconds, whole) = (new double[Frames], new double[Frames]);
        var idle = new IdleCollector();
        var (words, victories, defeats) = (SpelledWords, 0, 0);
        AppManager.singleton.SystemEventManager.Subscribe(SystemEventType.OnLevelCompleted, _ =>
        {
            if (GameState.GetGameState().getCounter("level.won") > 0) victories++;
            else defeats++;
        });
        for (var frame = 0; frame < Frames; frame++)
        {
            while (events.TryPeek(out var next) && next.Frame == frame) Apply(scene, events.Dequeue());
            if (frame % 300 == 0) saves.Add(PlayerSaves.Save());
            var start = Stopwatch.GetTimestamp();
            milliseconds[frame] = Show();
            whole[frame] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            milliseconds[frame] += Rest(1000 / 60d - milliseconds[frame]);
        }
        words = SpelledWords - words;
        Console.WriteLine(FormattableString.Invariant($"{words} words were spelled, {victories} levels won and {defeats} lost"));
        if (words < MinWords || victories < 1 || defeats < 1)
            throw new InvalidOperationException(FormattableString.Invariant($"The recorded touches no longer fit the levels: they should spell at least {MinWords} words, win a level and lose one. Record them again."));

        var firstSave = saves[0];
        saves.Sort();
        Console.WriteLine(FormattableString.Invariant(
            $"Saving a player with {PlayerSaves.Counters} counters added {saves[saves.Count / 2]:0.0} ms to a frame (median), {saves[^1]:0.0} ms at most, and {firstSave:0.0} ms the first time"));

        // Frames at rest: nobody touches the board any more.
        for (var i = 0; i < RestFrames; i++) Show();
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < RestFrames; i++) Show();
        var garbage = GC.GetAllocatedBytesForCurrentThread() - before;

        var slowest = milliseconds.Index().OrderByDescending(static frame => frame.Item).Take(5).Select(static frame => FormattableString.Invariant($"{frame.Item:0.0} ms (frame {frame.Index})")).ToList();
        Array.Sort(milliseconds);
        Console.WriteLine(FormattableString.Invariant(
            $"{Frames} frames: median {milliseconds[Frames / 2]:0.0} ms, 99% within {milliseconds[Frames * 99 / 100]:0.0} ms; the slowest: {string.Join(", ", slowest)}"));
        Array.Sort(whole);
        Console.WriteLine(FormattableString.Invariant(
            $"With the time in which other threads drew or the machine did something else: median {whole[Frames / 2]:0.0} ms, 99% within {whole[Frames * 99 / 100]:0.0} ms; the slowest: {whole[^1]:0.0} ms"));
        Console.WriteLine(FormattableString.Invariant($"{RestFrames} frames at rest allocated {garbage} bytes"));
        return (milliseconds[Frames / 2], milliseconds[Frames * 99 / 100]);

        // Collects garbage in the milliseconds until the next frame, as a window does, and returns by how many milliseconds that delays the next frame.
        double Rest(double left)
        {
            var start = OwnTime();
            idle.Collect(TimeSpan.FromMilliseconds(left));
            return Math.Max(0, (OwnTime() - start).TotalMilliseconds - Math.Max(0, left));
        }

        // Runs and draws a frame, and returns its time in milliseconds.
        double Show()
        {
            var start = OwnTime();
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
            scene.Redraw(surface.Canvas, Width, Height);
            return (OwnTime() - start).TotalMilliseconds;
        }
    }

    static int SpelledWords => GameState.GetGameState().getCounter("day.words_spelled_length_gte_1");

    /// <summary>Lets a bot play for a minute, and writes its touches to a file.</summary>
    public static void Record(string file)
    {
        var scene = Begin();
        using var text = new StreamWriter(file);
        var words = WordDictionary.IngestDictionary("dictionary_default_en");
        var (frame, nextPlan) = (0, 60);
        var plan = new Queue<Event>();
        for (; frame < Frames; frame++)
        {
            if (frame >= nextPlan && plan.Count == 0)
            {
                Plan(words, frame, plan);
                nextPlan = frame + (IsOver ? 40 : 75);
            }
            while (plan.TryPeek(out var next) && next.Frame == frame)
            {
                Apply(scene, plan.Dequeue());
                text.WriteLine(FormattableString.Invariant($"{next.Frame} {next.Touch} {next.X:0} {next.Y:0}"));
            }
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
        }
    }

    /// <summary>
    /// Returns the button that leads on after the end of a level: back to the map, through the popups there, to the popup about the level that will be lost,
    /// and into that level. Null if there is none at the moment.
    /// </summary>
    static SceneObject? NextButton()
    {
        if (Scene.Current.Find<LevelUpController>() is { } celebration) return celebration.Object.GetBelow<EnterButton>()?.Object;
        if (AppManager.singleton.UIManager.InputBlocked) return null;   // the map still shows the way to the next level
        if (Scene.Current.FindByName("LevelInfo") is not null) return Scene.Current.FindByName("Play");
        return Scene.Current.FindByName("OK")
            ?? Scene.Current.Find<NodeMapGenerator>()?.Object.GetAllBelow<LevelButtonController>().FirstOrDefault(static button => button.Level?.eTID == lostLevel)?.Object;
    }

    static bool IsOver => GameState.GetGameState().PlayingState != GameState.State.Playing;

    /// <summary>Plans the touches that spell the next word, or that press the next button after the end of a level.</summary>
    static void Plan(WordDictionary words, int frame, Queue<Event> plan)
    {
        if (IsOver)
        {
            if (NextButton() is not { } button) return;
            var place = button.PlaceOnScreen();
            if (place == lastPlace && place.Y > 0) Press(button, frame, plan);
            lastPlace = place;   // a button is pressed only when it has stopped moving
            return;
        }
        if (LongestWord(words) is { } way)
        {
            foreach (var cell in way)
            {
                Add(frame, plan.Count == 0 ? Touch.Down : Touch.Move, cell);
                frame += 3;
            }
            Add(frame, Touch.Up, way[^1]);
        }
        else
        {
            foreach (var cell in HintedWord())
            {
                Add(frame += 3, Touch.Down, cell);
                Add(frame += 3, Touch.Up, cell);
            }
        }
        if (plan.Count > 0) Press(Scene.Current.FindByName("Spell")!, frame + 9, plan);

        void Add(int at, Touch touch, (int X, int Y) cell)
        {
            var place = LevelTouches.ScreenPlace(cell);
            plan.Enqueue(new(at, touch, place.X, place.Y));
        }
    }

    static void Press(SceneObject button, int frame, Queue<Event> plan)
    {
        var place = button.PlaceOnScreen();
        plan.Enqueue(new(frame, Touch.Down, place.X, place.Y));
        plan.Enqueue(new(frame + 3, Touch.Up, place.X, place.Y));
    }

    // Returns the cells of the longest new word that can be dragged on the visible rows, with up to seven letters; null if there is none.
    static (int X, int Y)[]? LongestWord(WordDictionary words)
    {
        var state = GameState.GetGameState();
        (int X, int Y)[]? best = null;
        var top = state.getCounter("windowMin");
        for (var y = top; y < Math.Min(state.sizeY, top + 6); y++)
            for (var x = 0; x < state.sizeX; x++) Follow([(x, y)], "");
        return best;

        void Follow((int X, int Y)[] way, string word)
        {
            var (x, y) = way[^1];
            if (y < top || y > top + 5 || way.Length > 6 || !state.TryGetTile(x, y, out var tile) || !tile.IsLettertile || way[..^1].Contains((x, y))) return;

            word += tile.GetCharacter().ToLowerInvariant();
            if (word.Length > 2 && word.Length > (best?.Length ?? 0) && words.isWord(word) && !state.wasPreviouslySpelled(word)) best = way;
            for (var dx = -1; dx <= 1; dx++)
                for (var dy = -1; dy <= 1; dy++) Follow([.. way, (x + dx, y + dy)], word);
        }
    }

    // Returns the cells of a hinted word, whose letters need not touch each other; empty if there is no hint.
    static List<(int X, int Y)> HintedWord()
    {
        var state = GameState.GetGameState();
        var tiles = new List<TileObject>();
        foreach (var letter in state.GetRandomHintForCurrentWindow() ?? "")
            if (state.FindTile(char.ToUpperInvariant(letter).ToString(), state.getCounter("windowMin"), -1, tiles) is { } tile) tiles.Add(tile);
        return [.. tiles.Select(static tile => (tile.X, tile.Y))];
    }

    /// <summary>Starts the game in the level that is won, and returns its scene one second later.</summary>
    public static Scene Begin()
    {
        SharedRandom.Generator = new Random(1);
        Sprite.PaintsOnOtherThreads = true;
        Painter.DrawsInMemory = true;
        Precompiler.Compile(typeof(GameScene).Assembly, typeof(Scene).Assembly).Wait();
        var scene = new Scene { ScreenSize = new(Width, Height) };
        Preferences.Current = new();
        TimeStamp.Clock = new SceneTime(scene);
        var app = GameScene.Enter(scene);
        UseRecordedLevels();
        var chapter = Levelset.GetLevelByName(wonLevel)!.GetEvent()!;
        foreach (var earlier in chapter.levelList!.TakeWhile(static id => id != wonLevel)) GameState.GetGameState().setCounter($"system.stars_{earlier}", 3);
        GameState.GetGameState().setCounter(chapter.GetEventLevelCounter(), chapter.levelList!.IndexOf(wonLevel));
        app.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no tutorials
        app.Context.Player!.Inventory.AddItem(app.Context.Player.ExperienceItem!, 12);   // so that the first win raises the player's experience level, too
        app.SetupEvent(chapter);
        app.UIManager.LevelMenuController!.StartLevel(wonLevel);
        for (var i = 0; i < 60; i++) scene.Step(TimeSpan.FromSeconds(1 / 60d));
        GC.Collect();   // as the game does when it has loaded
        return scene;
    }

    /// <summary>Replaces the levels by copies from the time of the recording, because its touches spell words only on those boards.</summary>
    static void UseRecordedLevels()
    {
        var others = Levelset.GetAllLevels().Values.Where(static other => other.eTID is not (wonLevel or lostLevel)).ToList();
        Levelset.Clear();
        foreach (var other in others) Levelset.AddLevel(other);
        Levelset.AddLevelFromJSON(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "busy-minute-won.json")), wonLevel);
        Levelset.AddLevelFromJSON(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "busy-minute-lost.json")), lostLevel);
        Levelset.GetLevelByName(wonLevel)!.LeaderboardEnabled = false;   // needs a player who is signed in
    }

    static void Apply(Scene scene, Event touch)
    {
        var place = new System.Numerics.Vector2(touch.X, touch.Y);
        if (touch.Touch == Touch.Down) scene.Input.PressPointer(place);
        else if (touch.Touch == Touch.Move) scene.Input.MovePointer(place);
        else scene.Input.ReleasePointer(place);
    }

    /// <summary>The CPU time of this thread, which other programs on the machine do not affect. On other systems than Linux, the clock time.</summary>
    public static TimeSpan OwnTime()
    {
        const int threadCpuTime = 3;
        if (!OperatingSystem.IsLinux()) return Stopwatch.GetElapsedTime(0);

        _ = clock_gettime(threadCpuTime, out var time);
        return TimeSpan.FromSeconds(time.Seconds) + TimeSpan.FromMicroseconds(time.Nanoseconds / 1000d);
    }

    [DllImport("libc")]
    static extern int clock_gettime(int clock, out UnixTime time);

    struct UnixTime { public long Seconds, Nanoseconds; }

    static Event Parse(string line)
    {
        var parts = line.Split(' ');
        return new(int.Parse(parts[0], CultureInfo.InvariantCulture), Enum.Parse<Touch>(parts[1]), float.Parse(parts[2], CultureInfo.InvariantCulture), float.Parse(parts[3], CultureInfo.InvariantCulture));
    }
}

using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace VisualTests.Levels;

/// <summary>The map of a chapter, in a tall and a wide window, as the player gets on.</summary>
public abstract class MapScene(int seed) : VisualScene
{
    AppManager app = null!;

    protected override void Furnish()
    {
        Preferences.Current = new();
        TimeStamp.Clock = new SceneTime(Scene);
        app = GameScene.Enter(Scene);
        var screen = new SceneObject("Map");
        screen.Transform.Stretch();
        app.UIManager!.ScreenViewport!.Object.Transform.Object.Scene!.Add(screen);
        screen.Transform.SetParent(app.UIManager.ScreenViewport, keepPlace: false);
        map = LevelMenuTemplate.AddMap(screen);
    }

    NodeMapGenerator map = null!;

    protected override void Build()
    {
        var chapter = new GameEvent { eTID = "chapter", randomSeed = seed, nodeMap = GameEventManager.GetEventList()[0].nodeMap };
        for (var i = 1; i <= 12; i++)
        {
            Levelset.AddLevel(new() { eTID = $"L{i}" });
            chapter.addLevel($"L{i}");
            if (i > 1) chapter.addRequirement($"L{i}", new() { counterName = $"stars_L{i - 1}", check = ">=", value = 1 });
        }
        Win(0);
        Step("new", () => { }, .1);
        Step("half won", () => Win(6), .1);
        Step("half won, wide", () => Scene.ScreenSize = new(1920, 1080), .1);
        Step("won, wide", () => Win(12), .1);
        Step("won", () => Scene.ScreenSize = new(1080, 1920), .1);

        void Win(int levels)
        {
            var counters = GameState.GetGameState();
            for (var i = 1; i <= levels; i++) counters.setCounter($"system.stars_L{i}", i % 3 + 1);
            counters.setCounter(chapter.GetEventLevelCounter(), levels);
            map.SetupGenerator(chapter, app);
            map.RefreshScrollPosition();
        }
    }
}

public sealed class MapOfTallowmere() : MapScene(2848);

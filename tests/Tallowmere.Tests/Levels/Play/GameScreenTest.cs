using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels.Play;

/// <summary>The base of tests that play a level of their own on the game's screen. It is the second of three levels of a chapter.</summary>
public abstract class GameScreenTest : ReadyGameTest
{
    protected const string Chapter = "e_event_test", Bomb = "e_item_test_bomb";

    protected readonly List<(SystemEventType What, object? Data)> events = [];

    protected GameScreenTest() => AddContent();

    /// <summary>Adds the records that the tests need. To be repeated after a restart, which loads only the game's own.</summary>
    protected static void AddContent()
    {
        ModelDatabase.AddModel(new PowerupItem { ModelId = Bomb, Icon = "Icons/bomb", GameAction = "useBomb", TrayOrder = 99 });
        Ruleset.AddRuleset("e_rules_test", Ruleset.Read(JsonUtils.SerializeAsString(new
        {
            tileSettings = new { tileset = "e_tileset_parchment" },
            gameModifiers = new
            {
                gameScreen = new { Right = new { counterValues = new[] { "level.wordsLeft" }, labelLoc = "level_words" } },
                gameOver = new
                {
                    InfoSection1 = new { counterValues = new[] { "level.time_remaining" }, counterLoc = "level_count" },
                    FailureHeader = new { counterValues = new[] { "level.oneStar" }, counterLoc = "lost_needed" },
                },
            },
            rules = new[]
            {
                Rule("tapLetter", "", "toggleSelect this;"),
                Rule("useBomb", $"checkCounter player.inventory.{Bomb} > 0;", "setCounter 'level.gameMode' 1;"),
                Rule("useHint", "checkCounter player.inventory.e_item_hint > 0;", "showHint this; incrementCounter 'player.inventory.e_item_hint' -1;"),
                Rule("defaultMode", "", "setCounter 'level.gameMode' 0;"),
            },
        })));

        static object Rule(string name, string preconditions, string effects) => new { type = "UserAction", name, definitions = "", preconditions, effects };
    }

    protected GameScreenController Screen => UI.GameScreenController!;

    protected IngameManager Engine => App.InGameManager;

    protected static GameState State => GameState.GetGameState();

    /// <summary>Begins the second of three levels.</summary>
    /// <param name="settings">The properties of the second level beside its letters, as in its record. Null for none.</param>
    /// <param name="thirdSettings">The properties of the third level.</param>
    protected void Begin(object? settings = null, object? thirdSettings = null)
    {
        GameEventManager.AddEvent(Chapter, new() { eTID = Chapter, levelList = ["first", "second", "third"] });
        Add("first", null);
        Add("second", settings);
        Add("third", thirdSettings);
        App.SetupEvent(GameEventManager.GetEventByETID(Chapter)!);
        App.TryStartLevel(Levelset.GetLevelByName("second")!);
        Seconds(.5);
    }

    static void Add(string id, object? settings)
    {
        var level = settings is null ? new() : JsonUtils.DeserializeFromString<Level>(JsonUtils.SerializeAsString(settings))!;
        (level.levelPrefab, level.eventETID, level.ruleSet, level.dictionary) = ("Prefabs/Levels/GameScreen", Chapter, "e_rules_test", "dictionary_default");
        level.gridLayout = new[,] { { "C", "A", "T" }, { "Q", "U", "X" }, { "E", "E", "E" } };
        level.eTID = id;
        Levelset.AddLevel(level);
    }

    protected void Listen(params SystemEventType[] types)
    {
        foreach (var type in types) App.SystemEventManager.Subscribe(type, e => events.Add((type, e.Data)));
    }
}

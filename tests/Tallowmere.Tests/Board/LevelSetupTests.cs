/*
 * Checks what starting a level does to the board, the game state and the current rules, both when
 * it succeeds and when it fails. Each test lays a running board with Lay from BoardTest and then
 * inspects it or tries to start another level. The failure tests remember the state, the rules or
 * the number of children of the grid before the attempt and compare them afterwards. They cover a
 * level that is not registered, one that refers to a missing part, and a complete one whose screen
 * throws during setup.
 */
using System.Numerics;
using Quarro.Core.Tests;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Board;

public class LevelSetupTests : BoardTest
{
    [Fact]
    public void Setting_up_a_level_builds_its_board()
    {
        object? eventData = null;
        // The handler has to be subscribed before Lay, because the event is raised while the board
        // is being built.
        App.SystemEventManager.Subscribe(SystemEventType.OnGridSetup, e => eventData = e.Data);
        // Positions are (column, row), so the first row puts a random letter at (0, 0), a gap at
        // (1, 0) and a treasure at (5, 0). There are eight rows because seven are visible, and row
        // 7 has to exist to be found inactive below.
        Lay(["*#EAT$", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN", "SEATIN"]);
        Assert.Same(Grid, eventData);

        var (letter, gap, treasure) = (ViewOf(0, 0), State.GetTile(1, 0), ViewOf(5, 0));
        // Columns are 100 apart (x is -250 here and -150 for the gap), so the six of them are
        // centred on 0.
        Assert.Equal((new Vector3(-250, 335, 0), new Vector2(105)), (letter.Transform.LocalPosition, letter.Transform.Size));
        Assert.True(State.GetTile(0, 0).IsLettertile);
        var levels = Engine.Object.Get<LevelManager>()!;
        // The debug grid keeps the symbol of the layout, "*", although the tile itself has become
        // a letter.
        Assert.Equal(("*", State.Tileset), (levels.DebugTileGrid![0, 0], Scene.FindByName(levels.tileSet!)!.Get<ITileset>()));
        Assert.Equal(("tapLetter", "dragLetter"), (letter.actionName, letter.dragActionName));
        Assert.Same(Grid.LetterContainer, letter.TextLabel!.Object.Parent);

        Assert.True(gap.isState(TileObject.TileState.Empty));
        Assert.Equal(new Vector3(-150, 335, 0), gap.GetSceneObject()!.Transform.LocalPosition);
        Assert.Null(treasure.actionName);
        Assert.True(ViewOf(0, 6).Object.IsActive);
        Assert.False(ViewOf(0, 7).Object.IsActive);

        // Drawn in this order: tiles, the line, the letters.
        var layers = Enumerable.Range(0, Grid.Transform.ChildCount).Select(i => Grid.Transform.Child(i).Object).ToList();
        // Comparing only the last two children keeps the check independent of the number of tiles
        // in front of them.
        Assert.Equal([Grid._lineContainer!, Grid.LetterContainer!], layers[^2..]);
    }

    [Fact]
    public void Starting_an_unknown_level_changes_nothing_and_is_logged()
    {
        Lay(["SEATIN"]);
        var (state, tiles) = (State, Grid.Transform.ChildCount);
        using var log = new CapturedLog();
        Engine.StartNewGame("nowhere", autoPlay: true);
        Engine.Object.Get<LevelManager>()!.SetupLevel("nowhere", Engine);
        Frames(1);
        // Each of the two calls above has to log the exact line once, which makes two.
        Assert.Equal(2, log.Messages.Count(static line => line == "Could not find level: nowhere"));
        Assert.Equal((state, tiles, true), (GameState.GetGameState(), Grid.Transform.ChildCount, State.IsPlaying));
    }

    /// <summary>
    /// The empty first case is the control: the level that the test builds has nothing missing, so
    /// the other cases fail only because of the part they name.
    /// </summary>
    [Theory]
    [InlineData("", null)]
    [InlineData("gridLayout", "has no tiles")]
    [InlineData("ruleSet", "ruleset 'lost'")]
    [InlineData("tileset", "tileset 'Lost'")]
    [InlineData("dictionary", "Reference to unknown dictionary lost_en")]
    [InlineData("noHintsDictionary", "Reference to unknown dictionary lost_en")]
    public void A_level_with_a_missing_part_is_not_started_and_the_error_names_the_part(string lost, string? complaint)
    {
        Lay(["SEATIN"]);
        // This ruleset exists but names a tileset that does not, so the check gets past the
        // ruleset and complains about the tileset.
        Ruleset.AddRuleset("bare", Ruleset.Read("""{"rules":[],"tileSettings":{"tileset":"Lost"}}"""));
        Levelset.AddLevel(JsonUtils.DeserializeFromString<Level>(JsonUtils.SerializeAsString(new
        {
            eTID = "other",
            gridLayout = lost == "gridLayout" ? null : new[] { new[] { "A" } },
            ruleSet = lost switch { "ruleSet" => "lost", "tileset" => "bare", _ => "e_rules_words" },
            dictionary = lost == "dictionary" ? "lost" : "plain",
            noHintsDictionary = lost == "noHintsDictionary" ? "lost" : "plain",
        }))!);
        if (complaint is null) { Assert.Null(Engine.LevelManager.FindMissing("other")); return; }

        var (state, rules, tiles) = (State, Engine.CurrentRules, Grid.Transform.ChildCount);
        Assert.Contains(complaint, Engine.LevelManager.FindMissing("other"));
        Assert.Contains(complaint, Assert.Throws<ArgumentException>(() => Engine.StartNewGame("other", autoPlay: true)).Message);
        // The state is compared both through the test's own property and through the global
        // accessor, as a failed start must replace neither.
        Assert.Equal((state, state, rules, tiles, true), (State, GameState.GetGameState(), Engine.CurrentRules, Grid.Transform.ChildCount, State.IsPlaying));
    }

    [Fact]
    public void If_a_board_cannot_be_built_the_previous_state_is_restored()
    {
        Lay(["SEATIN"]);
        var (state, rules) = (State, Engine.CurrentRules);
        var screen = Scene.Create("Screen");
        screen.Tag = "GameScreen";
        screen.Add<BrokenScreen>();
        // With a ruleset of its own, the broken level would leave other rules behind if the old
        // ones were not put back, so the last assertion can notice it.
        Ruleset.AddRuleset("others", Ruleset.Read(Content.Component("Rulesets", "e_rules_words", "ruleset")));
        // All parts of this level exist, so the start is not refused early and fails only when the
        // screen is set up.
        Levelset.AddLevel(new() { eTID = "broken", ruleSet = "others", dictionary = "plain", NoHintsDictionary = "plain", gridLayout = new[,] { { "A" } } });
        Assert.Throws<NotSupportedException>(() => Engine.StartNewGame("broken", autoPlay: true));
        Assert.Equal((state, state, rules), (State, GameState.GetGameState(), Engine.CurrentRules));
    }
    sealed class BrokenScreen : Component, ILevelScreen
    {
        public void Setup(Level level, GameState gameState) => throw new NotSupportedException();
        public void RenderSelectedTileTray(List<TileObject> selected) { }
        public void Shake() { }
        public void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex) { }
    }
}

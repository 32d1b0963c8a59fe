using System.Numerics;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Rules.Runtime;

/// <summary>A tile view that draws nothing. It records most calls, and destroys its object at once when the tile breaks.</summary>
public sealed class PlainTileView : Component, ITileView
{
    public TileObject? tileObject { get; set; }
    /// <summary>
    /// These names reach the rules as the player's actions: a drag over three cells gives tapLetter
    /// once and dragLetter twice.
    /// </summary>
    public string? actionName => "tapLetter";
    public string? dragActionName => "dragLetter";
    public bool gravity => false;
    /// <summary>
    /// Kept in the order of the calls, so Calls[^1] is the latest one. Moves and wildcard changes
    /// leave no entry.
    /// </summary>
    public readonly List<string> Calls = [];

    public void isValid() => Calls.Add("valid");
    public void isInvalid() => Calls.Add("invalid");
    public void OnTileReplaced(SceneObject sourceGO) => Calls.Add("replaced");
    public void OnScoreMultiplierAdded(SceneObject sourceGO) => Calls.Add("multiplied");
    public void OnTilePositionChanged(Vector3 newPos) { }
    public void ToggleWildcard(bool on) { }
    public void sparkle(int index, SceneObject? sourceGO) => Calls.Add($"sparkle {index}");
    public void pop() => Object.DestroyNow();
}

/// <summary>A tileset without pictures. Tests can add settings for special tiles.</summary>
public sealed class PlainTileset : Component, ITileset
{
    /// <summary>
    /// Numbers are stored as long, here 3L, because TryGetTileSetting compares the exact type:
    /// asking for an int would find nothing.
    /// </summary>
    public Dictionary<string, Dictionary<string, object?>> TileSettings { get; } = new()
    {
        ["$"] = new() { ["gravity"] = true, ["itemId"] = "e_item_gem", ["value"] = 3L },
    };

    /// <summary>
    /// The search is case-sensitive, so "A" is a vowel here and "a" is not.
    /// </summary>
    public bool IsCharacterInTileGroup(string character, string group) => group == "vowels" && "AEIOU".Contains(character);

    public bool TryGetTileSetting<T>(string character, string setting, [System.Diagnostics.CodeAnalysis.MaybeNullWhen(false)] out T value)
    {
        value = default;
        // An unknown character, an unknown setting, a null and a value of another type all end
        // here with false and a default value.
        if (TileSettings.GetValueOrDefault(character)?.GetValueOrDefault(setting) is not T found) return false;
        value = found;
        return true;
    }
}

/// <summary>Sets up levels with real tiles that have no pictures.</summary>
public sealed class PlainBoard : Component, ILevelBoard
{
    public readonly List<string> Visualized = [];
    public SceneObject? Grid { get; private set; }

    public string? FindMissing(string levelETID) => null;

    /// <summary>
    /// The level must already be in Levelset with a layout, and the listener must be the
    /// IngameManager itself, since both are used without a check.
    /// </summary>
    public void SetupLevel(string levelETID, IGridControlListener listener)
    {
        var level = Levelset.GetLevelByName(levelETID)!;
        var layout = level.gridLayout!;
        var engine = (IngameManager)listener;
        Grid = Scene.Create("Grid");
        // The layout is indexed by row and then column, so its second length is the width: two
        // rows of four letters give sizeX 4 and sizeY 2. The dictionary "plain" becomes
        // "plain_en", the key registered by HeadlessLevel.
        var state = GameState.setupNewGameState(layout.GetLength(1), layout.GetLength(0), level,
            engine.GetDictionary(level.dictionary + "_en"), null, new PlainTileset());
        for (var y = 0; y < state.sizeY; y++)
            for (var x = 0; x < state.sizeX; x++)
            {
                var shown = new SceneObject(layout[y, x], Grid);
                // Row 0 is at the top: y grows downwards on the grid, while the scene's y falls by
                // 100 per row.
                shown.Transform.LocalPosition = new(x * 100, -y * 100, 0);
                var tile = new TileObject(TileObject.TileState.Tile, shown, layout[y, x], x, y);
                shown.Add<PlainTileView>().tileObject = tile;
                state.addTile(tile, x, y);
            }
        engine.fetchRuleset(level.ruleSet);
    }

    public void Visualize(List<object?> arguments) => Visualized.Add($"{arguments[0]}");
}

/// <summary>The base of tests that play a level without views. Touches are passed directly to the engine, which runs the level's rules.</summary>
public abstract class HeadlessLevel : GameTest
{
    protected HeadlessLevel()
    {
        Engine = App.InGameManager;
        Board = Engine.Object.Add<PlainBoard>();
        // Only these words are valid in the tests' levels, so a new test must spell one of them or
        // add its own here.
        Engine.registerDictionaries(new() { ["plain_en"] = WordList.Of("cat", "cats", "act", "tea", "eat", "ate", "seat", "east", "tin") });
    }

    protected IngameManager Engine { get; }
    protected PlainBoard Board { get; }
    protected GameState State => Engine.GameState;

    protected override void Frame(double seconds)
    {
        base.Frame(seconds);
        // Events are queued when raised. Handling them in each frame lets a test see their effects
        // as soon as Frames returns.
        App.SystemEventManager.ProcessSystemEvents();
    }

    /// <summary>Starts a level with one of the game's rulesets.</summary>
    protected void Start(string rules, string[] rows, object? settings = null)
    {
        Ruleset.AddRuleset(rules, Ruleset.Read(Content.Component("Rulesets", rules, "ruleset")));
        StartLevel(rules, rows, settings);
    }

    /// <summary>Starts a level with rules of the test's own: type, name, definitions, preconditions, effects, fail-effects.</summary>
    protected void Start(string[] rows, params string[][] rules)
    {
        // Each rule needs at least its first five texts, or the index throws. The sixth, the
        // fail-effects, may be left out and is then null.
        var json = JsonUtils.SerializeAsString(new
        {
            tileSettings = new { },
            rules = rules.Select(static r => new { type = r[0], name = r[1], definitions = r[2], preconditions = r[3], effects = r[4], failEffects = r.ElementAtOrDefault(5) }),
        });
        Ruleset.AddRuleset("own", Ruleset.Read(json));
        StartLevel("own", rows, null);
    }

    void StartLevel(string rules, string[] rows, object? settings)
    {
        // The settings go through JSON, so an anonymous object can fill a Level as long as its
        // property names match those the Level reads. The next line then overwrites the name,
        // ruleset, dictionary and leaderboard switch.
        var level = settings is null ? new() : JsonUtils.DeserializeFromString<Level>(JsonUtils.SerializeAsString(settings))!;
        (level.eTID, level.ruleSet, level.dictionary, level.LeaderboardEnabled) = ("level", rules, "plain", false);
        // The first row sets the width: a shorter row below it throws, and extra letters in a
        // longer one are ignored.
        level.gridLayout = new string[rows.Length, rows[0].Length];
        for (var y = 0; y < rows.Length; y++)
            for (var x = 0; x < rows[0].Length; x++) level.gridLayout[y, x] = rows[y][x].ToString();
        // The level has to be added before the start, because the board looks it up by name.
        Levelset.AddLevel(level);
        Engine.StartNewGame("level", autoPlay: true);
        Frames(1);
    }

    /// <summary>Presses on the first cell, drags over the others and releases on the last one.</summary>
    protected void Drag(params (int X, int Y)[] cells)
    {
        Engine.OnGridDown(cells[0].X, cells[0].Y, 0, 0);
        // A single cell skips this loop, which makes the drag a tap. The list must not be empty.
        foreach (var (x, y) in cells[1..]) { Engine.OnGridDragOver(x, y, 0, 0); Frames(1); }
        Engine.OnGridDragEnd(cells[^1].X, cells[^1].Y);
        Frames(1);
    }

    protected void Press(string action)
    {
        Engine.submitAction(action, Engine.Object);
        Frames(2);
    }

    protected string Selected => string.Concat(State.selected.Select(static tile => tile.GetCharacter()));

    protected static PlainTileView ViewOf(TileObject tile) => (PlainTileView)tile.GetTileController()!;
}

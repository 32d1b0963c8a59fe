using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Board;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels;

/// <summary>Builds the playable board of a level from its record.</summary>
public sealed class LevelManager : Component, ILevelBoard
{
    const string Language = "en";

    /// <summary>The gap between two tiles, in units. It is negative because the tiles' pictures have transparent edges, which overlap.</summary>
    const int TileSpacing = -5;

    /// <summary>The name of the current level's tileset. Null before the first level.</summary>
    public string? tileSet { get; private set; }

    public SceneObject? Grid { get; private set; }

    /// <summary>A copy of the level's original layout, for debugging.</summary>
    public string[,]? DebugTileGrid { get; private set; }

    public void Visualize(List<object?> arguments) => VisualActions.Visualize(arguments);

    public string? FindMissing(string levelETID)
    {
        if (Levelset.GetLevelByName(levelETID) is not { } level) return $"Could not find level: {levelETID}";
        try { LookUp(level); }
        catch (ArgumentException lack) { return lack.Message; }
        return null;
    }

    public void SetupLevel(string levelETID, IGridControlListener listener)
    {
        Log<LevelManager>.Info($"Setup Level {levelETID}");
        if (Levelset.GetLevelByName(levelETID) is not { } level)
        {
            Log<LevelManager>.Error($"Could not find level: {levelETID}");
            return;
        }
        var (settings, tileset, words, unhinted) = LookUp(level);
        tileSet = settings.Tileset;
        Grid = Scene.FindByTag("Grid")!;
        var grid = Grid.Get<GameGridController>()!;

        var layout = level.gridLayout!;
        var (rows, columns) = (layout.GetLength(0), layout.GetLength(1));
        var tileSize = (grid.xMax - grid.xMin - columns * TileSpacing) / columns;
        DebugTileGrid = (string[,])layout.Clone();
        var state = GameState.setupNewGameState(columns, rows, level, words, unhinted, tileset);
        grid.Setup(state, tileset, tileSize, TileSpacing, columns, rows);
        grid.AddGridControlListener(listener);

        var tiles = new TilePlacer(grid, state, tileset, settings, tileSize, TileSpacing);
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++) tiles.Place(layout[row, column], column, row);
        foreach (var entity in level.Entities) PlaceEntity(entity);
        Engine.fetchRuleset(level.ruleSet);
        Engine.Screen?.Setup(level, state);
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnGridSetup, grid);
    }

    /// <summary>Looks up everything that a level needs, before anything is built.</summary>
    /// <exception cref="ArgumentException">Something is missing; the message says what.</exception>
    (TileSettings Settings, TilesetController Tileset, WordDictionary Words, WordDictionary Unhinted) LookUp(Level level)
    {
        if (level.gridLayout is not { Length: > 0 }) throw new ArgumentException($"The level {level.eTID} has no tiles");
        var settings = Ruleset.GetRulesetByETID(level.ruleSet)?.TileSettings
            ?? throw new ArgumentException($"The ruleset '{level.ruleSet}' of the level {level.eTID} is missing or was refused");
        var tileset = Scene.FindByName(settings.Tileset ?? "")?.Get<TilesetController>()
            ?? throw new ArgumentException($"There is no tileset '{settings.Tileset}' for the level {level.eTID}");
        return (settings, tileset, Engine.GetDictionary($"{level.dictionary}_{Language}"), Engine.GetDictionary($"{level.NoHintsDictionary}_{Language}"));
    }

    IngameManager Engine => Object.Get<IngameManager>()!;

    void PlaceEntity(Level.Entity entity)
    {
        if (entity.prefab is null || Content.Template(entity.prefab) is not { } template) return;
        var placed = template.CloneDetached();
        placed.Broadcast("SetupFromJSON", entity.SettingsString());   // before it joins the scene, where its callbacks read the settings
        placed.Transform.SetParent(Grid!.Transform, keepPlace: false);
    }
}

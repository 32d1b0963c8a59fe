using Tallowmere.App;
using Tallowmere.Rules.Runtime.Statements;

namespace Tallowmere.Rules.Runtime;

/// <summary>All statements that rules can use, by their names in rules. A new statement needs a row here, and its name in the grammar.</summary>
public static class StatementTables
{
    /// <summary>Statements that return a value for a variable.</summary>
    public static readonly Dictionary<string, IngameManager.definitionStatement> Definitions = new()
    {
        ["above"] = TileDefinitions.aboveTile,
        ["below"] = TileDefinitions.belowTile,
        ["left"] = TileDefinitions.leftOfTile,
        ["right"] = TileDefinitions.rightOfTile,
        ["findTile"] = TileDefinitions.AnyTileWithCharacter,
        ["lastConsecutiveTile"] = TileDefinitions.LastConsecutiveTile,
        ["tileY"] = TileDefinitions.TileY,
        ["tileX"] = TileDefinitions.TileX,
        ["tileXY"] = TileDefinitions.TileXY,
        ["tileCharacter"] = TileDefinitions.TileCharacter,
        ["tileScore"] = TileDefinitions.TileScore,
        ["getCounter"] = CounterDefinitions.GetCounter,
        ["getEtid"] = GameStateDefinitions.GetETID,
        ["joinList"] = GameStateDefinitions.JoinList,
        ["tileSetting"] = TileDefinitions.TileSetting,
        ["firstTileOfGroup"] = TileDefinitions.FirstTileOfGroup,
        ["combineStrings"] = TileDefinitions.CombineStrings,
    };

    /// <summary>Statements that decide whether a rule fires.</summary>
    public static readonly Dictionary<string, IngameManager.preconditionStatement> Preconditions = new()
    {
        ["isTile"] = TilePreconditions.isTile,
        ["isGameState"] = GameStatePreconditions.isGameState,
        ["checkCounter"] = CounterPreconditions.checkCounter,
        ["isAction"] = static arguments => AppManager.singleton.InGameManager.isPlayerAction(arguments),
        ["isWord"] = GameStatePreconditions.isWord,
        ["isValid"] = GameStatePreconditions.isValid,
        ["alreadySpelled"] = GameStatePreconditions.alreadySpelled,
        ["isAdjacentLastSelected"] = TilePreconditions.isAdjacentLastSelected,
        ["isLinearSelected"] = TilePreconditions.isLinearSelected,
        ["isTileCharacter"] = TilePreconditions.IsTileCharacter,
        ["isTileGroup"] = TilePreconditions.IsTileGroup,
        ["isHintAvailable"] = PowerupPreconditions.IsHintAvailable,
        ["isPowerupAvailable"] = PowerupPreconditions.IsPowerupAvailable,
    };

    /// <summary>Statements that a rule executes as its effects.</summary>
    public static readonly Dictionary<string, IngameManager.effectStatement> Effects = new()
    {
        ["remove"] = TileActions.remove,
        ["toggleSelect"] = TileActions.toggleSelected,
        ["swapTiles"] = TileActions.SwapTiles,
        ["incrementCounter"] = CounterActions.incrementCounter,
        ["setCounter"] = CounterActions.setCounter,
        ["validate"] = GameStateActions.Validate,
        ["invalidate"] = GameStateActions.Invalidate,
        ["score"] = GameStateActions.Score,
        ["log"] = GameStateActions.Log,
        ["trackCount"] = GameStateActions.TrackCount,
        ["gameOver"] = GameStateActions.GameOver,
        ["showHint"] = PowerupActions.showHint,
        ["scorePowerup"] = PowerupActions.ApplyScorePowerup,
        ["letterBagPowerup"] = PowerupActions.ApplyLetterBagPowerup,
        ["visualize"] = static arguments => AppManager.singleton.InGameManager.LevelManager.Visualize(arguments),
        ["collectWord"] = GameStateActions.CollectWord,
    };
}

using Tallowmere.App;
using Tallowmere.Rules.Runtime.Statements;

namespace Tallowmere.Rules.Runtime;

/// <summary>Every statement that rules can use, by the name that they call it. A new statement is a new row, and a name in its grammar.</summary>
public static class StatementTables
{
    /// <summary>Statements that give a value, to be bound to a name.</summary>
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

    /// <summary>Statements that change something.</summary>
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

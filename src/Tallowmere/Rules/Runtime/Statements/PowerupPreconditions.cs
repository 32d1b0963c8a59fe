/*
 * Tells rules whether a hint or power-up has something to work on in the visible rows.
 * IsPowerupAvailable chooses the check by item id, and both tile checks use HasLetter on the rows
 * of PowerupActions.Window.
 */
namespace Tallowmere.Rules.Runtime.Statements;

public static class PowerupPreconditions
{
    public static bool IsHintAvailable(List<object?> arguments) => GameState.GetGameState().GetHasHintsForCurrentWindow();

    public static bool IsPowerupAvailable(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "IsPowerupAvailable", typeof(string));
        // An unknown id gives false, but an argument that is no string has already thrown.
        return arguments[0] switch
        {
            "e_item_hint" => IsHintAvailable(arguments),
            "e_item_tile_score_multiplier" => IsTileMultiplierAvailable(arguments),
            "e_item_letter_bag" => IsLetterBagAvailable(arguments),
            _ => false,
        };
    }

    public static bool IsTileMultiplierAvailable(List<object?> arguments) => HasLetter(static tile => !tile.HasScoreMultiplier);

    public static bool IsLetterBagAvailable(List<object?> arguments) => HasLetter(static _ => true);

    static bool HasLetter(Predicate<TileObject> fits)
    {
        var (found, (min, max)) = (false, PowerupActions.Window);
        // The |= keeps an earlier match when later tiles do not fit.
        GameState.GetGameState().ForEachRowReverse(min, max, tile => found |= tile.IsLettertile && fits(tile));
        return found;
    }
}

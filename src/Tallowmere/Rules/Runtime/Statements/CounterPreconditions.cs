/*
 * Lets a rule test a counter against a number or a second counter.
 */
namespace Tallowmere.Rules.Runtime.Statements;

public static class CounterPreconditions
{
    /// <summary>Compares a counter with a number, or with another counter.</summary>
    public static bool checkCounter(List<object?> arguments)
    {
        if (arguments.Count != 3) throw new ArgumentException("checkCounter needs three arguments");
        var state = GameState.GetGameState();
        try
        {
            // Text that parses is a number, so "5" means 5, and other text names a counter. Null
            // counts as 0.
            var other = arguments[2] is not string text ? TQLUtils.GetInt(arguments[2], 0)
                : TQLUtils.TryGetInt(text, out var number) ? number
                : state.getCounter(text);
            return state.checkCounter((string)arguments[0]!, (string)arguments[1]!, other);
        }
        catch (Exception failure)
        {
            // A name that is no string also ends here, with its cast failure kept inside.
            throw new ArgumentException("checkCounter parameters were badly formed", failure);
        }
    }
}

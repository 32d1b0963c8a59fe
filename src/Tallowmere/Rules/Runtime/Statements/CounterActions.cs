/*
 * Writes GameState's named counters for rules: the name must be a string, while the number may be
 * an int, a long or numeric text; other text makes GetInt throw a FormatException.
 */
namespace Tallowmere.Rules.Runtime.Statements;

public static class CounterActions
{
    public static void setCounter(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "setCounter", typeof(string), typeof(object));
        GameState.GetGameState().setCounter((string)arguments[0]!, TQLUtils.GetInt(arguments[1], 0));
    }

    public static void incrementCounter(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, "incrementCounter", typeof(string), typeof(object));
        GameState.GetGameState().incrementCounter((string)arguments[0]!, TQLUtils.GetInt(arguments[1], 0));
    }
}

namespace Tallowmere.Rules.Runtime.Statements;

public static class CounterDefinitions
{
    // Most counters stand still while rules ask for them several times a second: the same number is the same object.
    static readonly Dictionary<string, object> lastGiven = [];

    public static object? GetCounter(List<object?> arguments)
    {
        if (arguments.Count != 1) throw new ArgumentException("getCounter takes a single parameter which must be a counter name");

        var name = (string)arguments[0]!;
        var value = GameState.GetGameState().getCounter(name);
        return lastGiven.TryGetValue(name, out var last) && (int)last == value ? last : lastGiven[name] = value;
    }
}

namespace Tallowmere.Rules.Runtime.Statements;

public static class CounterDefinitions
{
    // The last boxed value of each counter. Rules read counters several times a second, and most values stay the same.
    static readonly Dictionary<string, object> lastBoxes = [];

    public static object? GetCounter(List<object?> arguments)
    {
        if (arguments.Count != 1) throw new ArgumentException("getCounter takes a single parameter which must be a counter name");

        var name = (string)arguments[0]!;
        var value = GameState.GetGameState().getCounter(name);
        return lastBoxes.TryGetValue(name, out var last) && (int)last == value ? last : lastBoxes[name] = value;
    }
}

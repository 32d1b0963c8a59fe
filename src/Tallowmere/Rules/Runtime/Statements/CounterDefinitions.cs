namespace Tallowmere.Rules.Runtime.Statements;

public static class CounterDefinitions
{
    public static object? GetCounter(List<object?> arguments) => arguments.Count == 1
        ? GameState.GetGameState().getCounter((string)arguments[0]!)
        : throw new ArgumentException("getCounter takes a single parameter which must be a counter name");
}

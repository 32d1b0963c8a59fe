namespace Tallowmere.Rules.Runtime;

/// <summary>
/// The parts of a counter's name, such as "system.totalStars" or "player.inventory.e_item_hint". A name without a dot
/// gets the namespace "level".
/// </summary>
public readonly record struct CounterPath(string[] Path)
{
    public string? NameSpace => Part(0);
    public string? Class => Part(1);
    public string? SubClass => Part(2);

    public static CounterPath FromString(string counterName)
    {
        var parts = counterName.Split('.');
        return new(parts.Length == 1 ? ["level", parts[0]] : parts);
    }

    string? Part(int index) => index < Path.Length ? Path[index] : null;

    public override string ToString() => $"{NameSpace}.{Class}.{SubClass}";
}

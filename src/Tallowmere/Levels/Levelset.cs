using Tallowmere.Progress;

namespace Tallowmere.Levels;

/// <summary>Every level of the game, by its id.</summary>
public static class Levelset
{
    static readonly Dictionary<string, Level> levels = new(StringComparer.Ordinal);

    public static void AddLevelFromJSON(string json, string eTID) => AddLevel(CreateLevelFromJSON(json, eTID));

    /// <summary>Reads a level from JSON. Its id is the given one, even if the JSON contains another.</summary>
    public static Level CreateLevelFromJSON(string json, string eTID)
    {
        var level = JsonUtils.DeserializeFromString<Level>(json) ?? throw new ArgumentException($"The level {eTID} is empty.", nameof(json));
        level.eTID = eTID;
        return level;
    }

    /// <summary>Registers a level. Throws if its id is registered already.</summary>
    public static void AddLevel(Level level) => levels.Add(level.eTID!, level);

    public static Level? GetLevelByName(string? eTID) => eTID is null ? null : levels.GetValueOrDefault(eTID);

    public static IReadOnlyDictionary<string, Level> GetAllLevels() => levels;

    public static void Clear() => levels.Clear();
}

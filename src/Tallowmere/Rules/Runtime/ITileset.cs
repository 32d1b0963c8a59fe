using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Rules.Runtime;

/// <summary>The characters that tiles can have in a level, with their groups and settings.</summary>
public interface ITileset
{
    /// <summary>The settings of each special tile, by its character.</summary>
    Dictionary<string, Dictionary<string, object?>> TileSettings { get; }

    bool IsCharacterInTileGroup(string character, string group);

    /// <summary>Reads a setting of a special tile. Returns false if it is missing or of another type.</summary>
    bool TryGetTileSetting<T>(string character, string setting, [MaybeNullWhen(false)] out T value);
}

using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Rules.Runtime;

/// <summary>The tiles that exist in a level, and what is said of each.</summary>
public interface ITileset
{
    /// <summary>The settings of each special tile, by its character.</summary>
    Dictionary<string, Dictionary<string, object?>> TileSettings { get; }

    bool IsCharacterInTileGroup(string character, string group);

    /// <summary>A setting of a special tile, if it is there and of the kind asked for.</summary>
    bool TryGetTileSetting<T>(string character, string setting, [MaybeNullWhen(false)] out T value);
}

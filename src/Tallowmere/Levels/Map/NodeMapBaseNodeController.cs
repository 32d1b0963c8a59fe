using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>The possible tints of a tile at one brightness. Each tile picks one at random.</summary>
public readonly record struct ColorSet(Color[] Variations);

/// <summary>The base of the map's tiles, which tints them by the brightness of their cell.</summary>
public abstract class NodeMapBaseNodeController : Component
{
    /// <summary>The map to which the tile belongs, whose random numbers choose the tint.</summary>
    public NodeMapGenerator? NodeMapGenerator;

    /// <summary>The brightness of the cell, from 0 (dark) to 3 (reached).</summary>
    public int ColorIndex;

    /// <summary>The name of the tile's tints in the chapter's record. If it is empty, the tile keeps the <see cref="colors"/> that it was created with.</summary>
    public string colorSetId = "";

    /// <summary>The tints, by brightness.</summary>
    public ColorSet[] colors = [];

    /// <summary>The object whose picture is tinted.</summary>
    public SceneObject? grass;

    Picture? spriteRenderer;
    string? lastEvent;

    public virtual void Setup(long seed, GameEvent gameEvent)
    {
        if (colorSetId.Length > 0 && gameEvent.nodeMap is { } map && gameEvent.eTID != lastEvent)
        {
            if (map.Colors?.GetValueOrDefault(colorSetId)?.Shades is { Count: > 0 } shades)
                colors = [.. shades.Select(static shade => new ColorSet([.. shade.ParsedVariations]))];
            lastEvent = gameEvent.eTID;
        }
        Refresh();
    }

    public void Refresh()
    {
        if (colors.Length == 0 || grass is null || NodeMapGenerator is not { } map) return;
        var variations = colors[Math.Min(ColorIndex, colors.Length - 1)].Variations;
        if (variations.Length == 0) return;
        spriteRenderer = grass.Get<Picture>();
        spriteRenderer?.Tint = variations[Math.Min(map.RNG.Range(0, variations.Length), variations.Length - 1)];   // very rarely, Range returns its upper bound
    }
}

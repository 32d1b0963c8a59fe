using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>One shade of a colour, as it may come out.</summary>
public readonly record struct ColorSet(Color[] Variations);

/// <summary>How a tile of the map looks: tinted by how far the light has come.</summary>
public abstract class NodeMapBaseNodeController : Component
{
    /// <summary>Who has set it up. From its sequence come the tints.</summary>
    public NodeMapGenerator? NodeMapGenerator;

    /// <summary>How light the cell is, from 0 to 3.</summary>
    public int ColorIndex;

    /// <summary>The name of its colours in the chapter's record. Without one it keeps those that it was made with.</summary>
    public string colorSetId = "";

    /// <summary>From asleep to reached.</summary>
    public ColorSet[] colors = [];

    /// <summary>What is tinted.</summary>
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
        spriteRenderer?.Tint = variations[Math.Min(map.RNG.Range(0, variations.Length), variations.Length - 1)];   // very rarely the sequence gives its upper end
    }
}

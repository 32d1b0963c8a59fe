using System.Numerics;
using Vessel.Drawing;
using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>A cache of text layouts. It keeps each one for as long as it is used.</summary>
sealed class GuiTexts
{
    const float Slant = .22f;

    readonly Dictionary<Key, Kept> kept = [];
    int frame;

    /// <summary>
    /// Returns the layout of a text whose lines are no wider than <paramref name="room"/>. Its origin is the upper left corner or, for centred texts,
    /// the middle of the upper edge.
    /// </summary>
    public TextLayout Get(string text, GuiStyle style, float room = float.PositiveInfinity)
    {
        var free = Find(text, style, float.PositiveInfinity);
        return free.Size.X <= room + .01f ? free : Find(text, style, MathF.Max(room, style.FontSize));
    }

    /// <summary>Removes the layouts that were not used since the last call.</summary>
    public void Tidy()
    {
        foreach (var (key, text) in kept)
            if (text.Frame != frame) Forget(key, text);
        frame++;
    }

    public void Clear()
    {
        foreach (var (key, text) in kept) Forget(key, text);
    }

    TextLayout Find(string text, GuiStyle style, float widest)
    {
        var key = new Key(text, style.FontSize, style.Weight, style.IsItalic, style.IsCentered, widest);
        if (!kept.TryGetValue(key, out var found))
        {
            var font = Font.Standard ?? throw new InvalidOperationException("There is no font in which a menu could be written.");
            var look = new TextStyle(style.FontSize, style.Weight, Slant: style.IsItalic ? Slant : 0);
            kept[key] = found = new(new([new(text, look)], font, Vector2.Zero, widest, style.IsCentered ? Alignment.Top : Alignment.TopLeft, lineSpacing: 1, scale: 1));
        }
        found.Frame = frame;
        return found.Lines;
    }

    void Forget(Key key, Kept text)
    {
        kept.Remove(key);
        text.Lines.Dispose();
    }

    readonly record struct Key(string Text, float Size, int Weight, bool IsItalic, bool IsCentered, float Widest);

    sealed class Kept(TextLayout lines)
    {
        public readonly TextLayout Lines = lines;
        public int Frame;
    }
}

using Vessel;

namespace Tallowmere.Progress.Spellbook;

/// <summary>A text in which the words of a spellbook page are highlighted.</summary>
public sealed class FlavorText
{
    public List<WordColorPair> words = [];

    public void Setup(string text) => words = [.. text.Split(' ').Select(static word => new WordColorPair(word))];

    /// <param name="words">The words to highlight, in lower case.</param>
    /// <param name="primaryColor">Their colour in hexadecimal, without the "#".</param>
    /// <param name="secondaryColor">The colour of all other words.</param>
    public string BuildText(List<string> words, string primaryColor, string secondaryColor)
    {
        foreach (var pair in this.words)
            pair.SetColor(words.Contains(string.Concat(pair.Word.Where(static c => !char.IsPunctuation(c))).ToLowerInvariant()) ? Color.White : Color.Clear);
        return string.Join(' ', this.words.Select(pair => $"<color=#{(pair.Color == Color.Clear ? secondaryColor : primaryColor)}>{pair.Word}</color>"));
    }

    public sealed class WordColorPair(string word)
    {
        public string Word { get; } = word;

        public Color Color { get; private set; } = Color.White;

        public void SetColor(Color color) => Color = color;
    }
}

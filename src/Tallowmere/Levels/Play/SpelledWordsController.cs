/*
 * Compares the number of words to list with the number last written in each frame, and rebuilds
 * the whole text only when they differ.
 */
using System.Globalization;
using System.Text;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play;

/// <summary>Lists the first words that were spelled in a level, with their scores.</summary>
public sealed class SpelledWordsController : Component
{
    public int maxLines = 18;

    GameState gs = null!;
    Text text = null!;
    /// <summary>
    /// Starts at -1, which no count equals, so that the first update writes the heading even
    /// without words.
    /// </summary>
    int written = -1;

    protected override void OnCreated()
    {
        gs = GameState.GetGameState();
        text = Object.Get<Text>()!;
    }

    protected override void OnUpdate()
    {
        var spelled = gs.getPreviouslySpelledList();
        var count = Math.Min(spelled.Count, maxLines);
        // Once maxLines is reached, the count stays the same and later words leave the text
        // unchanged.
        if (count == written) return;   // words are only ever added

        var lines = new StringBuilder("Words\n\n");
        // Runs backwards, so the first word ends up at the bottom.
        for (var i = count - 1; i >= 0; i--) lines.Append(CultureInfo.InvariantCulture, $"{spelled[i].word} - {spelled[i].score}\n");
        text.Content = lines.ToString();
        written = count;
    }
}

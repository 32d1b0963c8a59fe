/*
 * Shows tagged text in several scripts, five alignments within one box, and a button title that
 * shrinks to fit. Build creates the texts and the steps change them in place. The last step
 * searches the story for its link, marks the point it finds, and throws if there is none, so it
 * checks the link areas as well as the look.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Text: both fonts, tags, lines, alignment, and titles that shrink until they fit.</summary>
public sealed class Texts : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    protected override void Build()
    {
        Heading("Texts");
        Picture(Art.Sheet, 0, 400, 940, 820);
        // The link's name, terms, is what the last step looks for, so both must change together.
        var story = OnPaper("""
            <size=150%><weight=800><color=#9c3426>W</color>hen the lamps</weight></size> of Tallowmere are lit, the witches count their letters. <b>Seven</b> were missing: <color=#2f8163>an A, two Es</color> and, worst of all, <alpha=#80>a whisper</alpha>.

            “Żółć, naïveté, Привет, Tiếng Việt,” said the owl, who had read everything. <link=terms><color=#6544b3>Ask her</color></link> about the rest.
            """, 0, 420, 800, 700, Theme.Body);
        story.Alignment = Alignment.TopLeft;

        var corners = new List<Text>();
        Picture(Art.Plaque, 0, -330, 940, 480);
        foreach (var (name, at) in new[] { ("top left", Alignment.TopLeft), ("top", Alignment.Top), ("right", Alignment.Right), ("bottom left", Alignment.BottomLeft), ("bottom right", Alignment.BottomRight) })
        {
            // All five texts share the same box, so alignment alone keeps them apart.
            var text = Text(name, 0, -330, 860, 420, Theme.Label);
            text.Alignment = at;
            corners.Add(text);
        }

        Picture(Art.GoldButton, 0, -330, 420, 146);
        // The title may shrink from 66 to 20 but not wrap, so the longer word in the first step
        // has to fit 340 units on one line.
        var button = Heading("Play", 0, -322, 66);
        (button.Transform.Size, button.SmallestSize, button.Wraps, button.Tint) = (new(340, 100), 20, false, Theme.LitBrown);

        Step("a longer word on the button", () => button.Content = "Noch einmal versuchen");
        Step("centre the story and widen its lines", () => (story.Alignment, story.LineSpacing) = (Alignment.Center, 1.25f));
        Step("find the link", () =>
        {
            // Undoes the centring of the step before; the wider line spacing stays.
            story.Alignment = Alignment.TopLeft;
            var rect = story.Transform.Rect;
            // Probes the text's own rectangle every 10 units, row by row from the top, and stops
            // at the first hit, near the link's upper left. For 800 × 700 units that is about 5600
            // probes at most.
            for (var y = rect.MaxY; y > rect.Y; y -= 10)
                for (var x = rect.X; x < rect.MaxX; x += 10)
                    if (story.LinkAt(new(x, y)) == "terms") { Mark(story, x, y); return; }
            throw new InvalidOperationException("The link was not found.");
        });
    }

    void Mark(Text story, float x, float y)
    {
        // The mark is a child of the story, so the point found in the story's coordinates needs no
        // conversion.
        var mark = Picture(Art.Glow, x, y, 90, 90, story.Object);
        mark.Tint = Theme.Candle;
    }

    Text OnPaper(string content, float x, float y, float width, float height, float size)
    {
        var text = Text(content, x, y, width, height, size);
        (text.Font, text.Weight, text.Tint) = (Theme.Serif, 500, Theme.InkBrown);
        return text;
    }
}

/*
 * Checks how text is parsed, measured, wrapped, drawn and hit-tested. TextMarkup is read directly,
 * while the layout tests put a Text on the sheet through Write and query it. No layout call stands
 * between changing a property and the next query, so DrawnSize must follow such a change at once.
 * Sizes are mostly compared with those of another text or an earlier state, not with fixed font
 * metrics. The last two tests follow a character from its font to the fallbacks.
 */
using Vessel.Drawing;
using Vessel.UI;

namespace Vessel.Tests.Drawing;

public class TextTests : DrawingTest
{
    Text Write(string content, float width = 1000, float height = 400, float size = 100)
    {
        var label = new SceneObject("label", Sheet);
        label.Transform.Size = new(width, height);
        return label.Add<Text>(t => (t.Content, t.Size) = (content, size));
    }

    /// <summary>
    /// Percentages refer to the base size, so 150% of 40 gives 60. Tags may overlap without
    /// nesting, may stay open to the end, and are shown as text if their name or value is unknown.
    /// </summary>
    [Theory]
    [InlineData("plain", "plain:40/700")]
    [InlineData("<color=#FFBD00>3</color> left", "3:40/700 ffbd00| left:40/700")]
    [InlineData("<size=150%><b>a</b></size><size=20>b", "a:60/800|b:20/700")]
    [InlineData("<link=\"tos_link\">Terms</link>", "Terms:40/700 tos_link")]
    [InlineData("<u>a</u>b", "a:40/700 _|b:40/700")]
    [InlineData("<b>a<color=red>b</b>c</color>", "a:40/800|b:40/800 ff0000|c:40/700")]
    [InlineData("1 < 2 <3> <size=big> >", "1 < 2 <3> <size=big> >:40/700")]
    public void Tags_change_the_style_and_everything_else_is_shown_as_text(string text, string expected)
    {
        var spans = TextMarkup.Read(text, new(40, 700));
        // The trailing space is trimmed because a span without colour, link and underline would
        // otherwise end in one.
        Assert.Equal(expected, string.Join('|', spans.Select(s => $"{s.Text}:{s.Style.Size}/{s.Style.Weight} {Hex(s.Style.Color)}{s.Style.Link}{(s.Style.IsUnderlined ? "_" : "")}".TrimEnd())));

        static string Hex(Color? color) => color is { } c ? $"{(uint)(SkiaSharp.SKColor)c & 0xffffff:x6}" : "";
    }

    [Fact]
    public void A_colour_tag_replaces_the_colour_and_keeps_the_alpha()
    {
        var text = Write("<color=#00ff00>I</color>", size: 1600);
        text.Tint = new(1, 0, 0, .5f);
        var seen = ColorAt(0, 0);
        Assert.Equal(0, seen.R);
        Assert.Equal(.5f, seen.G, .01f);
    }

    [Fact]
    public void Half_a_surrogate_pair_is_shown_as_a_replacement_character()
    {
        var whole = Write("a\uFFFDb \uFFFD");
        var halves = Write("a\uD83Db \uDE00");
        Assert.Equal(whole.DrawnSize, halves.DrawnSize);
        Assert.Equal(whole.CaretAt(3), halves.CaretAt(3));
        // Guards against both texts simply dropping the character, in which case the comparisons
        // above would pass as well.
        Assert.NotEqual(whole.DrawnSize, Write("ab ").DrawnSize);
    }

    [Fact]
    public void Lines_wrap_at_the_edge_of_the_rectangle()
    {
        var text = Write("four four four four");
        var line = text.DrawnSize;
        // Half the line holds two words and one and a half spaces, so two words fit with 20 to
        // spare and the text takes two lines.
        text.Transform.Size = new(line.X / 2 + 20, 400);
        Assert.Equal(2 * line.Y, text.DrawnSize.Y, .1f);
        Assert.True(text.DrawnSize.X <= text.Transform.Size.X);
        // The preferred width stays that of the unwrapped line, although the rectangle is now
        // narrower.
        Assert.Equal(line.X, text.PreferredSize.X, 1f);

        text.Wraps = false;
        Assert.Equal(line, text.DrawnSize);

        (text.Wraps, text.Content) = (true, "one\n\ntwo");
        // The empty line between the two breaks counts, which makes three.
        Assert.Equal(3 * line.Y, text.DrawnSize.Y, .1f);

        (text.Content, text.Transform.Size) = ("Wundertütenverkäuferin", new(300, 400));
        Assert.True(text.DrawnSize.X <= 300, "A word that is wider than a line is split.");
    }

    [Fact]
    public void Shrinking_text_takes_the_largest_size_that_fits()
    {
        var text = Write("A long title for a small plaque", width: 500, height: 140);
        text.Wraps = false;
        text.SmallestSize = 10;
        // The lower bound matters as much as the upper one: a text shrunk further than needed
        // would fit too.
        Assert.InRange(text.DrawnSize.X, 480, 500.5f);

        text.Content = "Hi";
        // Short text returns to the full size of 100, so the earlier shrinking must leave nothing
        // behind.
        Assert.Equal(Write("Hi").DrawnSize, text.DrawnSize);
    }

    [Fact]
    public void The_link_under_a_point_is_found()
    {
        var text = Write("See <link=first>here</link> and <link=second>there</link>");
        text.Alignment = Alignment.TopLeft;
        var rect = text.Transform.Rect;
        var end = text.DrawnSize.X;
        // Takes y downwards from the top edge, while the rectangle's own y grows upwards. With the
        // text at the top left, x is the distance from its beginning.
        string? At(float x, float y = 50) => text.LinkAt(new(rect.X + x, rect.MaxY - y));
        Assert.Null(At(10));
        Assert.Equal("second", At(end - 10));
        Assert.Null(At(end + 10));
        Assert.Null(At(end - 10, 300));
        Assert.Equal("first", At(end * .35f));
        // The same point in screen coordinates: the label is 1000 by 400 around (540, 960), so its
        // left edge is at 40 and 50 below its top is 1160 - 50 = 960 + 150.
        Assert.Equal("second", text.LinkAt(new(540 - 500 + end - 10, 960 + 150), Camera));
    }

    [Theory]
    [InlineData("naïve café\nwords", 1000)]
    [InlineData("a b  c d", 1000)]
    [InlineData("one two three", 300)]
    [InlineData("Wundertütenverkäuferin", 300)]
    [InlineData("ends\n", 1000)]
    public void A_press_on_the_caret_of_a_character_finds_that_character(string content, float width)
    {
        var text = Write(content, width);
        Rect last = default;
        // Includes the index behind the last character. For "ends\n" that caret, number 5, stands
        // on the empty second line.
        for (var i = 0; i <= content.Length; i++)
        {
            var caret = text.CaretAt(i);
            if (i > 0) Assert.True(caret.X > last.X || caret.MaxY < last.MaxY, $"The caret before {i} is not behind the one before.");
            // The end of a wrapped line and the beginning of the next are both before the same character.
            var found = text.IndexAt(new(caret.X, caret.Center.Y));
            Assert.True(found == i, $"{i} became {found}.");
            last = caret;
        }
    }

    [Fact]
    public void Characters_that_a_font_lacks_come_from_the_standard_font()
    {
        var serif = Content.Font("Fonts/Fraunces")!;
        Assert.Same(serif.MainFace(700), serif.FaceFor('A', 700));
        Assert.True(serif.FaceFor('ś', 700).Has('ś'));
        Assert.True(serif.FaceFor('Я', 700).Has('Я'));
        // Weight 900 is expected to end at the same face as weight 800.
        Assert.Same(serif.MainFace(800), serif.FaceFor('漢', 900));   // no font has it: the main face draws its mark for missing characters
    }

    [Fact]
    public void Characters_that_all_fonts_lack_come_from_the_fonts_of_the_system()
    {
        using var fonts = new NunitoAsSystemFont();
        Font.UsesSystem = false;
        // Must be measured while system fonts are off, since it is the size that the found
        // character has to differ from.
        var box = Write("Щ").DrawnSize;   // the size of the mark for a missing character
        Font.UsesSystem = true;
        var text = Write("Щ");
        _ = text.DrawnSize;   // begins the search, which may end at any moment
        // Waits until a search for the character has ended, so that the next measurement does not
        // depend on timing.
        Assert.NotNull(Find('Щ'));
        Assert.NotEqual(box, text.DrawnSize);
        Assert.Null(Find(0xE000));   // a code point for private use, which no font has

        static object? Find(int codepoint) => Task.Run(() => SystemFonts.Search(codepoint)).GetAwaiter().GetResult();
    }
}

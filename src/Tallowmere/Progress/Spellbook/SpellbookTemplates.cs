/*
 * Assembles the object trees of the two spellbook views and hands their parts to the controllers
 * through fields. The full dialog is built under the key in Book, while the pocket edition is made
 * directly under a given parent and returned inactive. Both take their row prefab from Word, whose
 * SpellbookWordSlot gets its content later by a Setup call. Effects and story texts are built
 * inactive, so that they stay hidden until something switches them on.
 */
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.Progress.Spellbook;

/// <summary>Builds the spellbook, which lies open on a table, and its pocket edition for levels.</summary>
static class SpellbookTemplates
{
    public const string Book = "Prefabs/UICommon/Dialogs/SpellbookDialog";

    /// <summary>
    /// The list box in Spellbook repeats this 7 in its height, so both must change together. There
    /// 148 is a cell of 112 plus a gap of 36.
    /// </summary>
    const int WordsOnLeaf = 7;

    /// <summary>
    /// Has two uses: the rings of the full book, at 70% opacity, and the letters of found words in
    /// the pocket edition.
    /// </summary>
    static readonly Color faintInk = Color.Hex("#b99a6c");

    /// <summary>The colour of words that are still to be found. Its contrast is at least 3:1, also on the dark paper near the fold.</summary>
    static readonly Color wantedInk = Color.Hex("#7d5c38");

    /// <summary>
    /// The controller is made first, because parts built after it are stored in its fields or call
    /// its methods when pressed.
    /// </summary>
    [Template(Book)]
    static SceneObject Spellbook()
    {
        var book = PopupFrame.Place<SpellbookController>("Spellbook");
        var popup = book.Object;
        (book.HudVisibility, book.FoundColor, book.NotFoundColor) = (0, Theme.InkBrown, wantedInk);
        var table = popup.Fill("Table").Show(BookArt.Table, catches: true);
        table.Add<FillsView>(static v => v.KeepsPlace = true);
        popup.Box("Title", 0, 826, 640, 140).Show(BookArt.Title);
        popup.Box("Hint", 0, 728, 900, 60).ShowText("Spell these words in any level", Theme.Body, Theme.Cream);
        foreach (var (x, width, height) in new[] { (-62f, 46f, 40f), (0, 56, 62), (60, 42, 46) }) popup.Candle(x, -936, width, height, isLit: true);

        var leaves = popup.Box("Book", 0, 39, 1052, 1250).Show(BookArt.Open);
        book.LayoutGroup = leaves.Box("Words", 4, -5, 880, 7 * 148);
        // Two columns fill the box exactly: 372 + 136 + 372 = 880. With seven rows the open book
        // has room for 14 words; wider cells or gaps would push the second column over the edge.
        book.LayoutGroup.Add<GridLayout>(static g => (g.Rows, g.CellSize, g.Spacing, g.Alignment) = (WordsOnLeaf, new(372, 112), new(136, 36), Alignment.TopLeft));
        // The prefab is as tall as a cell of the grid above, so change the two together.
        book.WordSlotPrefab = Word(112, faintInk.WithAlpha(.7f));
        (book.FlavorTextWords, book.FlavorTextFiller) = (Flavor(leaves), Flavor(leaves));
        book.PageComplete = Complete(leaves);
        leaves.Box("Bookmark", 331, -617, 58, 146).Show(BookArt.Bookmark);
        // Reads the objects from the controller's fields, so this must come after the list and
        // both story texts are assigned. The two texts share a state because they appear together.
        book.WordTextStateSwitch = popup.Add<StateSwitch>(s => s._states =
            [new("WordList", book.LayoutGroup), new("FlavorText", book.FlavorTextWords.Object, book.FlavorTextFiller.Object)]);

        // The number reaches 230 to each side of the middle, and the arrows begin at 390 - 70 =
        // 320, so they do not overlap.
        book.PageText = popup.Box("Page", 0, -730, 460, 90).ShowText("", 64, Theme.Cream, Theme.Serif);
        (book.LeftArrowActive, book.LeftArrowDisabled) = (Arrow(popup, -1), DisabledArrow(popup, -1));
        (book.RightArrowActive, book.RightArrowDisabled) = (Arrow(popup, 1), DisabledArrow(popup, 1));
        book.LeftArrowActive.Press(book, nameof(book.OnLeftArrow)).SfxEtid = "";   // turning a page has a sound of its own
        book.RightArrowActive.Press(book, nameof(book.OnRightArrow)).SfxEtid = "";

        book.Exit(454, 850);
        return popup;
    }

    /// <summary>Builds the pocket edition for levels. It is closed at first.</summary>
    public static SpellbookLiteController MakePocketBook(SceneObject parent)
    {
        var screen = parent.Fill("PocketSpellbook");
        // The colours are weighted the other way round than in the full book: here found words are
        // faint and missing ones get the strong brown. The canvas group is the one that Close
        // fades.
        var book = screen.Add<SpellbookLiteController>(b => (b.CanvasGroup, b.FoundColor, b.NotFoundColor) = (screen.Add<CanvasGroup>(), faintInk, Theme.InkBrown));
        var night = screen.Fill("Night");
        night.Add<Picture>(static p => p.Tint = Color.Hex("#0c0618").WithAlpha(.62f));
        night.Add<FillsView>();
        night.Press(book, nameof(book.Close)).KeepLooks().Dip = 1;

        // Catches touches, so that a tap on the page does not reach the night behind it, which
        // would close the book.
        var cover = screen.Box("Book", 0, -190, 952, 1180).Show(BookArt.Pocket, catches: true);
        cover.Box("Bookmark", -337, -600, 58, 146).Show(BookArt.Bookmark).Transform.MoveToBack();
        cover.Box("Title", 0, 480, 800, 100).ShowText("Words to find", 74, Theme.InkBrown, Theme.Serif);
        cover.Box("Hint", 0, 414, 800, 50).ShowText("Spell them in any level", 36, Theme.FaintBrown, weight: 700);
        var view = cover.Box("Words", 0, -80, 852, 900).Scroll(radius: 20);
        // The height starts at 0 because the grid sets it from its rows through FitsHeight.
        var words = view.Content!.Object.Box("List", 0, 0, 852, 0);
        words.Add<GridLayout>(static g =>
        {
            g.Columns = 2;
            g.CellSize = new(400, 96);
            g.Spacing = new(20, 10);
            g.Alignment = Alignment.Top;
            g.FitsHeight = true;
            // The view ends at -80 - 450 = -530 and the fade begins at -466 + 86 = -380, so the
            // fade covers the lowest 150. This padding lets the last row scroll clear of it.
            g.Padding = new(0, 0, 0, 150);
        });
        // The controller's Setup fills the list through this field, so it must be set before the
        // first call. The height of 96 matches the grid cells.
        book._listController = words.Add<PrefabListController>(static l => l._prefab = Word(96, Color.Hex("#b98742")));
        cover.Box("Fade", 0, -466, 884, 172).Show(BookArt.PocketFade);

        var cross = cover.Box("Close", -20, -26, 100, 104).At(1, 1).Show(Art.Round(Theme.EmberTop, Theme.EmberDeep), catches: true);
        cross.Fill("Cross").Show(Art.Cross);
        cross.Press(book, nameof(book.Close));
        screen.Add<InputCover>(c => c.Escaped = book.Close);
        // Setup fills the list but does not activate the screen, so whoever opens the book must do
        // both.
        screen.SetActive(false);
        return book;
    }

    /// <summary>
    /// Builds the row prefab for both editions, which differ in row height and ring colour. It has
    /// no parent, as it only serves as a pattern for the rows.
    /// </summary>
    static SceneObject Word(float height, Color ring)
    {
        var slot = new SceneObject("Word");
        slot.Transform.Size = new(372, height);
        // Added first, so that the glow lies behind the ring and the letters.
        var ink = slot.Fill("Wet ink").Show(BookArt.WetInk);
        (ink.Transform.OffsetMin, ink.Transform.OffsetMax) = (new(-8, 0), new(0, 0));
        ink.Fill("Sparks").Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Burst = 14;
            p.Rate = 10;
            p.Duration = 1.4f;
            p.CatchesPointer = false;
            (p.Life, p.Speed, p.StartSize, p.StartTint) = (new(.6f, 1.3f), new(20, 110), new(.4f, 1), Color.White);
        });
        ink.Add<Celebration>(c => c._group = ink.Add<CanvasGroup>());
        // Stays off until TryAnimateWord activates it; otherwise new rows would show the effect at
        // once.
        ink.SetActive(false);
        slot.Box("Ring", 40, 0, 56, 56).At(0, .5f).Show(BookArt.Ring, ring);
        // Lies exactly on the ring. The slot hides it for a missing word, which leaves the ring
        // empty.
        var seal = slot.Box("Seal", 40, 0, 56, 56).At(0, .5f).Show(Marks.Seal);
        var word = slot.Fill("Letters");
        (word.Transform.OffsetMin, word.Transform.OffsetMax) = (new(86, 0), new(-2, 0));
        var text = word.ShowText("", 50, Theme.InkBrown, Theme.Serif);
        text.Alignment = Alignment.Left;
        // Part of each row, also in the pocket edition; the slot's Setup decides whether it shows.
        var debug = slot.BigButton("Find", "Find", -60, 0, 110, 70, Art.VioletButton).At(1, .5f);
        return slot.Add<SpellbookWordSlot>(s =>
        {
            (s.Text, s.Checkmark, s.WordCompletePFX, s.DebugCompleteWordBtn) = (text, seal, ink, debug);
            debug.Press(s, nameof(s.DebugCompleteWord));
        }).Object;
    }

    /// <summary>
    /// Both story texts get the same box, and stay hidden until the state switch shows them.
    /// </summary>
    static Text Flavor(SceneObject leaves)
    {
        var text = leaves.Box("Story", 0, 0, 860, 980).ShowText("", Theme.Body, Color.White, Theme.Serif, 700);
        text.Object.SetActive(false);
        return text;
    }

    /// <summary>Builds the effect for a complete page: a golden border, and falling sparks.</summary>
    static SceneObject Complete(SceneObject leaves)
    {
        // Larger than the leaves by 6 each way, so the border stands out by 3 on each side.
        var rim = leaves.Box("Complete", 0, 0, 1058, 1256).Show(BookArt.GoldRim);
        rim.Box("Shower", 0, 590, 940, 20).Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Burst = 40;
            p.Rate = 60;
            p.Duration = 2;
            p.CatchesPointer = false;
            (p.Life, p.Speed, p.Direction, p.Gravity) = (new(1.2f, 2.4f), new(40, 260), new(200, 340), new(0, -260));
            (p.StartSize, p.StartTint) = (new(.5f, 1.4f), Color.White);
        });
        rim.Add<Celebration>(c => (c._group, c._seconds) = (rim.Add<CanvasGroup>(), 3));
        rim.SetActive(false);
        return rim;
    }

    /// <summary>
    /// The side is -1 for left and 1 for right; it mirrors the position.
    /// </summary>
    static SceneObject Arrow(SceneObject popup, int side) => Arrow(popup, side, "Turn", Art.Round(Theme.GoldTop, Theme.GoldLow), Theme.LitBrown, catches: true);

    /// <summary>
    /// Takes the same place as the active arrow, so the controller should show one of the two at a
    /// time. It catches no touches and gets no press handler.
    /// </summary>
    static SceneObject DisabledArrow(SceneObject popup, int side) => Arrow(popup, side, "End", Art.Round(Theme.Dim, Theme.DimLow), Theme.FaintCream.WithAlpha(.5f), catches: false);

    static SceneObject Arrow(SceneObject popup, int side, string name, Sprite face, Color ink, bool catches)
    {
        var arrow = popup.Box(name, side * 390, -730, 140, 146).Show(face, catches: catches);
        var sign = arrow.Box("Sign", side * 3, 3, 66, 66).Show(Art.Back, ink);
        // The picture points left, so the right arrow needs half a turn.
        if (side > 0) sign.Transform.LocalAngle = 180;
        return arrow;
    }
}

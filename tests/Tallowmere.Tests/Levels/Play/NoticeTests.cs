/*
 * Checks when and where short texts appear during a level, and how they give way to spelled words.
 * A word and a text share the sky above the board: IsSkyTaken tells that a word is there, and
 * Layer.IsPlaying that any moment is still running. The tests show texts through the same calls as
 * the game, let time pass, and read these two values or the badge of the spellbook, which waits
 * for its text.
 */
using System.Numerics;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Levels.Play;

public sealed class NoticeTests : MomentTest
{
    LevelMoments Moments => Screen._moments;

    [Fact]
    public void A_notice_appears_only_after_the_accepted_word_has_left_its_place()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell("FLAME");
        var flyout = UI.ShowFlyoutText("new", Vector3.Zero, FlyoutGroup.Unique)!;
        Assert.False(flyout._text!.Enabled);   // the sky above the board shows it instead
        Assert.True(Moments.IsSkyTaken);
        Milliseconds(700);
        Assert.False(Moments.IsSkyTaken);
        Milliseconds(1500);
        // The sky has been free for 1.5 seconds, so what still plays is the text that had waited.
        Assert.True(Layer.IsPlaying);
        Milliseconds(400);
        Assert.False(Layer.IsPlaying);
    }

    [Fact]
    public void An_accepted_word_ends_a_text_that_is_shown()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        UI.ShowFlyoutText("new", Vector3.Zero, FlyoutGroup.Unique);
        Milliseconds(300);
        Spell("CLAM");
        Milliseconds(900);
        // A text that had only been put off would still play now, as in the test above. The word
        // must have ended it.
        Assert.False(Layer.IsPlaying);
    }

    [Fact]
    public void A_text_that_waits_for_a_word_also_waits_for_the_next_one()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell("LAME");
        UI.ShowFlyoutText("new", Vector3.Zero, FlyoutGroup.Unique);
        Milliseconds(100);
        Spell("CLAM");
        Milliseconds(900);
        // The word alone would be done by now, as the test before shows. A free sky and a playing
        // layer therefore mean that the text has begun.
        Assert.Equal((false, true), (Moments.IsSkyTaken, Layer.IsPlaying));
    }

    [Fact]
    public void The_badge_of_the_spellbook_appears_when_the_text_has_flown_there()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        var page = App.WordCollectionManager.GetCollectedPages()[0].ModelId!;
        var badge = Moments._book._notif!.Object;
        Moments._book.Object.SetActive(true);
        Assert.False(badge.IsActiveSelf);
        // The page counts as unseen from here on, but the badge has to wait until the text
        // arrives, between 1.8 and 2.1 seconds later.
        App.WordCollectionManager.SetPageUnseen(page, 1);
        App.WordCollectionManager.ShowWordCompleteFlyoutText();
        Milliseconds(1800);
        Assert.False(badge.IsActiveSelf);
        Milliseconds(300);
        Assert.True(badge.IsActiveSelf);
    }

    [Fact]
    public void A_text_that_still_waits_when_the_level_ends_is_dropped()
    {
        Begin("e_rules_words", ["FLAME", "CHAND", "TEALR"], ("oneStar", 5), ("wordsLeft", 1));
        var badge = Moments._book._notif!.Object;
        Moments._book.Object.SetActive(true);
        Spell("FLAME");   // a word of the spellbook, which is announced by a text
        Assert.False(badge.IsActiveSelf);
        Until(() => Screen.GameOver);
        Milliseconds(40);
        // The word still holds the sky, so the text cannot have had its turn when the badge
        // appears.
        Assert.True(Moments.IsSkyTaken);
        Assert.True(badge.IsActiveSelf);   // the badge no longer waits for the text
    }

    [Fact]
    public void After_the_board_has_scrolled_texts_appear_beside_the_spellbook()
    {
        const float width = 860;
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Moments._book.Object.SetActive(true);
        var ribbon = Moments.Ribbon.Transform;
        ribbon.AnchoredPosition = new(0, 452);
        Assert.Equal(Layer.PlaceOf(Moments._sky).X, Moments.PlaceNotice(width).X);
        ribbon.AnchoredPosition = new(0, 590);
        var book = Layer.PlaceOf(Moments._book.Transform).X + Moments._book.Transform.Size.X / 2;
        // The left edge of the text has to lie 1 to 40 units right of the book. If the book ended
        // at 100, a text 860 wide would need its centre between 531 and 570.
        Assert.InRange(Moments.PlaceNotice(width).X - width / 2, book + 1, book + 40);
    }

    [Fact]
    public void Outside_levels_a_text_appears_at_the_requested_place()
    {
        // No level has begun here, so no sky can take the text over and it shows itself.
        var flyout = UI.ShowFlyoutText("-10", Vector3.Zero)!;
        Assert.True(flyout._text!.Enabled);
    }
}

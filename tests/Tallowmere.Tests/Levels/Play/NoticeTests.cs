using System.Numerics;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Levels.Play;

public sealed class NoticeTests : MomentTest
{
    LevelMoments Moments => Screen._moments;

    [Fact]
    public void A_text_about_a_word_waits_until_that_has_left_the_sky()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell("FLAME");
        var flyout = UI.ShowFlyoutText("new", Vector3.Zero, FlyoutGroup.Unique)!;
        Assert.False(flyout._text!.Enabled);   // it is read in the sky
        Assert.True(Moments.IsSkyTaken);
        Milliseconds(700);
        Assert.False(Moments.IsSkyTaken);
        Milliseconds(1500);
        Assert.True(Layer.IsPlaying);
        Milliseconds(400);
        Assert.False(Layer.IsPlaying);
    }

    [Fact]
    public void The_badge_of_the_spellbook_rises_when_the_text_has_flown_there()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        var page = App.WordCollectionManager.GetCollectedPages()[0].ModelId!;
        var badge = Moments._book._notif!.Object;
        Moments._book.Object.SetActive(true);
        Assert.False(badge.IsActiveSelf);
        App.WordCollectionManager.SetPageUnseen(page, 1);
        App.WordCollectionManager.ShowWordCompleteFlyoutText();
        Milliseconds(1800);
        Assert.False(badge.IsActiveSelf);
        Milliseconds(300);
        Assert.True(badge.IsActiveSelf);
    }

    [Fact]
    public void A_text_that_still_waits_when_the_level_ends_is_left_out()
    {
        Begin("e_rules_words", ["FLAME", "CHAND", "TEALR"], ("oneStar", 5), ("wordsLeft", 1));
        var badge = Moments._book._notif!.Object;
        Moments._book.Object.SetActive(true);
        Spell("FLAME");   // it stands in the spellbook
        Assert.False(badge.IsActiveSelf);
        Until(() => Screen.GameOver);
        Milliseconds(40);
        Assert.True(Moments.IsSkyTaken);
        Assert.True(badge.IsActiveSelf);   // it does not wait for the text any more
    }

    [Fact]
    public void Above_a_board_that_has_scrolled_a_text_makes_room_for_the_spellbook()
    {
        const float width = 860;
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Moments._book.Object.SetActive(true);
        var ribbon = Moments.Ribbon.Transform;
        ribbon.AnchoredPosition = new(0, 452);
        Assert.Equal(Moments.Sky.X, Moments.PlaceNotice(width).X);
        ribbon.AnchoredPosition = new(0, 590);
        var book = Layer.PlaceOf(Moments._book.Transform).X + Moments._book.Transform.Size.X / 2;
        Assert.InRange(Moments.PlaceNotice(width).X - width / 2, book + 1, book + 40);
    }

    [Fact]
    public void Outside_levels_a_text_stays_where_it_was_asked_for()
    {
        var flyout = UI.ShowFlyoutText("-10", Vector3.Zero)!;
        Assert.True(flyout._text!.Enabled);
    }
}

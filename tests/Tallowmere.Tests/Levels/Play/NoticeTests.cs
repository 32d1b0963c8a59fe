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
    public void Outside_levels_a_text_stays_where_it_was_asked_for()
    {
        var flyout = UI.ShowFlyoutText("-10", Vector3.Zero)!;
        Assert.True(flyout._text!.Enabled);
    }
}

using Quarro.Metrics.Notifications;
using Tallowmere.App;

namespace Tallowmere.Tests.App.Notifications;

/// <summary>Tests push messages in the whole game.</summary>
public sealed class PushedMessageTests : StartTest
{
    static ReceivedNotification Message(int id) => new()
    {
        Id = id, Title = "Maud", Text = $"Message {id}", UserData = new() { ["sendkey"] = "k", ["pn_campaign_id"] = "dusk", ["pn_template_id"] = "3" },
    };

    [Fact]
    public void A_tapped_message_is_counted_once_whether_it_starts_the_game_or_arrives_during_play()
    {
        var counts = new SentCounts();
        Begin();
        Until(() => App.SocialEngine is not null);
        PushPlugin.Click(Message(7));
        PushPlugin.Click(Message(-1));
        var seen = App.PackageProvider!.AppStartNotifs.Count;
        Assert.Equal("play", Load());
        Assert.Equal((2, 0), (seen, App.PackageProvider.AppStartNotifs.Count));

        AppManager.data = counts.Data;
        PushPlugin.Click(Message(7));   // already counted while the game was loading
        PushPlugin.Click(Message(8));
        App.Restart();
        Load();
        AppManager.data = counts.Data;
        PushPlugin.Click(Message(8));
        PushPlugin.Click(Message(9));
        Assert.Equal(["game 1 pn_tapped,dusk,3,,Message 8", "game 1 pn_tapped,dusk,3,,Message 9"], counts.Sent.Where(static count => count.Contains("pn_")));
    }
}

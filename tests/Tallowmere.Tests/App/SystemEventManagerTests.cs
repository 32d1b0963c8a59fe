using Quarro.Core.Tests;
using Tallowmere.App.Events;

namespace Tallowmere.Tests.App;

public class SystemEventManagerTests : GameTest
{
    readonly List<string> heard = [];

    SystemEventManager bus => App.SystemEventManager;

    void Hear(SystemEvent e) => heard.Add($"{e.EventType}:{e.Data}");

    [Fact]
    public void Events_are_delivered_on_the_next_frame_in_the_order_raised()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Hear);
        bus.Subscribe(SystemEventType.OnCounterSet, Hear);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L1");
        bus.RaiseEvent(SystemEventType.OnShopOpened);   // nobody listens
        bus.RaiseEvent(SystemEventType.OnCounterSet, 5);
        Assert.Empty(heard);
        Frames(2);
        Assert.Equal(["OnLevelStarted:L1", "OnCounterSet:5"], heard);
    }

    [Fact]
    public void What_listeners_raise_comes_after_everything_that_was_waiting()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => bus.RaiseEvent(SystemEventType.OnSoundToggled));
        bus.Subscribe(SystemEventType.OnMusicToggled, Hear);
        bus.Subscribe(SystemEventType.OnSoundToggled, Hear);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        bus.RaiseEvent(SystemEventType.OnMusicToggled);
        bus.ProcessSystemEvents();
        Assert.Equal(["OnMusicToggled:", "OnSoundToggled:"], heard);
    }

    [Fact]
    public void Listeners_that_come_or_go_during_an_event_do_so_from_the_next_one_on()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Swap);
        bus.Subscribe(SystemEventType.OnLevelStarted, Leaving);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, 1);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, 2);
        bus.ProcessSystemEvents();
        Assert.Equal(["leaving 1", "coming 2"], heard);

        void Swap(SystemEvent e)
        {
            if (e.Data is not 1) return;
            bus.Unsubscribe(SystemEventType.OnLevelStarted, Leaving);
            bus.Subscribe(SystemEventType.OnLevelStarted, Coming);
        }
        void Leaving(SystemEvent e) => heard.Add($"leaving {e.Data}");
        void Coming(SystemEvent e) => heard.Add($"coming {e.Data}");
    }

    [Fact]
    public void One_unsubscription_takes_back_one_subscription()
    {
        bus.Unsubscribe(SystemEventType.OnQuestsOpened, Hear);
        for (var i = 0; i < 2; i++) bus.Subscribe(SystemEventType.OnQuestsOpened, Hear);
        bus.Unsubscribe(SystemEventType.OnQuestsOpened, Hear);
        bus.RaiseEvent(SystemEventType.OnQuestsOpened);
        bus.ProcessSystemEvents();
        Assert.Single(heard);
    }

    [Fact]
    public void A_failing_listener_is_logged_and_does_not_keep_the_others_from_hearing()
    {
        using var log = new CapturedLog();
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => throw new InvalidOperationException("broken"));
        bus.Subscribe(SystemEventType.OnLevelStarted, Hear);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L1");
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L2");
        bus.ProcessSystemEvents();
        Assert.Equal(["OnLevelStarted:L1", "OnLevelStarted:L2"], heard);
        Assert.Equal(2, log.Messages.Count(static line => line.StartsWith("Caught exception raising System Event OnLevelStarted, stack=System.InvalidOperationException: broken", StringComparison.Ordinal)));
    }

    [Fact]
    public void After_the_shut_down_nothing_is_left_to_deliver()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Hear);
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => bus.Shutdown());   // also in the middle of a delivery
        bus.Subscribe(SystemEventType.OnLevelStarted, Hear);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        Frames(1);
        Assert.Single(heard);
    }
}

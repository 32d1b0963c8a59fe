using Quarro.Core.Tests;
using Tallowmere.App.Events;

namespace Tallowmere.Tests.App;

public class SystemEventManagerTests : GameTest
{
    readonly List<string> received = [];

    SystemEventManager bus => App.SystemEventManager;

    void Receive(SystemEvent e) => received.Add($"{e.EventType}:{e.Data}");

    [Fact]
    public void Events_are_delivered_on_the_next_frame_in_the_order_raised()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Receive);
        bus.Subscribe(SystemEventType.OnCounterSet, Receive);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L1");
        bus.RaiseEvent(SystemEventType.OnShopOpened);   // has no listener
        bus.RaiseEvent(SystemEventType.OnCounterSet, 5);
        Assert.Empty(received);
        Frames(2);
        Assert.Equal(["OnLevelStarted:L1", "OnCounterSet:5"], received);
    }

    [Fact]
    public void Events_raised_by_listeners_are_delivered_after_those_already_queued()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => bus.RaiseEvent(SystemEventType.OnSoundToggled));
        bus.Subscribe(SystemEventType.OnMusicToggled, Receive);
        bus.Subscribe(SystemEventType.OnSoundToggled, Receive);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        bus.RaiseEvent(SystemEventType.OnMusicToggled);
        bus.ProcessSystemEvents();
        Assert.Equal(["OnMusicToggled:", "OnSoundToggled:"], received);
    }

    [Fact]
    public void Adding_or_removing_a_listener_during_an_event_takes_effect_with_the_next_event()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Swap);
        bus.Subscribe(SystemEventType.OnLevelStarted, Removed);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, 1);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, 2);
        bus.ProcessSystemEvents();
        Assert.Equal(["removed 1", "added 2"], received);

        void Swap(SystemEvent e)
        {
            if (e.Data is not 1) return;
            bus.Unsubscribe(SystemEventType.OnLevelStarted, Removed);
            bus.Subscribe(SystemEventType.OnLevelStarted, Added);
        }
        void Removed(SystemEvent e) => received.Add($"removed {e.Data}");
        void Added(SystemEvent e) => received.Add($"added {e.Data}");
    }

    [Fact]
    public void Unsubscribing_once_removes_only_one_of_two_equal_subscriptions()
    {
        bus.Unsubscribe(SystemEventType.OnQuestsOpened, Receive);
        for (var i = 0; i < 2; i++) bus.Subscribe(SystemEventType.OnQuestsOpened, Receive);
        bus.Unsubscribe(SystemEventType.OnQuestsOpened, Receive);
        bus.RaiseEvent(SystemEventType.OnQuestsOpened);
        bus.ProcessSystemEvents();
        Assert.Single(received);
    }

    [Fact]
    public void A_failing_listener_is_logged_and_the_others_still_receive_the_event()
    {
        using var log = new CapturedLog();
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => throw new InvalidOperationException("broken"));
        bus.Subscribe(SystemEventType.OnLevelStarted, Receive);
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L1");
        bus.RaiseEvent(SystemEventType.OnLevelStarted, "L2");
        bus.ProcessSystemEvents();
        Assert.Equal(["OnLevelStarted:L1", "OnLevelStarted:L2"], received);
        Assert.Equal(2, log.Messages.Count(static line => line.StartsWith("Caught exception raising System Event OnLevelStarted, stack=System.InvalidOperationException: broken", StringComparison.Ordinal)));
    }

    [Fact]
    public void Shutting_down_removes_all_listeners_and_queued_events()
    {
        bus.Subscribe(SystemEventType.OnLevelStarted, Receive);
        bus.Subscribe(SystemEventType.OnLevelStarted, _ => bus.Shutdown());   // also in the middle of a delivery
        bus.Subscribe(SystemEventType.OnLevelStarted, Receive);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        bus.RaiseEvent(SystemEventType.OnLevelStarted);
        Frames(1);
        Assert.Single(received);
    }
}

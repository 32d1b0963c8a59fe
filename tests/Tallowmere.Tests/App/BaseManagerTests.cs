/*
 * Tests what a manager inherits from BaseManager, by way of the small Busy class, which opens
 * ToggleLoadingOverlay to the tests. A request for the overlay is carried out on the next frame,
 * and Shutdown both withdraws it and makes the manager invalid.
 */
using Tallowmere.App;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class BaseManagerTests : GameTest
{
    readonly Busy busy;

    public BaseManagerTests() : base(hasLayers: true) => busy = Manager<Busy>();

    [Fact]
    public void A_manager_can_show_the_waiting_overlay_until_it_shuts_down()
    {
        busy.ShowOverlay(true);
        Assert.False(IsWaiting);
        Frames(1);
        Assert.True(IsWaiting);

        busy.ShowOverlay(true);
        busy.ShowOverlay(false);   // the last call in a frame counts
        Frames(60);
        Assert.False(IsWaiting);

        busy.ShowOverlay(true);
        Frames(1);
        // This request is still pending when the manager shuts down and must not bring the overlay
        // back.
        busy.ShowOverlay(true);
        busy.Shutdown();
        Frames(60);
        Assert.False(IsWaiting);
    }

    [Fact]
    public void A_manager_is_invalid_after_its_shutdown()
    {
        Assert.True(busy.CheckValidWithError(out _));
        busy.Shutdown();
        Assert.False(busy.CheckValidWithError(out var error));
        Assert.Equal($"{typeof(Busy)} not in valid state", error.Message);
        // Being initialized outlasts the shutdown, so validity has to be asked for separately.
        Assert.True(busy.IsInitialized);
    }

    bool IsWaiting => Scene.Find<LoadingOverlayController>() is { IsOpen: true };

    sealed class Busy : BaseManager
    {
        public void ShowOverlay(bool wait) => ToggleLoadingOverlay(wait);
    }
}

using Tallowmere.App;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class BaseManagerTests : GameTest
{
    readonly Busy busy;

    public BaseManagerTests() : base(hasLayers: true) => busy = Manager<Busy>();

    [Fact]
    public void A_manager_can_make_the_player_wait()
    {
        busy.Wish(true);
        Assert.False(IsWaiting);
        Frames(1);
        Assert.True(IsWaiting);

        busy.Wish(true);
        busy.Wish(false);   // the last wish counts
        Frames(60);
        Assert.False(IsWaiting);

        busy.Wish(true);
        Frames(1);
        busy.Wish(true);
        busy.Shutdown();
        Frames(60);
        Assert.False(IsWaiting);
    }

    [Fact]
    public void A_manager_says_whether_it_is_in_use()
    {
        Assert.True(busy.CheckValidWithError(out _));
        busy.Shutdown();
        Assert.False(busy.CheckValidWithError(out var error));
        Assert.Equal($"{typeof(Busy)} not in valid state", error.Message);
        Assert.True(busy.IsInitialized);
    }

    bool IsWaiting => Scene.Find<LoadingOverlayController>() is { IsOpen: true };

    sealed class Busy : BaseManager
    {
        public void Wish(bool wait) => ToggleLoadingOverlay(wait);
    }
}

using Tallowmere.App;

namespace Tallowmere.Tests.App;

public sealed class LoadingTests : StartTest
{
    [Fact]
    public void A_new_player_is_led_through_all_steps()
    {
        Begin();
        var seen = new List<string>();
        App.LoadingProgress += (progress, step) => seen.Add(FormattableString.Invariant($"{progress * 12:0} {step}"));
        App.AssetsLoaded += () => seen.Add("assets");
        App.PlayerLoaded += () => seen.Add("player");
        App.LoadingComplete += () => seen.Add("complete");
        Until(() => !App.IsLoading);
        Assert.Equal(
            ["2 Data Services", "3 Notifs", "4 Assets", "assets", "5 Checking for updates", "7 Compliance", "8 Fetch Varo Data", "9 PID", "10 Words", "11 Player Data", "player", "12 Almost There", "complete"],
            seen);
        Assert.True(App.IsValid && App.GetPlayerId() is not null);
    }
}

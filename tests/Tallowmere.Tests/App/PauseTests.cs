/*
 * Sends a loaded game into pauses and checks what it saves, what it reports and when it begins
 * anew. The constructor brings the game into play, so each test starts from there, and restarts
 * counts the reloads that follow. Long pauses are made by moving the test clock, while lost saves
 * run into the real patience of the services.
 */
using Tallowmere.Account.Privacy;
using Tallowmere.Backend;
using Tallowmere.Progress.Save;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.App;

public sealed class PauseTests : StartTest
{
    readonly WallClock clock = new() { Time = DateTime.UtcNow - DateTime.UnixEpoch };
    int restarts;

    /// <summary>
    /// The handler is added after loading, so that only later reloads count. The short patience
    /// lets a save without an answer fail after a second.
    /// </summary>
    public PauseTests()
    {
        TimeStamp.Clock = clock;
        Address = Address with { Patience = TimeSpan.FromSeconds(1) };
        Begin();
        Load();
        App.AppReloadStart += () => restarts++;
    }

    /// <summary>
    /// The limit of twelve hours is included: exactly 12 h restarts the game, 11.9 h does not.
    /// </summary>
    [Theory]
    [InlineData(11.9, 0)]
    [InlineData(12, 1)]
    public void After_a_long_pause_the_game_begins_anew(double hours, int expected)
    {
        Pause(TimeSpan.FromHours(hours).TotalSeconds);
        Assert.Equal(expected, restarts);
        Load();
        Assert.True(App.IsValid);
    }

    [Fact]
    public void The_player_is_saved_whatever_becomes_of_a_manager()
    {
        // Throws at each pause and is registered before the listener. The listener must still hear
        // both calls, and the player must still be saved locally.
        App.RegisterManager(App.Object.Add<Moody>());
        var last = App.RegisterManager(App.Object.Add<Listener>());
        App.Context.ShouldSave = true;
        Scene.Pause(true);
        Assert.False(App.Context.ShouldSaveLocal);
        Assert.True(Preferences.Current.HasKey(ContextManager.BlobKey));
        Scene.Pause(false);
        Assert.Equal([true, false], last.Heard);
    }

    [Fact]
    public void A_player_without_news_is_no_lost_save()
    {
        Until(() => !App.PlayerDataManager.IsSaving);
        // With no save under way and nothing to store, neither the pause nor the end of the game
        // may log anything about saving.
        App.Context.ShouldSaveLocal = false;
        using var log = new CapturedEngineLog();
        Scene.Pause(true);
        App.Object.DestroyNow();
        Assert.DoesNotContain(log.Texts, static text => text.Contains("save", StringComparison.OrdinalIgnoreCase));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // it turns out when the player is back
    public void A_save_that_got_lost_during_the_pause_makes_the_game_begin_anew(bool isLate)
    {
        Until(() => !App.PlayerDataManager.IsSaving);
        // The server never answers this save, so it ends by timeout. If that happens during the
        // pause, coming back restarts at once; if the player is back before, a popup tells it and
        // its button restarts.
        Server.Faults.Plan(Fault.NoAnswer, "blob/Player");
        App.Context.ShouldSave = true;
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Assert.True(App.PlayerDataManager.IsSaving);
        Scene.Pause(true);
        if (isLate) Scene.Pause(false);
        Until(() => !App.PlayerDataManager.IsSaving);
        Assert.True(App.PlayerDataManager.DidTimeoutDuringPause);
        if (isLate)
        {
            // The popup opens in a frame of the running game, so one has to pass before it can be
            // found.
            Frame();
            Assert.Contains("SaveTimeout", Scene.Find<SimpleMessageModalController>()!._mainText.Content);
            Scene.Find<SimpleMessageModalController>()!.OnBtn();
        }
        else Scene.Pause(false);
        Assert.Equal(1, restarts);
        Assert.Equal("play", Load());
    }

    void Pause(double seconds)
    {
        Scene.Pause(true);
        clock.Time += TimeSpan.FromSeconds(seconds);
        Scene.Pause(false);
    }

    sealed class Moody : ComplianceManager
    {
        public override void OnPause(bool paused) => throw new InvalidOperationException("not now");
    }

    sealed class Listener : ComplianceManager
    {
        public readonly List<bool> Heard = [];

        public override void OnPause(bool paused) => Heard.Add(paused);
    }
}

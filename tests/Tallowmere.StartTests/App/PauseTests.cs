using Quarro.Core.Tests;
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

    public PauseTests()
    {
        TimeStamp.Clock = clock;
        Begin();
        Load();
        App.AppReloadStart += () => restarts++;
    }

    [Theory]
    [InlineData(11.9, 0)]
    [InlineData(12, 1)]
    public void The_game_restarts_after_a_pause_of_12_hours(double hours, int expected)
    {
        Pause(TimeSpan.FromHours(hours).TotalSeconds);
        Assert.Equal(expected, restarts);
        Load();
        Assert.True(App.IsValid);
    }

    [Fact]
    public void A_pause_saves_the_player_and_reaches_the_other_managers_even_if_one_fails()
    {
        App.RegisterManager(App.Object.Add<FailingManager>());
        var last = App.RegisterManager(App.Object.Add<RecordingManager>());
        App.Context.ShouldSave = true;
        Scene.Pause(true);
        Assert.False(App.Context.ShouldSaveLocal);
        Assert.True(Preferences.Current.HasKey(ContextManager.BlobKey));
        Scene.Pause(false);
        Assert.Equal([true, false], last.Pauses);
    }

    [Fact]
    public void A_window_that_loses_the_focus_saves_changes_once_and_the_game_goes_on()
    {
        Until(() => !App.PlayerDataManager.IsSaving);
        App.Context.ShouldSave = true;
        LoseFocus();
        Until(() => !App.Context.ShouldSaveLocal);
        Assert.False(Scene.Clock.IsPaused);

        Preferences.Current.DeleteKey(ContextManager.BlobKey);
        LoseFocus();
        App.Context.FinishWriting();
        Assert.False(Preferences.Current.HasKey(ContextManager.BlobKey));

        void LoseFocus()
        {
            Scene.HasFocus = true;
            Frame();
            Scene.HasFocus = false;
            Frame();
        }
    }

    [Fact]
    public void Without_changes_to_save_a_pause_and_the_exit_log_no_failed_save()
    {
        Until(() => !App.PlayerDataManager.IsSaving);
        App.Context.ShouldSaveLocal = false;
        using var log = new CapturedEngineLog();
        Scene.Pause(true);
        App.Object.DestroyNow();
        Assert.DoesNotContain(log.Texts, static text => text.Contains("save", StringComparison.OrdinalIgnoreCase));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // the upload times out after the end of the pause
    public void An_upload_that_times_out_because_of_a_pause_restarts_the_game(bool isLate)
    {
        Until(() => !App.PlayerDataManager.IsSaving);
        using var time = new KitClock { Now = DateTime.UtcNow };
        Server.Faults.Plan(Fault.NoAnswer, "blob/Player");
        App.Context.ShouldSave = true;
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Assert.True(App.PlayerDataManager.IsSaving);
        Until(() => Server.Faults.IsOver);   // the upload has arrived, and will not be answered
        Scene.Pause(true);
        if (isLate) Scene.Pause(false);
        time.Pass(Address.Timeout.TotalSeconds);
        Until(() => !App.PlayerDataManager.IsSaving);
        Assert.True(App.PlayerDataManager.DidTimeoutDuringPause);
        if (isLate)
        {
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

    sealed class FailingManager : ComplianceManager
    {
        public override void OnPause(bool paused) => throw new InvalidOperationException("not now");
    }

    sealed class RecordingManager : ComplianceManager
    {
        public readonly List<bool> Pauses = [];

        public override void OnPause(bool paused) => Pauses.Add(paused);
    }
}

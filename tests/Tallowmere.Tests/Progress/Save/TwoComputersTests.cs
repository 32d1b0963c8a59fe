/*
 * Plays one player against the stored save, with the running game as one computer and a direct
 * upload as the other. The constructor starts and loads the game; the tests then change the state,
 * provoke a save and read the result back from storage. Until drives each wait, so a step goes on
 * only when its condition holds.
 */
using System.Text;
using Quarro.Qdk.Services.Common;
using Tallowmere.Progress;
using Tallowmere.Progress.Save;
using Tallowmere.Tests.App;
using Tallowmere.UI.Popups;

namespace Tallowmere.Tests.Progress.Save;

/// <summary>One player, who plays on two computers in turn.</summary>
public sealed class TwoComputersTests : StartTest
{
    PlayerState State => App.Context.Player!;

    Pid Player => App.GetPlayerId()!.Value;

    public TwoComputersTests()
    {
        Begin();
        Load();
        // Lets a save begun by loading finish, so that no test starts with one under way.
        Until(() => !App.PlayerDataManager.IsSaving);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // the window was minimised
    public void What_was_won_last_is_uploaded_before_the_program_ends(bool isPaused)
    {
        State.SetCounter("stars", 3);
        Scene.Pause(isPaused);
        Scene.Finish(TimeSpan.FromHours(1), static () => TimeSpan.FromMilliseconds(1));
        // Resumed only once Finish has returned, so the paused case covers the whole of Finish.
        Scene.Pause(false);
        Assert.Equal(3, Uploaded().GetCounter("stars"));
    }

    [Fact]
    public void Whoever_has_played_on_elsewhere_is_told_so_and_restarts()
    {
        State.SetCounter("stars", 1);
        // The order makes the conflict: this computer has 1 star not yet uploaded when the save
        // with 5 arrives. Its own upload must then end in the message, and after the restart 5
        // counts, not 1.
        PlayElsewhere(stars: 5);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
        var message = Scene.Find<SimpleMessageModalController>()!;
        Assert.Equal(App.LocalizationManager.Localize("played_elsewhere_body"), message._mainText.Content);
        message.OnBtn();
        Assert.Equal("play", Load());
        Assert.Equal(5, State.GetCounter("stars"));
    }

    /// <summary>Uploads a newer save, as another computer would.</summary>
    void PlayElsewhere(int stars)
    {
        var (there, player) = (Uploaded(), App.PlayerDataManager);
        // Puts the copy's Sid well ahead of the one just read, which makes it the newer save.
        there.Sid += 100;
        there.SetCounter("stars", stars);
        var blob = new PlayerBlob { Data = Encoding.UTF8.GetBytes(JsonUtils.SerializeAsString(there)) };
        // Goes past PlayerDataManager straight to the storage service, with the CAS value that the
        // manager last held.
        var sent = App.SocialEngine!.Storage!.Service.SaveBlob(new(Player, "Player"), JsonUtils.SerializeAsString(blob), player.LastBlobCas, isPrivate: false, ttl: null);
        Until(() => sent.IsCompleted);
        Assert.True(sent.Result.IsSuccessful);
    }

    /// <summary>
    /// Fetches the blob from storage instead of looking at State, so the tests see what really
    /// arrived there. It expects a save to exist.
    /// </summary>
    PlayerState Uploaded()
    {
        var save = App.PlayerDataManager.GetBlobAsync(Player);
        Until(() => save.IsCompleted);
        return App.Context.DeserializePlayerState(save.Result.Blob!)!;
    }
}

using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.Progress.Save;
using Vessel;

namespace Tallowmere.Tests.App;

[Collection(nameof(GameCollection))]
public class GameSceneTests
{
    [Fact]
    public void The_readers_are_rehearsed_to_the_end() => Preparations.RehearseReaders();   // nobody would see it fail

    [Fact]
    public void A_game_without_services_can_begin_anew()
    {
        Preferences.Current = new();
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        using var scene = new Scene();
        var (app, isComplete) = (GameScene.Enter(scene), false);
        app.LoadingComplete += () => isComplete = true;
        app.Restart();
        while (app.IsLoading) scene.Step(TimeSpan.FromSeconds(.1));
        Assert.True(isComplete);
    }

    [Theory]
    [InlineData("no envelope")]
    [InlineData("{\"data\":\"e30=\",\"compressed\":true}")]
    public void A_saved_player_that_cannot_be_read_is_kept(string text)
    {
        Preferences.Current = new();
        Preferences.Current.SetString(ContextManager.BlobKey, text);
        using var scene = new Scene();
        GameScene.Enter(scene);
        Assert.True(AppManager.singleton.Context.IsLoaded);
        Assert.Equal(text, Preferences.Current.GetString("playerBlob_unreadable"));
        Assert.NotEqual(text, Preferences.Current.GetString(ContextManager.BlobKey));
    }
}

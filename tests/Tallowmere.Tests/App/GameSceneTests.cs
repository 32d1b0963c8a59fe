using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.Progress.Save;
using Vessel;

namespace Tallowmere.Tests.App;

[Collection(nameof(GameCollection))]
public class GameSceneTests
{
    [Fact]
    public void Warming_up_the_readers_does_not_fail() => Preparations.WarmUpReaders();   // the game runs this in a task whose exceptions are not observed

    [Fact]
    public void A_game_without_services_can_restart()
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
    public void An_unreadable_saved_player_is_set_aside(string text)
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

/*
 * Starts the whole game in a scene of its own, without services, and tests what must hold at the
 * very beginning: a restart completes, a damaged save does not stop the game, and sliding a screen
 * too early fails with a clear message. Preferences and the application object are static, so the
 * class belongs to a collection, whose tests xunit does not run side by side.
 */
using System.Reflection;
using System.Runtime.Loader;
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
        // The terms count as accepted, so that loading does not wait for the player's answer.
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        using var scene = new Scene();
        var (app, isComplete) = (GameScene.Enter(scene), false);
        // Subscribed before the restart so that the event cannot be missed.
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
        // The old text is kept unchanged under a second key, because the new player's save takes
        // its place under the first.
        Assert.Equal(text, Preferences.Current.GetString("playerBlob_unreadable"));
        Assert.NotEqual(text, Preferences.Current.GetString(ContextManager.BlobKey));
    }

    /// <summary>Loads the game's assembly a second time, since its static application object stays set once a test has created it.</summary>
    [Fact]
    public void Screens_cannot_slide_before_the_application_exists()
    {
        var copy = new AssemblyLoadContext(null, isCollectible: true);
        var game = copy.LoadFromAssemblyPath(typeof(AppManager).Assembly.Location);
        // The types of the second copy differ from those compiled against here, so the methods are
        // found by name and called through reflection.
        var slides = game.GetType(typeof(AppManager).FullName!)!.GetMethods().Where(static method => method.Name is nameof(AppManager.TransitionSceneObject)).ToList();
        // The count keeps the loop from passing because it found nothing.
        Assert.Equal(2, slides.Count);
        foreach (var slide in slides)
        {
            // The arguments are all empty, so the check for the application has to come before
            // their first use. Invoke wraps the failure, which is why the inner exception is
            // examined.
            var failure = Assert.Throws<TargetInvocationException>(() => slide.Invoke(null, new object[slide.GetParameters().Length])).InnerException;
            Assert.Equal("Trying to access singleton AppManager before AppManager is ready", Assert.IsType<ApplicationException>(failure).Message);
        }
        copy.Unload();
    }
}

using Tallowmere.App;
using Tallowmere.UI.Elements;
using Vessel;

namespace VisualTests.Shell;

/// <summary>Base class of the scenes outside of levels. Starts the game with a new player, and opens no screen.</summary>
public abstract class ShellScene : VisualScene
{
    protected AppManager App { get; private set; } = null!;

    protected UIManager UI => App.UIManager;

    protected override void Furnish()
    {
        Preferences.Current = new();
        App = GameScene.Enter(Scene);
    }

    /// <summary>Returns the object with this name, and throws an exception if there is none.</summary>
    protected SceneObject Find(string name) => Scene.FindByName(name) ?? throw new InvalidOperationException($"There is no {name} here.");
}

using Tallowmere.App;
using Tallowmere.UI.Elements;
using Vessel;

namespace VisualTests.Shell;

/// <summary>The screens around the levels.</summary>
public abstract class ShellScene : VisualScene
{
    protected AppManager App { get; private set; } = null!;

    protected UIManager UI => App.UIManager;

    protected override void Furnish()
    {
        Preferences.Current = new();
        App = GameScene.Enter(Scene);
    }

    protected SceneObject Find(string name) => Scene.FindByName(name) ?? throw new InvalidOperationException($"There is no {name} here.");
}

using Tallowmere.App;
using Tallowmere.App.Assets;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Shell;

/// <summary>The screens around the levels, without a game behind them.</summary>
public abstract class ShellScene : VisualScene
{
    protected AppManager App { get; private set; } = null!;

    protected UIManager UI => App.UIManager!;

    protected override void Furnish()
    {
        Templates.AddFrom(typeof(AppManager).Assembly);
        ModelDatabase.Shutdown();
        Scene.Create("Camera").Add<Camera>();
        App = Scene.Create("App").Add<AppManager>();
        App.SystemEventManager = Manager<SystemEventManager>();
        App.LocalizationManager = Manager<LocalizationManager>();
        Manager<AssetManager>().LoadAssets("Entities/Texts");
        App.RaiseAssetsLoaded();
        App.UIManager = UILayers.Make();
        Scene.Add(UI.Object);
        UI.Initialize(App);
    }

    T Manager<T>() where T : BaseManager, new()
    {
        var manager = App.Object.Add<T>();
        manager.Initialize(App);
        return manager;
    }

    protected SceneObject Find(string name) => Scene.FindByName(name) ?? throw new InvalidOperationException($"There is no {name} here.");
}

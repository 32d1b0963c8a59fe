using Tallowmere.App;
using Tallowmere.App.Tutorial;
using Tallowmere.Progress;
using Tallowmere.Progress.Requirements;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Pictures;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.UI;

/// <summary>The game's own layers with its shipped texts, for tests of single screens.</summary>
public abstract class ScreenTest : GameTest
{
    protected ScreenTest()
    {
        Templates.AddFrom(typeof(AppManager).Assembly);
        Things.AddPictures();
        UniqueTask.Reset();
        foreach (var table in Content.Ids("Texts")) ModelDatabase.AddModel(JsonUtils.DeserializeFromString<LocData>(Content.Entity("Texts", table).ToString())!);
        Scene.Create("Camera").Add<Camera>();
        App.UIManager = UI = App.RegisterManager(UILayers.Make());
        App.RequirementManager = Manager<RequirementManager>();
        App.LocalizationManager = Manager<LocalizationManager>();
        App.FocusElementManager = UI.Object.GetBelow<FocusElementManager>();
        App.FocusElementManager!.Initialize(App);
        Scene.Add(UI.Object);
        UI.Initialize(App);
        App.RaiseAssetsLoaded();
    }

    protected UIManager UI { get; }

    /// <summary>Presses the first button of that name that is seen on a screen.</summary>
    protected static void Press(Component screen, string button) =>
        screen.Object.GetAllBelow<UIButton>().First(found => found.Object.IsActive && found.Object.Name == button).Click();
}

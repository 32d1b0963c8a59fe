using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;

namespace Tallowmere.Tests.UI;

/// <summary>The base of tests of single screens. It has the game's layers and texts.</summary>
public abstract class ScreenTest : GameTest
{
    protected ScreenTest() : base(hasLayers: true)
    {
        foreach (var table in Content.Ids("Texts")) ModelDatabase.AddModel(JsonUtils.DeserializeFromString<LocData>(Content.Entity("Texts", table).ToString())!);
        App.RaiseAssetsLoaded();
    }

    protected UIManager UI => App.UIManager;
}

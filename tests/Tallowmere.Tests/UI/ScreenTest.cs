using Tallowmere.Progress;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;

namespace Tallowmere.Tests.UI;

/// <summary>The game's own layers with its shipped texts, for tests of single screens.</summary>
public abstract class ScreenTest : GameTest
{
    protected ScreenTest() : base(hasLayers: true)
    {
        foreach (var table in Content.Ids("Texts")) ModelDatabase.AddModel(JsonUtils.DeserializeFromString<LocData>(Content.Entity("Texts", table).ToString())!);
        App.RaiseAssetsLoaded();
    }

    protected UIManager UI => App.UIManager;
}

/*
 * Tests the lookup of texts by key and the filling of their placeholders. Problems throw no
 * exception: the key or placeholder stays visible and a message goes to the log, which the tests
 * compare as well.
 */
using Tallowmere.Progress;
using Tallowmere.UI.Localization;

namespace Tallowmere.Tests.UI;

public class LocalizationTests : GameTest
{
    readonly LocalizationManager texts;
    readonly CapturedEngineLog log;

    public LocalizationTests()
    {
        texts = App.LocalizationManager;
        log = new();
    }

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Texts_are_available_after_the_assets_have_loaded_and_missing_ones_are_logged()
    {
        Assert.Equal(("hello", false), (texts.Localize("hello"), texts.HasData));
        Assert.StartsWith("Localization data is null", log.Texts.First());

        // The manager takes up this model when the assets are reported as loaded.
        ModelDatabase.AddModel(new LocData { ModelId = "e_loc_default", Loc = new() { ["hello"] = "Good evening" } });
        App.RaiseAssetsLoaded();
        Assert.Equal(("Good evening", true), (texts.Localize("hello"), texts.HasData));
        log.Clear();
        Assert.Equal("hello", texts.Localize("hello", LocPackage.FTUE));
        // Keys are case-sensitive, so this one is missing.
        Assert.Equal("Hello", texts.Localize("Hello"));
        Assert.Equal(
            [
                "Package not found: error in localizing [hello], localization package [FTUE] not found",
                "Localization data for package: [Default] does not contain a value for key: [Hello]",
            ], log.Texts);
    }

    /// <summary>
    /// Each parameter replaces the first placeholder left in the text, including one just inserted:
    /// "{a} and {1}" becomes "b and {1}". Signs such as $&amp; are inserted literally.
    /// </summary>
    [Theory]
    [InlineData("{0} of {1}", "3 of 5", "3", "5")]
    [InlineData("{1} of {name}", "3 of 5", "3", "5")]
    [InlineData("{0}", "$0 & $&", "$0 & $&")]
    [InlineData("{0} and {1}", "b and {1}", "{a}", "b")]
    public void Placeholders_are_filled_in_their_order_in_the_text_whatever_their_names(string text, string filled, params string[] parameters)
    {
        Assert.Equal(filled, LocalizationManager.BuildStringWithParameters(text, parameters));
        Assert.Empty(log.Texts);
    }

    [Fact]
    public void Placeholders_without_a_parameter_are_kept_and_logged()
    {
        Assert.Equal("3 of {1}", LocalizationManager.BuildStringWithParameters("{0} of {1}", ["3"]));
        Assert.Single(log.Texts);
    }

    /// <summary>
    /// Names are case-sensitive, so "Gems" does not fill {gems}.
    /// </summary>
    [Fact]
    public void A_named_placeholder_is_filled_wherever_it_occurs() => Assert.Equal(
        "$1 coins for $1 {gems}",
        LocalizationManager.BuildStringWithParameters("{amount} coins for {amount} {gems}", new Dictionary<string, string> { ["amount"] = "$1", ["Gems"] = "2" }));
}

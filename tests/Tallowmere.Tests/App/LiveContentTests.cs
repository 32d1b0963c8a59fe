/*
 * Checks what becomes of records that are downloaded on top of the shipped ones while the game
 * loads. The tests write live.json into the temporary folder, switch the live update on and load;
 * then they look at the model database, the failure flag of the content manager and what else the
 * records could have changed. Content that is refused still lets the game reach "play", so the
 * flag and the data tell the outcome, not the end of loading.
 */
using Tallowmere.App;
using Tallowmere.App.Assets;
using Tallowmere.Backend;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;

namespace Tallowmere.Tests.App;

public sealed class LiveContentTests : StartTest
{
    /// <summary>
    /// Is part of each document below. Its icon therefore shows whether the document as a whole was
    /// taken over, even if the fault sits in another record.
    /// </summary>
    const string gem = """{"eTID": "e_item_gem", "modelClass": "Model.Item", "icon": "new"}""";

    /// <summary>
    /// One bad record or a cut-off text must discard the good gem record too. In the second row the
    /// gem occurs twice, with "old" before "new"; if the first one won, the icon would be read as
    /// "shipped" and the row would fail.
    /// </summary>
    [Theory]
    [InlineData($$"""{"items": [{{gem}}], "none": []}""", "new", false)]
    [InlineData($$"""{"items": [{"eTID": "e_item_gem", "modelClass": "Model.Item", "icon": "old"}, {{gem}}]}""", "new", false)]   // the last one stays
    [InlineData($$"""{"items": [{{gem}}], "broken": [{"icon": "x"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}], "broken": 7}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}], """, "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "x", "inherits": "nobody"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_player", "inherits": "e_player"}]}""", "shipped", true)]   // which would lack from then on
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_player"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_hud", "prefab": "Prefabs/Nowhere"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_tuning", "modelClass": "Model.TuningData", "sessionTimeoutSeconds": "long"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_rules_words", "components": {"ruleset": {"rules": 3} } }]}""", "shipped", true)]
    public void Newer_records_replace_shipped_ones_all_or_none(string document, string icon, bool failed)
    {
        File.WriteAllText(Path.Combine(folder, "live.json"), document);
        Assert.Equal("play", LoadLive());
        Assert.Equal(failed, App.ContentDeliveryManager.DidFailFetch);
        Assert.True(ModelDatabase.TryGetModel<Item>("e_item_gem", out var item));
        // Each icon other than "new" counts as shipped, so the test does not depend on the icon in
        // the shipped record.
        Assert.Equal(icon, item.Icon == "new" ? "new" : "shipped");
    }

    /// <summary>
    /// The first record is fine by itself and would bring settings and a reminder far in the
    /// future; the second is broken. Neither the settings nor the reminder may be there afterwards,
    /// so records must not take effect before all of them are accepted.
    /// </summary>
    [Fact]
    public void Refused_content_leaves_nothing_behind()
    {
        File.WriteAllText(Path.Combine(folder, "live.json"), """
            {"all": [
                {"eTID": "e_quiet", "analyticsSettings": {"transmit": []}, "notifications": [{"Title": "Soot", "DateTime": "2999-10-31 18:30"}]},
                {"eTID": "e_broken", "components": {"ruleset": {"rules": 3}}}
            ]}
            """);
        Assert.Equal("play", LoadLive());
        Assert.Equal((true, null, 0), (App.ContentDeliveryManager.DidFailFetch, AppManager.data.getSettings(), App.NotificationManager.Waiting.Count(static reminder => reminder.Title == "Soot")));
    }

    [Fact]
    public void The_hash_is_that_of_the_text_and_a_service_that_is_down_leads_to_a_restart()
    {
        File.WriteAllText(Path.Combine(folder, "live.json"), "{}");
        LoadLive();
        // The expected hash belongs to the two characters {} exactly as they stand in the file, so
        // a change in spacing would change it.
        Assert.Equal("99914B932BD37A50B983C5E7C90AE93B", ContentDeliveryManager.KilnHash);

        Server.Faults.Plan(Fault.Status(404), "kairo-tallowmere-kiln");
        App.Restart();
        Load();
        Assert.True(App.ContentDeliveryManager.DidFailFetch);
        // The button of the popup starts the game anew. The planned 404 is used up by then, so the
        // second load gets its content and clears the failure flag.
        Scene.Find<SimpleMessageModalController>()!.OnBtn();
        Assert.Equal("play", Load());
        Assert.False(App.ContentDeliveryManager.DidFailFetch);
    }

    [Fact]
    public void Records_say_the_same_whether_they_are_shipped_or_downloaded()
    {
        Begin();
        Load();
        var shipped = Describe();
        // Downloads all shipped records again, plus one with a date and an offset. That date must
        // come out as the same text, not converted to another time zone or format.
        var records = Vessel.Content.TextsBelow("Entities").Select(static found => found.Text).Append("""{"eTID": "e_date", "modelClass": "Model.LocData", "loc": {"day": "2027-10-31T18:30:00.0+01:00"}}""");
        File.WriteAllText(Path.Combine(folder, "live.json"), $$"""{"all": [{{string.Join(',', records)}}]}""");
        (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln");
        App.Restart();
        Assert.Equal("play", Load());
        Assert.False(App.ContentDeliveryManager.DidFailFetch);
        // The comparison includes the order: replaced records keep their places and the new one
        // comes last.
        Assert.Equal([.. shipped, """{"eTID":"e_date","loc":{"day":"2027-10-31T18:30:00.0+01:00"}}"""], Describe());

        static string[] Describe() => [.. Levelset.GetAllLevels().Values.Concat<object>(ModelDatabase.GetAllOfType<IModel>()).Select(JsonUtils.SerializeAsString)];
    }

    [Fact]
    public void An_answer_for_an_earlier_start_says_nothing_about_this_one()
    {
        // The live update is set up only for the start that is given up. Its late answer may
        // neither mark the current start as failed nor open a popup.
        Assert.Equal("play", LoadAfterGivingUp("Assets", "kairo-tallowmere-kiln", () => (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln")));
        Assert.Equal((false, false), (App.ContentDeliveryManager.DidFailFetch, App.UIManager.PopupsOpen || App.UIManager.CheckStack(UIStack.PriorityPopup)));
    }

    /// <summary>
    /// Begin comes first because the switches are set on the App, and Load last so that they are in
    /// place when the content is fetched. Returns how loading ended.
    /// </summary>
    string LoadLive()
    {
        Begin();
        (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln");
        return Load();
    }
}

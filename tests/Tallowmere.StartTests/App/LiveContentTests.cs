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
    const string gem = """{"eTID": "e_item_gem", "modelClass": "Model.Item", "icon": "new"}""";

    [Theory]
    [InlineData($$"""{"items": [{{gem}}], "none": []}""", "new", false)]
    [InlineData($$"""{"items": [{"eTID": "e_item_gem", "modelClass": "Model.Item", "icon": "old"}, {{gem}}]}""", "new", false)]   // the last record with an id counts
    [InlineData($$"""{"items": [{{gem}}], "broken": [{"icon": "x"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}], "broken": 7}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}], """, "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "x", "inherits": "nobody"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_player", "inherits": "e_player"}]}""", "shipped", true)]   // a record that inherits from itself would be missing afterwards
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_player"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_hud", "prefab": "Prefabs/Nowhere"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_tuning", "modelClass": "Model.TuningData", "sessionTimeoutSeconds": "long"}]}""", "shipped", true)]
    [InlineData($$"""{"items": [{{gem}}, {"eTID": "e_rules_words", "components": {"ruleset": {"rules": 3} } }]}""", "shipped", true)]
    public void Downloaded_records_replace_installed_ones_all_or_none(string document, string icon, bool failed)
    {
        File.WriteAllText(Path.Combine(folder, "live.json"), document);
        Assert.Equal("play", LoadLive());
        Assert.Equal(failed, App.ContentDeliveryManager.DidFailFetch);
        Assert.True(ModelDatabase.TryGetModel<Item>("e_item_gem", out var item));
        Assert.Equal(icon, item.Icon == "new" ? "new" : "shipped");
    }

    [Fact]
    public void Refused_content_changes_no_settings_and_adds_no_reminders()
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
    public void The_hash_is_computed_from_the_text_and_a_failed_download_offers_a_restart()
    {
        File.WriteAllText(Path.Combine(folder, "live.json"), "{}");
        LoadLive();
        Assert.Equal("99914B932BD37A50B983C5E7C90AE93B", ContentDeliveryManager.KilnHash);

        Server.Faults.Plan(Fault.Status(404), "kairo-tallowmere-kiln");
        App.Restart();
        Load();
        Assert.True(App.ContentDeliveryManager.DidFailFetch);
        Scene.Find<SimpleMessageModalController>()!.OnBtn();
        Assert.Equal("play", Load());
        Assert.False(App.ContentDeliveryManager.DidFailFetch);
    }

    [Fact]
    public void Records_are_read_equally_whether_installed_or_downloaded()
    {
        Begin();
        Load();
        var shipped = Describe();
        var records = Vessel.Content.TextsBelow("Entities").Select(static found => found.Text).Append("""{"eTID": "e_date", "modelClass": "Model.LocData", "loc": {"day": "2027-10-31T18:30:00.0+01:00"}}""");
        File.WriteAllText(Path.Combine(folder, "live.json"), $$"""{"all": [{{string.Join(',', records)}}]}""");
        (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln");
        App.Restart();
        Assert.Equal("play", Load());
        Assert.False(App.ContentDeliveryManager.DidFailFetch);
        Assert.Equal([.. shipped, """{"eTID":"e_date","loc":{"day":"2027-10-31T18:30:00.0+01:00"}}"""], Describe());

        static string[] Describe() => [.. Levelset.GetAllLevels().Values.Concat<object>(ModelDatabase.GetAllOfType<IModel>()).Select(JsonUtils.SerializeAsString)];
    }

    [Fact]
    public void A_late_answer_to_a_start_that_was_cancelled_is_ignored()
    {
        Assert.Equal("play", LoadAfterGivingUp("kairo-tallowmere-kiln", () => (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln")));
        Assert.Equal((false, false), (App.ContentDeliveryManager.DidFailFetch, App.UIManager.PopupsOpen || App.UIManager.CheckStack(UIStack.PriorityPopup)));
    }

    string LoadLive()
    {
        Begin();
        (App.IsLiveUpdate, App.host) = (true, "kairo-tallowmere-kiln");
        return Load();
    }
}

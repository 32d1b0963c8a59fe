using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.Tests.App;

/// <summary>Tests how errors during play are counted, reported and shown.</summary>
public sealed class FailureTests : StartTest
{
    readonly SentCounts counts = new();
    readonly SentRecords records = new();

    public FailureTests()
    {
        Begin();
        Load();
        App.SocialEngine!.analytics = counts.Package;
        App.SocialEngine.logPackage!.Dispose();   // closes its file, which Windows would not delete otherwise
        App.SocialEngine.logPackage = records.Package;
    }

    [Fact]
    public void Only_the_first_exception_shows_an_alert_and_immediate_repetitions_are_not_reported()
    {
        foreach (var text in new[] { "a", "a", "b", "a" }) EngineLog.Exception(new InvalidOperationException(text));
        Assert.Equal(3, counts.Sent.Count(static sent => sent.StartsWith("performance 0 error", StringComparison.Ordinal)));
        Assert.Equal(["InvalidOperationException: a", "InvalidOperationException: b", "InvalidOperationException: a"], records.Sent.Select(static record => record["message"]));
        Assert.Single(records.Sent.Select(static record => record["code"]).Distinct());   // the code is generated from the length of the message
        var alert = Assert.Single(Alerts());
        Assert.Contains(records.Sent[0]["code"], alert.BodyLabel!.Content);

        App.Restart();
        Load();
        Assert.Empty(Alerts());
    }

    [Fact]
    public void A_handled_exception_is_counted_without_an_alert()
    {
        Log<AppManager>.Error(new InvalidOperationException("expected"), "We go on.");
        Assert.Contains("expected", Assert.Single(counts.Sent));
        Assert.Empty(Alerts());
    }

    [Fact]
    public void An_exception_that_is_logged_and_then_passed_on_shows_an_alert()
    {
        var failure = new InvalidOperationException("passed on");
        Log<AppManager>.Error(failure, "Somebody else has to know.");
        EngineLog.Exception(failure);
        Assert.Single(Alerts());
    }

    [Fact]
    public void No_alert_covers_the_message_with_the_restart_button()
    {
        App.Context.SetContextFaulted(new(null, "The disk is gone."));
        Frame();
        EngineLog.Exception(new InvalidOperationException("because of that"));
        Assert.Single(counts.Sent, static sent => sent.Contains("because of that", StringComparison.Ordinal));
        Assert.Empty(Alerts());
        Assert.Single(Messages());
    }

    [Theory]
    [InlineData("https://tallowmere.example/terms?page=2", "https://tallowmere.example/terms?page=2")]
    [InlineData("mailto:help@tallowmere.example?subject=A%20star", "help@tallowmere.example")]
    public void An_address_that_no_program_opens_is_shown_and_copied(string address, string shown)
    {
        Device.OpenAddress(address);
        Frame();
        Assert.EndsWith(shown, Assert.Single(Messages())._mainText.Content);
        Assert.Equal(shown, Scene.Current.Input.Clipboard.Text);
    }

    [Fact]
    public void A_long_error_message_is_cut_to_1000_characters()
    {
        EngineLog.Write(LogKind.Exception, new('x', 2000), "stack");
        Assert.EndsWith(',' + new string('x', 1000), counts.Sent[0]);
    }

    [Fact]
    public void The_message_about_a_fault_of_the_player_restarts_the_game()
    {
        App.Context.SetContextFaulted(new(null, "The disk is gone."));
        for (var i = 0; i < 3; i++) Frame();
        Assert.Contains("restarting", Messages().Single()._mainText.Content);
        Messages().Single().OnBtn();
        Load();
        Assert.True(App.IsValid);
    }

    IEnumerable<AlertController> Alerts() => Scene.Roots.SelectMany(static root => root.GetAllBelow<AlertController>()).Where(static alert => alert.IsOpen);

    IEnumerable<SimpleMessageModalController> Messages() => Scene.Roots.SelectMany(static root => root.GetAllBelow<SimpleMessageModalController>()).Where(static popup => popup.IsOpen);
}

/*
 * Checks how GameModifier turns the settings of a rule set into a widget's visibility, counters
 * and text. The constructor builds a widget by hand with known template values, and xUnit creates
 * the class anew for each case, so no case sees the changes of another. Setup is then called with
 * partial settings, and the two static helpers are tested without a widget.
 */
using Tallowmere.Levels.Play;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels.Play;

public sealed class GameModifierTests
{
    readonly SceneObject box = new("Widget");
    readonly GameModifier widget;

    public GameModifierTests()
    {
        // The values 5 and "{0}" stand for the template; later cases check whether they survive
        // Setup.
        var counter = box.Add<CounterTextController>(static c => (c.LowerThreshold, c.template) = (5, "{0}"));
        widget = box.Add<GameModifier>(m => (m.Container, m.LabelText, m.CounterTextController) = (box, box.Add<Text>(static t => t.Content = "as it was"), counter));
    }

    [Fact]
    public void A_disabled_widget_is_hidden_and_keeps_its_text()
    {
        widget.Setup(new() { Disabled = true, LabelLoc = "level_words" }, null);
        Assert.Equal((false, "as it was"), (box.IsActiveSelf, widget.LabelText!.Content));
    }

    /// <summary>
    /// One name goes to counterName and leaves the list empty. Two names fill the list and leave
    /// counterName empty. No names leave both empty.
    /// </summary>
    [Theory]
    [InlineData("a", "a")]
    [InlineData("a b", "", "a", "b")]
    [InlineData("", "")]
    public void A_single_counter_is_set_by_name_and_several_as_a_list(string names, string single, params string[] several)
    {
        widget.Setup(new() { CounterValues = [.. names.Split(' ', StringSplitOptions.RemoveEmptyEntries)] }, null);
        Assert.Equal(single, widget.CounterTextController!.counterName);
        Assert.Equal(several, widget.CounterTextController.counterNames);
    }

    /// <summary>
    /// A threshold of 0 and a null template count as left out, so 5 and "{0}" remain. The colour is
    /// given in both cases and is taken over in both.
    /// </summary>
    [Theory]
    [InlineData(0, null, 5, "{0}")]
    [InlineData(9, "{0}/{1}", 9, "{0}/{1}")]
    public void Settings_that_the_rules_leave_out_keep_the_values_of_the_template(int threshold, string? template, int shownThreshold, string shownTemplate)
    {
        widget.Setup(new() { CounterValues = ["a"], CounterTextController = new() { LowerThreshold = threshold, Template = template, LowerThresholdColorHex = "#102030" } }, null);
        var shown = widget.CounterTextController!;
        Assert.Equal((shownThreshold, shownTemplate, Color.Hex("#102030")), (shown.LowerThreshold, shown.template, shown.LowerThresholdColor));
    }

    [Fact]
    public void Counters_that_a_level_does_not_set_begin_at_zero()
    {
        // The values come back as text in the order of the names asked for: wordsLeft is set to 6,
        // and maxTime, which is missing, becomes "0".
        Assert.Equal(["6", "0"], GameModifier.GetInitCounters(["wordsLeft", "maxTime"], new() { InitCounters = { ["wordsLeft"] = 6 } })!);
        // An empty list of names gives null, not an empty result.
        Assert.Null(GameModifier.GetInitCounters([], new()));
        Assert.Null(GameModifier.GetGameStateCounters([]));
    }
}

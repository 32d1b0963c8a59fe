/*
 * Feeds entries straight into the log view through HandleLog, then checks either its stored list
 * or what the opened "Log" page displays. Entries go in before the page is opened, and filters are
 * changed by pressing and writing on the page.
 */
using Vessel;

namespace Tallowmere.Tests.DebugMenu;

public sealed class DebugLogViewTests : MenuTest
{
    Tallowmere.DebugMenu.DebugLogView Log => (Tallowmere.DebugMenu.DebugLogView)Menu.Views[0].View;

    [Fact]
    public void Repeated_entries_are_merged_and_the_oldest_are_removed()
    {
        foreach (var text in new[] { "A", "B", "A", "A" }) Log.HandleLog(text, "", LogKind.Error);
        // Only neighbours merge: the last two A become one entry with count 2, while the first A,
        // cut off by B, stays separate.
        Assert.Equal([("A", 1), ("B", 1), ("A", 2)], Log.Logs.TakeLast(3).Select(static log => (log.Condition, log.Count)));
        // 1200 repeats fill a single entry, whose displayed count stops at 999.
        for (var i = 0; i < 1200; i++) Log.HandleLog("again", "", LogKind.Error);
        OpenPage("Log");
        Assert.NotNull(View.Find("Error: (x999)"));

        for (var i = 0; i < 100; i++) Log.HandleLog($"{i}", "", LogKind.Error);
        Assert.Equal(("0", 100), (Log.Logs[0].Condition, Log.Logs.Count));
    }

    [Fact]
    public void Entries_are_filtered_by_kind_and_by_text()
    {
        Log.HandleLog("the first error", "at the bakery", LogKind.Error);
        Log.HandleLog("a warning", "at the mill", LogKind.Warning);
        Log.HandleLog("chatter", "at the mill", LogKind.Log);
        OpenPage("Log");
        Assert.NotNull(View.Find("the first error"));   // the nearest entry that matches the filter
        Assert.NotNull(View.Find("1/1"));

        Press("Warn");
        Press("Log");
        Press(">");
        Assert.NotNull(View.Find("a warning"));
        Press("<");
        Assert.NotNull(View.Find("the first error"));

        Write("", "MILL");   // the filter searches the stacks of warnings, but not those of plain log entries
        Assert.NotNull(View.Find("a warning"));
        // "chatter" has the mill in its stack too, yet only the warning counts.
        Assert.NotNull(View.Find("1/1"));
        Write("MILL", "nowhere");
        Assert.NotNull(View.Find("0/0"));
    }
}

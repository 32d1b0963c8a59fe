/*
 * Lets a developer read one counter, set one, and see the names of the counters stored with the
 * player. DrawView draws the controls and handles their presses in the same pass, with the fields
 * holding the typed text between frames. Reading and setting go through GameState, while the lists
 * and the mailed report come from the player's two dictionaries.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using Tallowmere.Rules.Runtime;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Reads and sets the game's counters, and lists the counters that are saved with the player.</summary>
public sealed class DebugCounterView : BaseDebugView
{
    /// <summary>
    /// The prompts are the fields' initial contents, so they count as typed text until they are
    /// replaced.
    /// </summary>
    string counterCheck = "Enter counter...", output = "", counterSet = "Enter counter...", setValue = "Counter value...";
    Vector2 scrollPos, scrollPos2;

    public override void DrawView()
    {
        Gui.Label("Check Counter");
        using (Gui.Horizontal())
        {
            DrawEntry(ref counterCheck);
            // The right side is evaluated first, so the counter is read by the entered name before
            // the entry is emptied.
            if (GuardedButton("Check")) (output, counterCheck) = (GameState.GetGameState().getCounter(counterCheck).ToString(CultureInfo.InvariantCulture), "");
        }
        Gui.TextArea(output);

        Gui.Label("Set Counter");
        DrawEntry(ref counterSet);
        using (Gui.Horizontal())
        {
            DrawEntry(ref setValue);
            if (GuardedButton("Set"))
            {
                // Text that is no integer leaves the value at 0, and the counter is then set to 0.
                _ = int.TryParse(setValue, NumberStyles.Integer, CultureInfo.InvariantCulture, out var value);
                GameState.GetGameState().setCounter(counterSet, value);
                counterSet = setValue = "";
            }
        }

        var player = _app.Context.Player;
        Gui.Label("Counters");
        DrawNames(player?.Counters, ref scrollPos, "No counters registered");
        Gui.Label("Day Counters");
        DrawNames(player?.DayCounters, ref scrollPos2, "No day counters registered");
        if (GuardedButton("(Send Counters)")) DebugMail.Open(AppConfig.CounterReportAddress, DebugMail.Escape("Counters From " + AppConfig.AppId), Report(player?.Counters, player?.DayCounters));
    }

    /// <summary>
    /// Lists names without their values; these appear in the report. A missing dictionary, as when
    /// there is no player, is treated like an empty one.
    /// </summary>
    static void DrawNames(Dictionary<string, int>? counters, ref Vector2 scrolled, string nothing)
    {
        if (counters is not { Count: > 0 })
        {
            Gui.Label(nothing, Italic);
            return;
        }
        using var view = Gui.ScrollView(ref scrolled);
        var names = new StringBuilder();
        foreach (var name in counters.Keys) names.Append(name).Append("\n\n");
        DrawText(names.ToString());
    }

    /// <summary>
    /// Writes one line per counter, such as "coins [3]", under a title for each group. An empty or
    /// missing group is left out with its title, so the body can be empty.
    /// </summary>
    static string Report(Dictionary<string, int>? counters, Dictionary<string, int>? ofTheDay)
    {
        var body = new StringBuilder();
        if (counters is { Count: > 0 })
        {
            List("Counters:\n", counters);
            body.Append("\n\n");
        }
        if (ofTheDay is { Count: > 0 }) List("Day Counters:\n", ofTheDay);
        return body.ToString();

        void List(string title, Dictionary<string, int> of)
        {
            body.Append(title);
            foreach (var (name, value) in of) body.Append(CultureInfo.InvariantCulture, $"{name} [{value}]\n");
        }
    }
}

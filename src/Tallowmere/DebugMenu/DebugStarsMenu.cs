/*
 * Reads and writes the star counter in the game state, either by a typed total or by adding a
 * fixed amount.
 */
using System.Globalization;
using Tallowmere.Rules.Runtime;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Changes the player's number of stars.</summary>
public sealed class DebugStarsMenu : BaseDebugView
{
    const string Stars = "system.totalStars";

    string counterSet = "Enter desired star count...";
    readonly Dictionary<string, GUIUtils.GUIId> buttonIds = [];

    public override void DrawView()
    {
        var counters = GameState.GetGameState();
        Gui.Label($"Current star count: {counters.getCounter(Stars)}");
        using (Gui.Horizontal())
        {
            DrawEntry(ref counterSet);
            // Text that is not a whole number in the range of int, such as "12a" or the initial
            // prompt, changes nothing and stays in the field. A sign is allowed, so "-5" is passed
            // on as -5.
            if (GuardedButton("Set") && int.TryParse(counterSet, NumberStyles.Integer, CultureInfo.InvariantCulture, out var count))
            {
                counters.setCounter(Stars, count);
                counterSet = "";
            }
        }
        foreach (var delta in (ReadOnlySpan<int>)[1, 10, 100, 1000]) DrawAddItemButton(delta);
    }

    void DrawAddItemButton(int delta)
    {
        if (DrawAddButton(buttonIds, $"stars_{delta}", delta)) GameState.GetGameState().incrementCounter(Stars, delta);
    }
}

using System.Globalization;
using Tallowmere.Rules.Runtime;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Gives the player stars.</summary>
public sealed class DebugStarsMenu : BaseDebugView
{
    const string Stars = "system.totalStars";

    string _counterSet = "Enter desired star count...";
    readonly Dictionary<string, GUIUtils.GUIId> _buttonIds = [];

    public override void DrawView()
    {
        var counters = GameState.GetGameState();
        Gui.Label($"Current star count: {counters.getCounter(Stars)}");
        using (Gui.Horizontal())
        {
            DrawEntry(ref _counterSet);
            if (GuardedButton("Set") && int.TryParse(_counterSet, NumberStyles.Integer, CultureInfo.InvariantCulture, out var count))
            {
                counters.setCounter(Stars, count);
                _counterSet = "";
            }
        }
        foreach (var delta in (ReadOnlySpan<int>)[1, 10, 100, 1000]) DrawAddItemButton(delta);
    }

    void DrawAddItemButton(int delta)
    {
        if (DrawAddButton(_buttonIds, $"stars_{delta}", delta)) GameState.GetGameState().incrementCounter(Stars, delta);
    }
}

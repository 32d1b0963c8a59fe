/*
 * Shows the current quest set and its quests, read afresh from the player at each draw, and lets a
 * button replace them.
 */
using System.Numerics;
using Tallowmere.Util;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Shows the player's daily quests, and can replace them with new ones.</summary>
public sealed class DebugQuestView : BaseDebugView
{
    Vector2 scrollPos;

    public override void DrawView()
    {
        if (_app.Context.Player?.Quests is not { QuestSet: { } set } quests)
        {
            Gui.Label("No quest set selected");
            return;
        }
        using var view = Gui.ScrollView(ref scrollPos);
        Gui.Label($"Quest set: {set.ModelId}");
        Gui.Label($"Quests per day: {set.QuestsPerDay}");
        Gui.Label($"Reset time: {TimeUtils.UnixTimeStampToDateTime(quests.RefreshTime)}");
        // Runs before the loop reads the quests, so the list is not changed while it is enumerated
        // and the entries below are read after the refresh.
        if (GuardedButton("Refresh Quests")) quests.UpdateQuests(refresh: true);
        foreach (var quest in quests.Quests)
        {
            Gui.Label(quest.LocalizeQuestString(), Italic);
            Gui.TextArea($"{quest}");
        }
    }
}

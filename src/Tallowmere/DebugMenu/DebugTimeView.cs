/*
 * Moves the game's clock forward in fixed steps, or removes the offset, through the app manager.
 * The times are read before the buttons are drawn, so a press shows in the labels at the next
 * draw.
 */
using Tallowmere.App;
using Tallowmere.Util;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Changes the offset of the game's clock.</summary>
public sealed class DebugTimeView : BaseDebugView
{
    public override void DrawView()
    {
        // The quests serve only as a condition here: without a player or a quest set, the buttons
        // are missing too.
        if (_app.Context.Player?.Quests is not { QuestSet: not null })
        {
            Gui.Label("No quest set selected");
            return;
        }
        Gui.Label($"Time: {TimeUtils.UnixTimeStampToDateTime(AppManager.CurrentUnixTimeMs)}");
        Gui.Label($"Reset Time: {TimeUtils.UnixTimeStampToDateTime(_app.GetResetTime())}");
        using (Gui.Horizontal())
        {
            if (GuardedButton("+1 day")) _app.OffsetTime(1, 0, 0, 0);
            if (GuardedButton("+1 hour")) _app.OffsetTime(0, 1, 0, 0);
            if (GuardedButton("+1 minute")) _app.OffsetTime(0, 0, 1, 0);
        }
        using (Gui.Horizontal())
            foreach (var minutes in (ReadOnlySpan<int>)[5, 15, 30])
                if (GuardedButton($"+{minutes} minutes")) _app.OffsetTime(0, 0, minutes, 0);
        if (GuardedButton("Reset Time")) _app.ResetOffset();
    }
}

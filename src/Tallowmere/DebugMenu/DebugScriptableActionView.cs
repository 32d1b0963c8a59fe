/*
 * Marks all scripted actions as completed or not completed, or resets a single one by its typed
 * id. DebugManager calls Update on every page in each frame, even if another page is open, so a
 * pending confirmation also runs out after this page is left.
 */
using System.Numerics;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Marks tutorials as completed or as not completed. A change of all tutorials has to be confirmed within four seconds.</summary>
public sealed class DebugScriptableActionView : BaseDebugView
{
    string scriptableActionId = "Enter action id...";
    Vector2 scrollPos;
    int resetScriptableActionCountdown, completeScriptableActionCountdown;

    public override void Update()
    {
        if (resetScriptableActionCountdown > 0) resetScriptableActionCountdown--;
        if (completeScriptableActionCountdown > 0) completeScriptableActionCountdown--;
    }

    public override void DrawView()
    {
        using var view = Gui.ScrollView(ref scrollPos);
        DrawForAll("Complete ALL actions", "!! Confirm Complete? !!", ref completeScriptableActionCountdown, complete: true);
        DrawForAll("Reset ALL actions", "!! Confirm Reset? !!", ref resetScriptableActionCountdown, complete: false);
        using (Gui.Horizontal())
        {
            DrawEntry(ref scriptableActionId);
            if (GuardedButton("Reset"))
            {
                _app.ScriptableActionManager.DebugSetScriptableAction(scriptableActionId, false);
                scriptableActionId = "";
            }
        }
        Gui.Label("All active scriptable actions:");
        // Without a player the list is empty, so the page can still be drawn.
        DrawText(string.Join('\n', _app.Context.Player?.ScriptableActionEtids ?? []));
    }

    /// <summary>
    /// The first press only starts the countdown, which replaces the button with the question at a
    /// later draw. Pressing that applies the change and ends the countdown; if it reaches 0 first,
    /// the first button returns.
    /// </summary>
    void DrawForAll(string label, string question, ref int countdown, bool complete)
    {
        if (countdown < 1)
        {
            if (GuardedButton(label)) countdown = FramesToConfirm;
        }
        else if (Gui.Button(question))
        {
            _app.ScriptableActionManager.DebugSetAllScriptableActions(complete);
            countdown = 0;
        }
    }
}

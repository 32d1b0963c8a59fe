/*
 * Shows which game events the player qualifies for, and what each event demands. DrawView fetches
 * the event list, has AppManager.GetEvents filter it once per kind of requirement, and then prints
 * the full list with details. The PrettyPrint methods build the text from the inside out: a
 * requirement, a labelled group of them, then the whole set.
 */
using System.Numerics;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.Requirements;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Lists the chapters whose requirements the player meets, and the requirements of all chapters.</summary>
public sealed class DebugEventsView : BaseDebugView
{
    Vector2 scrollPos;

    public override void DrawView()
    {
        var events = GameEventManager.GetEventList();
        if (events.Count == 0)
        {
            Gui.Label("No events");
            return;
        }
        // Stays open until the method ends, so everything drawn below, including by the local
        // function, scrolls together.
        using var view = Gui.ScrollView(ref scrollPos);
        DrawEligible("active", RequirementSetType.Active);
        DrawEligible("visible", RequirementSetType.Visible);
        DrawEligible("unlock", RequirementSetType.Unlock);
        DrawEligible("cost", RequirementSetType.Cost);
        Gui.Label("All Events", Italic with { Weight = 800 });
        DrawList(events);
        foreach (var item in events)
        {
            using var row = Gui.Horizontal();
            DrawText($"etid: {item.eTID}\nname={item.eventName}\nrequirements={PrettyPrintRequirementSet(item.requirements)}");
        }

        // Uses the events fetched for this frame, so the four filtered lists and the full list
        // agree.
        void DrawEligible(string name, RequirementSetType type)
        {
            Gui.Label($"Meet [{name}] requirements", Italic);
            DrawList(AppManager.GetEvents(events, type));
        }
    }

    static void DrawList(List<GameEvent> events) => Gui.Label(PrettyPrintEvent(events), Gui.Skin.Label with { FontSize = 9, Color = Color.White });

    static string PrettyPrintEvent(List<GameEvent> events) => string.Join('\n', events.Select(static item => item.eTID));

    /// <summary>
    /// Passes the text through the four groups in a fixed order, each adding its part or nothing.
    /// An event without a requirement set gives "".
    /// </summary>
    static string PrettyPrintRequirementSet(RequirementSetData? requirementSet)
    {
        var text = "";
        text = PrettyPrintReq(text, "active", requirementSet?.Active);
        text = PrettyPrintReq(text, "visible", requirementSet?.Visible);
        text = PrettyPrintReq(text, "unlock", requirementSet?.Unlock);
        return PrettyPrintReq(text, "cost", requirementSet?.Cost);
    }

    /// <summary>
    /// Tells a missing group from an empty one: null adds nothing, while an empty list adds
    /// "active:[]".
    /// </summary>
    static string PrettyPrintReq(string reqStr, string label, List<RequirementData>? set) =>
        set is null ? reqStr : $"{reqStr}{label}:[{string.Join(", ", set.Select(PrettyPrintReqData))}]";

    /// <summary>
    /// Gives text such as {req-type=A subject=B check-type=C amount=3}; the subject and its space
    /// are dropped when there is none. The doubled braces print as single ones.
    /// </summary>
    static string PrettyPrintReqData(RequirementData requirement)
    {
        var subject = requirement.CheckSubject is { } about ? $"subject={about} " : "";
        return FormattableString.Invariant($"{{req-type={requirement.RequirementType} {subject}check-type={requirement.CheckType} amount={requirement.CheckAmount}}}");
    }
}

using Tallowmere.UI;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Additional controls for the developers' menu.</summary>
public static class GUIUtils
{
    /// <summary>The number of repetitions after which a held button gradually becomes faster.</summary>
    const int SteadyHits = 25;

    /// <summary>The number of further repetitions in which the delay between them would decrease to 0 if it had no lower limit.</summary>
    const int FasterOver = 50;

    /// <summary>The lower limit of the delay, as a share of the initial one.</summary>
    const float Fastest = .2f;

    static readonly Dictionary<int, RepeatButtonData> repeatButtons = [];
    static int internalIdCounter;

    /// <summary>Identifies a control whose state is kept between frames.</summary>
    public readonly record struct GUIId(int Id);

    /// <summary>The state of a button that repeats while it is held.</summary>
    public struct RepeatButtonData
    {
        public int Id;

        /// <summary>How often the button has repeated its action.</summary>
        public int Hits;

        /// <summary>Seconds for which the button has been held.</summary>
        public float Life;

        /// <summary>The seconds until the first repetition.</summary>
        public float FirstDelay;

        /// <summary>The seconds between the next repetitions, before they become faster.</summary>
        public float RepeatDelay;
    }

    public static GUIId GetUniqueGUIId() => new(internalIdCounter++);

    /// <summary>Draws a toggle button, and returns whether it was pressed. The caller changes the state.</summary>
    public static bool GUILayoutToggleButton(string text, bool toggle)
    {
        var before = Gui.BackgroundColor;
        if (toggle) Gui.BackgroundColor = Theme.Sage;
        var isPressed = Gui.Button($"{text} ({toggle})");
        Gui.BackgroundColor = before;
        return isPressed;
    }

    /// <summary>Draws a text field with a label, and returns its current text.</summary>
    public static string GUILayoutTextArea(string label, string? inputValue)
    {
        using var row = Gui.Horizontal();
        if (label != "") GUILayoutResizingLabel(label, 1);
        return Gui.TextArea(inputValue);
    }

    public static void GUILayoutResizingLabel(string text, float sizeRatio) => Gui.Label(text, Sized(Gui.Skin.Label, text, sizeRatio));

    /// <summary>Returns a style with a fixed width, which is a multiple of the width that a text needs.</summary>
    internal static GuiStyle Sized(GuiStyle style, string text, float sizeRatio) => style with { FixedWidth = Gui.WidthOf(text, style) * sizeRatio };

    /// <summary>Draws a button that repeats while it is held. Returns whether it counts as pressed in this frame.</summary>
    public static bool GUILayoutRepeatButton(GUIId id, string text, float firstDelay, float repeatDelay, bool debug = false)
    {
        if (!repeatButtons.TryGetValue(id.Id, out var data)) data = new() { Id = id.Id, FirstDelay = firstDelay, RepeatDelay = repeatDelay };
        var isHeld = Gui.RepeatButton(text);
        var (isHit, before) = (false, data);
        if (Gui.IsDrawing)
        {
            if (debug) EngineLog.Info($"Repaint {isHeld} {id.Id}");
            if (isHeld) isHit = Hold(ref data);
            else (data.Hits, data.Life) = (0, 0);
        }
        repeatButtons[id.Id] = data;
        if (debug) Report(id, isHeld, isHit, before, data);
        return isHit;
    }

    static bool Hold(ref RepeatButtonData data)
    {
        var before = data.Life;
        data.Life += Scene.Current.Clock.UnscaledDelta;
        var factor = Math.Clamp((FasterOver - (data.Hits - SteadyHits)) / (float)FasterOver, Fastest, 1);
        var isHit = before <= 0 || data.Life > data.FirstDelay + factor * data.RepeatDelay * (data.Hits - 1);
        if (isHit) data.Hits++;
        return isHit;
    }

    static void Report(GUIId id, bool isHeld, bool isHit, RepeatButtonData before, RepeatButtonData data)
    {
        if (isHit) EngineLog.Info($"Hit{before.Hits switch { 0 => "", 1 => " 3", _ => " 2" }} id:{id.Id} {data.Hits} {data.Life} {Gui.FocusedField}");
        else if (Gui.IsDrawing && !isHeld && before.Hits > 0) EngineLog.Info($"Clear :{id.Id} {before.Hits} {before.Life} {Gui.FocusedField}");
        Gui.Label($"{isHeld}:{isHit} {(Gui.IsDrawing ? "Repaint" : "Layout")} {Gui.IsDrawing} {id.Id} {data.Hits} {data.Life}");
    }
}

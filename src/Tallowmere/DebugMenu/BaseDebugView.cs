using Tallowmere.App;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>A page of the developers' menu, about one part of the game.</summary>
public abstract class BaseDebugView
{
    /// <summary>The seconds until a button that is held repeats its action for the first time.</summary>
    protected const float FirstDelay = .75f;

    /// <summary>The seconds between the next repetitions.</summary>
    protected const float RepeatDelay = .1f;

    /// <summary>The number of frames in which a second press confirms an action that cannot be undone.</summary>
    internal const int FramesToConfirm = 240;

    protected AppManager _app = null!;

    public void Initialize(AppManager app)
    {
        _app = app;
        OnInitialize();
    }

    public void Shutdown() => OnShutdown();

    /// <summary>Called when the page is opened.</summary>
    public void Open() => OnOpen();

    /// <summary>Called in every frame, also while the page is not shown.</summary>
    public virtual void Update() { }

    /// <summary>Draws the page in the menu's window.</summary>
    public abstract void DrawView();

    protected virtual void OnInitialize() { }

    protected virtual void OnOpen() { }

    protected virtual void OnShutdown() { }

    // ---- Controls for several pages ----

    /// <summary>Draws a field for a filter, and returns its text; null if it was just cleared.</summary>
    protected static string? DrawFilterBar(string? filterString)
    {
        using var row = Gui.Horizontal();
        GUIUtils.GUILayoutResizingLabel("Filter:", 1.1f);
        var written = Gui.TextArea(filterString);
        return Gui.Button("Clear", GUIUtils.Sized(Gui.Skin.Button, "Clear", 1.1f)) ? null : written;
    }

    /// <summary>Draws a button that does nothing while the game is loading.</summary>
    protected bool GuardedButton(string label) => Gui.Button(label) && !_app.IsLoading;

    /// <summary>Draws a button that adds an amount, repeatedly while it is held. The name identifies the button on its page.</summary>
    protected static bool DrawAddButton(Dictionary<string, GUIUtils.GUIId> ids, string name, int delta)
    {
        if (!ids.TryGetValue(name, out var id)) ids[name] = id = GUIUtils.GetUniqueGUIId();
        return GUIUtils.GUILayoutRepeatButton(id, $"{(delta >= 1 ? "+" : "")}{delta}", FirstDelay, RepeatDelay);
    }

    /// <summary>Draws a text field, and updates the given text.</summary>
    protected static void DrawEntry(ref string text) => text = GUIUtils.GUILayoutTextArea("", text);

    /// <summary>Draws a text that can be selected and copied, but not changed.</summary>
    protected static void DrawText(string text) => Gui.TextArea(text, Small);

    protected static GuiStyle Small => Gui.Skin.TextArea with { FontSize = 9 };

    protected static GuiStyle Italic => Gui.Skin.Label with { IsItalic = true };
}

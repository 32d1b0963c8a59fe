using Tallowmere.App;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>A page of the developers' menu, about one part of the game.</summary>
public abstract class BaseDebugView
{
    /// <summary>Of buttons that go on while they are held: seconds from the first hit to the second, and between later ones.</summary>
    protected const float FirstDelay = .75f, RepeatDelay = .1f;

    /// <summary>For so long a button that undoes much asks to be pressed again.</summary>
    internal const int FramesToConfirm = 240;

    protected AppManager _app = null!;

    public void Initialize(AppManager app)
    {
        _app = app;
        OnInitialize();
    }

    public void Shutdown() => OnShutdown();

    /// <summary>It comes into view.</summary>
    public void Open() => OnOpen();

    /// <summary>Every frame, seen or not.</summary>
    public virtual void Update() { }

    /// <summary>Says what is seen, in the menu's window.</summary>
    public abstract void DrawView();

    protected virtual void OnInitialize() { }

    protected virtual void OnOpen() { }

    protected virtual void OnShutdown() { }

    // ---- What several pages have ----

    /// <summary>Gives the text to look for; null when it was cleared just now.</summary>
    protected static string? DrawFilterBar(string? filterString)
    {
        using var row = Gui.Horizontal();
        GUIUtils.GUILayoutResizingLabel("Filter:", 1.1f);
        var written = Gui.TextArea(filterString);
        return Gui.Button("Clear", GUIUtils.Sized(Gui.Skin.Button, "Clear", 1.1f)) ? null : written;
    }

    /// <summary>A button that does nothing while the game is loading.</summary>
    protected bool GuardedButton(string label) => Gui.Button(label) && !_app.IsLoading;

    /// <summary>A button that adds so many, and goes on while it is held. Its name is the page's own.</summary>
    protected static bool DrawAddButton(Dictionary<string, GUIUtils.GUIId> ids, string name, int delta)
    {
        if (!ids.TryGetValue(name, out var id)) ids[name] = id = GUIUtils.GetUniqueGUIId();
        return GUIUtils.GUILayoutRepeatButton(id, $"{(delta >= 1 ? "+" : "")}{delta}", FirstDelay, RepeatDelay);
    }

    /// <summary>A field that belongs to the page.</summary>
    protected static void DrawEntry(ref string text) => text = GUIUtils.GUILayoutTextArea("", text);

    /// <summary>A text that can be marked and copied, but not changed.</summary>
    protected static void DrawText(string text) => Gui.TextArea(text, Small);

    protected static GuiStyle Small => Gui.Skin.TextArea with { FontSize = 9 };

    protected static GuiStyle Italic => Gui.Skin.Label with { IsItalic = true };
}

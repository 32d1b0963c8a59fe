using System.Numerics;
using Tallowmere.Account.Terms;
using Tallowmere.DebugMenu;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.Tests.DebugMenu;

/// <summary>Base for tests of the developers' menu: the whole game, in a window that is high enough to show every button of a page.</summary>
public abstract class MenuTest : ReadyGameTest
{
    readonly CapturedEngineLog log;

    protected MenuTest() : base(isForDevelopers: true)
    {
        Scene.ScreenSize = new(1080, 30000);
        log = new();
        Frames(2);
    }

    protected DebugManager Menu => App.DebugMenu;

    protected GuiView View => Scene.Find<GuiView>()!;

    protected IReadOnlyList<LogEntry> Logged => log.Entries;

    /// <summary>Steps frames until a restarted game has loaded, and accepts the terms if they are shown.</summary>
    protected void Load() => Polling.Until(() => !App.IsLoading, () =>
    {
        if (UI.PopupsOpen && Scene.Find<TermsOfServiceController>() is { IsOpen: true, IsClosing: false } terms) terms.OnAcceptButtonClicked();
        Frames();
    }, "the game to load");

    protected void OpenPage(string name)
    {
        Menu.DebugMenuShowing = true;
        Frames();
        if (View.Find("Back") is not null) Press("Back");
        Press(name);
    }

    /// <summary>Taps the button with this label. Returns false if there is none.</summary>
    protected bool Press(string label)
    {
        if (View.Find(label) is not { } place) return false;
        Tap(place);
        return true;
    }

    /// <summary>Finds a text field by its current text, and replaces that.</summary>
    protected void Write(string current, string text)
    {
        Tap(View.Find(current)!.Value);
        Scene.Input.PressKey(Vessel.Input.Key.A, withControl: true);
        Scene.Input.EnterText(text);
        Frames(2);
    }

    void Tap(Vector2 place)
    {
        Scene.Input.Tap(place, () => Frames());
        Frames();
    }

    public override void Dispose()
    {
        log.Dispose();
        Device.AddressOpener = null;
        base.Dispose();
        GC.SuppressFinalize(this);
    }
}

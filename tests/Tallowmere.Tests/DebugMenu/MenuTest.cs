using System.Numerics;
using Tallowmere.Account.Terms;
using Tallowmere.DebugMenu;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.Tests.DebugMenu;

/// <summary>A game that somebody develops, in a window so high that every button of a menu is seen.</summary>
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

    /// <summary>Lets a game load that has begun anew, for a player who agrees to everything.</summary>
    protected void Load() => Patience.Until(() => !App.IsLoading, () =>
    {
        if (UI.PopupsOpen && Scene.Find<TermsOfServiceController>() is { IsOpen: true, IsLeaving: false } terms) terms.OnAcceptButtonClicked();
        Frames();
    }, "the game to load");

    protected void OpenPage(string name)
    {
        Menu.DebugMenuShowing = true;
        Frames();
        if (View.Find("Back") is not null) Press("Back");
        Press(name);
    }

    /// <summary>Says whether there was something to press.</summary>
    protected bool Press(string label)
    {
        if (View.Find(label) is not { } place) return false;
        Tap(place);
        return true;
    }

    /// <summary>Writes in the field that says so, in place of that.</summary>
    protected void Write(string said, string text)
    {
        Tap(View.Find(said)!.Value);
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

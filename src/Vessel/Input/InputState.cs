using System.Numerics;
using System.Runtime.InteropServices;

namespace Vessel.Input;

/// <summary>The keys that the engine's own controls and games like ours ask for; all others arrive as text.</summary>
public enum Key { Escape, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, A, C, R, V, X, Y, Z, F1, F2, F3, F5, F11, F12 }

/// <summary>
/// What the player does: a window, or a test, tells it as it happens, and the scene takes it in at the beginning of the
/// next frame. Places are in pixels of the screen, y upwards.
/// </summary>
public sealed class InputState
{
    readonly Queue<Action> happened = new();
    readonly HashSet<Key> held = [], pressed = [], released = [], used = [];
    readonly List<Touch> touches = [];
    readonly Pointer pointer;
    bool isDown;
    IKeyboardTarget? keyboard;

    internal InputState(Scene scene) => pointer = new(scene);

    // ---- For whoever owns the window ----

    public void MovePointer(Vector2 screen) => happened.Enqueue(() =>
    {
        if (isDown) touches.Add(new(screen, IsPress: false));
        pointer.MoveTo(PointerPosition = screen);
    });

    public void PressPointer(Vector2 screen) => happened.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        isDown = true;
        touches.Add(new(screen, IsPress: true));
        pointer.Press();
    });

    public void ReleasePointer(Vector2 screen) => happened.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        isDown = false;
        pointer.Release();
    });

    /// <summary>Lets go of whatever is pressed, without a click: the window is out of sight, and hears of no release.</summary>
    public void CancelPress() => happened.Enqueue(() =>
    {
        isDown = false;
        pointer.Cancel();
    });

    /// <summary>Turns the wheel, or moves two fingers: notches, upwards and to the right.</summary>
    public void Scroll(Vector2 notches) => happened.Enqueue(() => pointer.Scroll(notches));

    /// <summary>A key goes down, or is repeated because it stays there.</summary>
    public void PressKey(Key key, bool withControl = false, bool withShift = false) => happened.Enqueue(() =>
    {
        if (Uses(key, withControl, withShift)) used.Add(key);
        if (used.Contains(key)) return;   // also when it is repeated after the control is done
        if (held.Add(key)) pressed.Add(key);
    });

    public void ReleaseKey(Key key) => happened.Enqueue(() =>
    {
        used.Remove(key);
        if (held.Remove(key)) released.Add(key);
    });

    /// <summary>Whether a control takes the key: then nobody else sees it, nor its release.</summary>
    bool Uses(Key key, bool withControl, bool withShift)
    {
        for (var i = KeyTakers.Count - 1; i >= 0; i--)
            if (KeyTakers[i].OnKey(key, withControl, withShift)) return true;
        return Keyboard?.OnKey(key, withControl, withShift) == true;
    }

    public void EnterText(string text) => happened.Enqueue(() => Keyboard?.OnText(text));

    // ---- For the game ----

    /// <summary>Whether the primary button, or a finger, is down. A press shorter than a frame counts for one frame.</summary>
    public bool IsPointerHeld => isDown || touches.Exists(static t => t.IsPress);

    public Vector2 PointerPosition { get; private set; }

    /// <summary>All the places at which the pointer was down since the last frame, in order. A quick finger turns between two frames.</summary>
    public ReadOnlySpan<Touch> Touches => CollectionsMarshal.AsSpan(touches);

    /// <summary>Whether it has gone down since the last frame. However long it is held, that happens once.</summary>
    public bool WasPressed(Key key) => pressed.Contains(key);

    public bool WasReleased(Key key) => released.Contains(key);

    /// <summary>Whoever takes what is typed, or null. The window shows a keyboard on the screen, where there is one.</summary>
    public IKeyboardTarget? Keyboard { get => keyboard.OrNull(); set => keyboard = value; }

    /// <summary>Who is asked for each key before whoever has the keyboard, the last one first: what is open over everything else.</summary>
    public List<IKeyTaker> KeyTakers { get; } = [];

    /// <summary>Whether something lies over the whole screen. Then whoever is behind it leaves touches and keys alone.</summary>
    public bool IsCovered => KeyTakers.Exists(static taker => taker is InputCover);

    /// <summary>What was copied last; the window shares it with other programs.</summary>
    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    internal void Dispatch()
    {
        touches.Clear();
        pressed.Clear();
        released.Clear();
        for (var left = happened.Count; left > 0; left--) Guard.Run(happened.Dequeue(), static act => act());
        pointer.Look();
    }

    sealed class OwnClipboard : IClipboard { public string Text { get; set; } = ""; }
}

/// <summary>A place on the screen where the pointer was down, or went down just then.</summary>
public readonly record struct Touch(Vector2 Place, bool IsPress);

public interface IKeyTaker
{
    /// <summary>Says whether it has used the key.</summary>
    bool OnKey(Key key, bool withControl, bool withShift);
}

/// <summary>Takes what is typed while it has the keyboard.</summary>
public interface IKeyboardTarget : IKeyTaker
{
    void OnText(string text);
}

public interface IClipboard
{
    string Text { get; set; }
}

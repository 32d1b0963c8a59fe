using System.Numerics;
using System.Runtime.InteropServices;

namespace Vessel.Input;

/// <summary>The keys that the engine's controls and the game handle. All others are only received as text.</summary>
public enum Key { Escape, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, A, C, R, V, X, Y, Z, F1, F2, F3, F5, F11, F12 }

/// <summary>
/// The player's input. A window or a test reports it as it happens, and the scene handles it at the beginning of the next frame. Positions are in
/// pixels of the screen, with y upwards.
/// </summary>
public sealed class InputState
{
    readonly Queue<Action> queue = new();
    readonly HashSet<Key> held = [], pressed = [], released = [], used = [];
    readonly List<Touch> touches = [];
    readonly Pointer pointer;
    bool isDown;
    IKeyboardTarget? keyboard;

    internal InputState(Scene scene) => pointer = new(scene);

    // ---- For the window or a test ----

    public void MovePointer(Vector2 screen) => queue.Enqueue(() =>
    {
        if (isDown) touches.Add(new(screen, IsPress: false));
        pointer.MoveTo(PointerPosition = screen);
    });

    public void PressPointer(Vector2 screen) => queue.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        isDown = true;
        touches.Add(new(screen, IsPress: true));
        pointer.Press();
    });

    public void ReleasePointer(Vector2 screen) => queue.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        isDown = false;
        pointer.Release();
    });

    /// <summary>Ends a press without a click. Called when the window is hidden, since it does not receive the release then.</summary>
    public void CancelPress() => queue.Enqueue(() =>
    {
        isDown = false;
        pointer.Cancel();
    });

    /// <summary>Reports that the wheel was turned or two fingers moved, in notches; positive is up and to the right.</summary>
    public void Scroll(Vector2 notches) => queue.Enqueue(() => pointer.Scroll(notches));

    /// <summary>Reports that a key was pressed, or is repeated because it is held.</summary>
    public void PressKey(Key key, bool withControl = false, bool withShift = false) => queue.Enqueue(() =>
    {
        if (Uses(key, withControl, withShift)) used.Add(key);
        if (used.Contains(key)) return;   // the game does not receive a used key until it is released and pressed again
        if (held.Add(key)) pressed.Add(key);
    });

    public void ReleaseKey(Key key) => queue.Enqueue(() =>
    {
        used.Remove(key);
        if (held.Remove(key)) released.Add(key);
    });

    /// <summary>Offers a key to all handlers. Returns whether one has used it; then the game receives neither the key nor its release.</summary>
    bool Uses(Key key, bool withControl, bool withShift)
    {
        for (var i = KeyTakers.Count - 1; i >= 0; i--)
            if (KeyTakers[i].OnKey(key, withControl, withShift)) return true;
        return Keyboard?.OnKey(key, withControl, withShift) == true;
    }

    public void EnterText(string text) => queue.Enqueue(() => Keyboard?.OnText(text));

    // ---- For the game ----

    /// <summary>Whether the primary button, or a finger, is down. A press shorter than a frame counts for one frame.</summary>
    public bool IsPointerHeld => isDown || touches.Exists(static t => t.IsPress);

    public Vector2 PointerPosition { get; private set; }

    /// <summary>All positions at which the pointer was down since the last frame, in order: a quick finger can change its direction between two frames.</summary>
    public ReadOnlySpan<Touch> Touches => CollectionsMarshal.AsSpan(touches);

    /// <summary>Whether a key was pressed since the last frame. A key that is held is reported only once.</summary>
    public bool WasPressed(Key key) => pressed.Contains(key);

    public bool WasReleased(Key key) => released.Contains(key);

    /// <summary>
    /// The component that has the keyboard focus and receives typed text; null for none. While there is one, the window shows an on-screen keyboard, if
    /// the system has one.
    /// </summary>
    public IKeyboardTarget? Keyboard { get => keyboard.OrNull(); set => keyboard = value; }

    /// <summary>
    /// Handlers that receive each key before <see cref="Keyboard"/>, the last one first. Components that are open over everything else add themselves.
    /// </summary>
    public List<IKeyTaker> KeyTakers { get; } = [];

    /// <summary>Whether something covers the whole screen. Code behind it must ignore touches and keys then.</summary>
    public bool IsCovered => KeyTakers.Exists(static taker => taker is InputCover);

    /// <summary>The clipboard. A window replaces it with the one that all programs share.</summary>
    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    /// <summary>Handles the input that was reported since the last frame.</summary>
    internal void Dispatch()
    {
        touches.Clear();
        pressed.Clear();
        released.Clear();
        for (var left = queue.Count; left > 0; left--) Guard.Run(queue.Dequeue(), static act => act());
        pointer.Look();
    }

    sealed class OwnClipboard : IClipboard { public string Text { get; set; } = ""; }
}

/// <summary>A position on the screen at which the pointer was down, and whether it was pressed there.</summary>
public readonly record struct Touch(Vector2 Place, bool IsPress);

/// <summary>Handles keys.</summary>
public interface IKeyTaker
{
    /// <summary>Returns whether the key was used. If so, no other handler receives it.</summary>
    bool OnKey(Key key, bool withControl, bool withShift);
}

/// <summary>Receives typed text while it is the <see cref="InputState.Keyboard"/>.</summary>
public interface IKeyboardTarget : IKeyTaker
{
    void OnText(string text);
}

public interface IClipboard
{
    string Text { get; set; }
}

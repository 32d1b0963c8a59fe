using System.Numerics;

namespace Vessel.Input;

/// <summary>The keys that the engine's own controls and games like ours ask for; all others arrive as text.</summary>
public enum Key { Escape, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, PageUp, PageDown, A, C, V, X, Y, Z, F1, F2, F3, F5, F11, F12 }

/// <summary>
/// What the player does: a window, or a test, tells it as it happens, and the scene takes it in at the beginning of the
/// next frame. Places are in pixels of the screen, y upwards.
/// </summary>
public sealed class InputState
{
    readonly Queue<Action> happened = new();
    readonly HashSet<Key> held = [], pressed = [], released = [];
    readonly Pointer pointer;
    bool isDown;
    IKeyboardTarget? keyboard;

    internal InputState(Scene scene) => pointer = new(scene);

    // ---- For whoever owns the window ----

    public void MovePointer(Vector2 screen) => happened.Enqueue(() => pointer.MoveTo(PointerPosition = screen));

    public void PressPointer(Vector2 screen) => happened.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        (isDown, PressedAt) = (true, screen);
        pointer.Press();
    });

    public void ReleasePointer(Vector2 screen) => happened.Enqueue(() =>
    {
        pointer.MoveTo(PointerPosition = screen);
        isDown = false;
        pointer.Release();
    });

    /// <summary>Turns the wheel, or moves two fingers: notches, upwards and to the right.</summary>
    public void Scroll(Vector2 notches) => happened.Enqueue(() => pointer.Scroll(notches));

    /// <summary>A key goes down, or is repeated because it stays there.</summary>
    public void PressKey(Key key, bool withControl = false, bool withShift = false) => happened.Enqueue(() =>
    {
        held.Add(key);
        pressed.Add(key);
        Keyboard?.OnKey(key, withControl, withShift);
    });

    public void ReleaseKey(Key key) => happened.Enqueue(() =>
    {
        held.Remove(key);
        released.Add(key);
    });

    public void EnterText(string text) => happened.Enqueue(() => Keyboard?.OnText(text));

    // ---- For the game ----

    /// <summary>Whether the primary button, or a finger, is down. A press shorter than a frame counts for one frame.</summary>
    public bool IsPointerHeld => isDown || PressedAt is not null;

    public Vector2 PointerPosition { get; private set; }

    /// <summary>Where the pointer went down in this frame. A quick finger is somewhere else by now.</summary>
    public Vector2? PressedAt { get; private set; }

    public bool IsHeld(Key key) => held.Contains(key);

    public bool WasPressed(Key key) => pressed.Contains(key);

    public bool WasReleased(Key key) => released.Contains(key);

    /// <summary>Whoever takes what is typed, or null. The window shows a keyboard on the screen, where there is one.</summary>
    public IKeyboardTarget? Keyboard { get => keyboard.OrNull(); set => keyboard = value; }

    /// <summary>What was copied last; the window shares it with other programs.</summary>
    public IClipboard Clipboard { get; set; } = new OwnClipboard();

    internal void Dispatch()
    {
        PressedAt = null;
        pressed.Clear();
        released.Clear();
        for (var left = happened.Count; left > 0; left--) Guard.Run(happened.Dequeue(), static act => act());
        pointer.Look();
    }

    sealed class OwnClipboard : IClipboard { public string Text { get; set; } = ""; }
}

/// <summary>Takes what is typed while it has the keyboard.</summary>
public interface IKeyboardTarget
{
    void OnText(string text);
    void OnKey(Key key, bool withControl, bool withShift);
}

public interface IClipboard
{
    string Text { get; set; }
}

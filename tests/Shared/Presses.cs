using System.Numerics;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

/// <summary>Simulates presses of the pointer, of keys, and of buttons, which are found by their names.</summary>
static class Presses
{
    /// <summary>Presses and releases the pointer at a place, in pixels of the screen.</summary>
    /// <param name="frame">Runs a frame. Called after the press and after the release; if null, both are handled in the next frame.</param>
    public static void Tap(this InputState input, Vector2 place, Action? frame = null)
    {
        input.PressPointer(place);
        frame?.Invoke();
        input.ReleasePointer(place);
        frame?.Invoke();
    }

    /// <summary>Presses and releases a key, and runs frames like <see cref="Tap"/>.</summary>
    public static void TapKey(this InputState input, Key key, Action? frame = null)
    {
        input.PressKey(key);
        frame?.Invoke();
        input.ReleaseKey(key);
        frame?.Invoke();
    }

    /// <summary>Clicks a button of a screen.</summary>
    public static void Press(this Component screen, string button) => screen.Object.FindButton(button).Click();

    /// <summary>Returns the first active button with that name below an object, and fails if there is none.</summary>
    public static Button FindButton(this SceneObject parent, string name) =>
        parent.GetAllBelow<Button>().FirstOrDefault(found => found.Object.IsActive && found.Object.Name == name)
        ?? throw new InvalidOperationException($"{parent.Name} has no active button '{name}'.");

    /// <summary>Returns the pixel of the screen at which a point of an object is drawn; by default its middle.</summary>
    public static Vector2 PlaceOnScreen(this SceneObject target, Vector2 point = default)
    {
        var place = Camera.Showing(target)!.WorldToScreen(target.Transform.ToWorldPoint(new(point, 0)));
        return new(place.X, place.Y);
    }
}

using System.Numerics;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

/// <summary>Presses places of the screen, keys, and buttons by their names.</summary>
static class Presses
{
    /// <summary>Presses and releases the pointer at a place, in pixels of the screen.</summary>
    /// <param name="frame">Lets a frame pass, after the press and after the release. Without it, both fall into the next frame.</param>
    public static void Tap(this InputState input, Vector2 place, Action? frame = null)
    {
        input.PressPointer(place);
        frame?.Invoke();
        input.ReleasePointer(place);
        frame?.Invoke();
    }

    /// <summary>Presses and releases a key, with the same frames.</summary>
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

    /// <summary>Returns the pixel of the screen at which a point of an object is seen; its middle by default.</summary>
    public static Vector2 PlaceOnScreen(this SceneObject target, Vector2 point = default)
    {
        var place = Camera.Showing(target)!.WorldToScreen(target.Transform.ToWorldPoint(new(point, 0)));
        return new(place.X, place.Y);
    }
}

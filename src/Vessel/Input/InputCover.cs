namespace Vessel.Input;

/// <summary>
/// Added to an object that covers the whole screen, to block input for everything behind it. Keys, except function keys, do not reach other handlers;
/// code that reads touches itself must check <see cref="InputState.IsCovered"/>.
/// </summary>
public sealed class InputCover : Component, IKeyTaker
{
    /// <summary>Values for <see cref="Order"/>, from back to front.</summary>
    public const int Menu = 0, OverMenus = 1, OverEverything = 2;

    /// <summary>The cover with the highest order is in front and receives keys first.</summary>
    public int Order;

    /// <summary>Called when Escape is pressed, unless a text field on the covering object uses the key.</summary>
    public Action? Escaped;

    protected override void OnEnabled()
    {
        var takers = Scene.Input.KeyTakers;
        var before = takers.FindIndex(taker => taker is InputCover other && other.Order > Order);
        takers.Insert(before < 0 ? takers.Count : before, this);
        if (before < 0) Scene.Input.Keyboard = null;   // the text field that has the keyboard focus is behind the cover
    }

    protected override void OnDisabled() => Object.Scene?.Input.KeyTakers.Remove(this);

    public bool OnKey(Key key, bool withControl, bool withShift)
    {
        if (key >= Key.F1) return false;
        if (Writer?.OnKey(key, withControl, withShift) != true && key is Key.Escape) Escaped?.Invoke();
        return true;
    }

    /// <summary>The component that has the keyboard focus, if it belongs to the covering object; otherwise null.</summary>
    IKeyboardTarget? Writer => Scene.Input.Keyboard is Component writer && writer.Object.GetAbove<InputCover>() == this ? (IKeyboardTarget)writer : null;
}

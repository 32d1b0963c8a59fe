namespace Vessel.Input;

/// <summary>
/// Belongs to what lies over the whole screen: no key reaches what is behind it, and those who ask for touches themselves see that they
/// are <see cref="InputState.IsCovered">covered</see>. Function keys belong to the program, and pass.
/// </summary>
public sealed class InputCover : Component, IKeyTaker
{
    /// <summary>Menus are the lowest.</summary>
    public const int Menu = 0, OverMenus = 1, OverEverything = 2;

    /// <summary>Of several, the one with the highest number lies in front.</summary>
    public int Order;

    /// <summary>What Escape does, unless somebody who is writing uses it.</summary>
    public Action? Escaped;

    protected override void OnEnabled()
    {
        var takers = Scene.Input.KeyTakers;
        var before = takers.FindIndex(taker => taker is InputCover other && other.Order > Order);
        takers.Insert(before < 0 ? takers.Count : before, this);
        if (before < 0) Scene.Input.Keyboard = null;   // whoever was being written in lies behind it
    }

    protected override void OnDisabled() => Object.Scene?.Input.KeyTakers.Remove(this);

    public bool OnKey(Key key, bool withControl, bool withShift)
    {
        if (key >= Key.F1) return false;
        if (Writer?.OnKey(key, withControl, withShift) != true && key is Key.Escape) Escaped?.Invoke();
        return true;
    }

    /// <summary>Whoever has the keyboard, if it lies on what this belongs to.</summary>
    IKeyboardTarget? Writer => Scene.Input.Keyboard is Component writer && writer.Object.GetAbove<InputCover>() == this ? (IKeyboardTarget)writer : null;
}

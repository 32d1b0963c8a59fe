using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.UI.Popups;

/// <summary>
/// Lets a key press the button on its object. Every enabled one responds to the key: the <see cref="UIManager"/> enables only those of the
/// topmost screen or popup.
/// </summary>
public abstract class KeyButton : Component
{
    Button? button;

    protected abstract Key Key { get; }

    protected override void OnStarted()
    {
        button = Object.Get<Button>();
        if (button is null) Enabled = false;
    }

    protected override void OnUpdate()
    {
        if (!Scene.Input.WasReleased(Key) || Scene.Input.IsCovered || UniqueTask.IsTaskInProgress || AppManager.singleton.UIManager.IsWaiting) return;
        if (AppManager.singleton.ScriptableActionManager.IsScriptActive()) return;
        button?.Click();
    }
}

/// <summary>Marks the button that the back key of a phone presses, which is Escape elsewhere.</summary>
public sealed class AndroidBackButton : KeyButton
{
    protected override Key Key => Key.Escape;
}

/// <summary>Marks the main button of a sheet, which Enter presses. Not for buttons that give something up, or pay.</summary>
public sealed class EnterButton : KeyButton
{
    protected override Key Key => Key.Enter;
}

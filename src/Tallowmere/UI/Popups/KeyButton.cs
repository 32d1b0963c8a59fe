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

    /// <summary>Whether the key works while a script runs. Only the screen of the stories needs that, because scripts open it.</summary>
    [Cloned] internal bool _worksInScripts;

    protected override void OnStarted()
    {
        button = Object.Get<Button>();
        if (button is null) Enabled = false;
    }

    protected override void OnUpdate()
    {
        if (!Scene.Input.WasReleased(Key) || Scene.Input.IsCovered || UniqueTask.IsTaskInProgress || AppManager.singleton.UIManager.IsLoadingOverlayOpen) return;
        if (!_worksInScripts && AppManager.singleton.ScriptableActionManager.IsScriptActive()) return;
        button?.Click();
    }
}

/// <summary>Lets the back key of a phone, or Escape on a computer, press the button.</summary>
public sealed class AndroidBackButton : KeyButton
{
    protected override Key Key => Key.Escape;
}

/// <summary>Lets Enter press the button, which should be the main one of a sheet. Not for buttons that abandon something or cost something.</summary>
public sealed class EnterButton : KeyButton
{
    protected override Key Key => Key.Enter;
}

using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.UI.Popups;

/// <summary>
/// Lets the back key of a phone, which is Escape elsewhere, press the button on its object. Every one that is switched on
/// hears the key: the <see cref="UIManager"/> leaves it to those of the topmost screen or popup.
/// </summary>
public sealed class AndroidBackButton : Component
{
    UIButton? gameButton;
    Button? vesselButton;

    protected override void OnStarted()
    {
        (gameButton, vesselButton) = (Object.Get<UIButton>(), Object.Get<Button>());
        if (vesselButton is null) Enabled = false;   // the game's own buttons are among these
    }

    protected override void OnUpdate()
    {
        if (!Scene.Input.WasReleased(Key.Escape) || Scene.Input.IsCovered || UniqueTask.IsTaskInProgress) return;
        if (AppManager.singleton.ScriptableActionManager.IsScriptActive()) return;
        (gameButton ?? vesselButton)?.Click();
    }
}

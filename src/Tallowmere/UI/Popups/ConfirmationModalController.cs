using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>Asks the player to confirm or cancel an action.</summary>
public class ConfirmationModalController : Popup
{
    [Cloned] internal Text _title = null!, _mainText = null!, _confirmText = null!, _cancelText = null!;
    Action? confirmCallback, cancelCallback;

    protected override bool OnInit() => true;

    /// <summary>Shows the localised texts of these keys. At most one of the two callbacks is called, and only once.</summary>
    public void Open(string titleLocKey, string mainTextLocKey, UIStack stack, Action? confirmCallback, Action? cancelCallback, string confirmTextLocKey, string cancelTextLocKey)
    {
        (_title.Content, _mainText.Content) = (Localize(titleLocKey), Localize(mainTextLocKey));
        (_confirmText.Content, _cancelText.Content) = (Localize(confirmTextLocKey), Localize(cancelTextLocKey));
        (this.confirmCallback, this.cancelCallback) = (confirmCallback, cancelCallback);
        Open(null, stack: stack);
    }

    public void OnConfirm() => Answer(confirmCallback);

    public void OnCancel() => Answer(cancelCallback);

    void Answer(Action? callback)
    {
        confirmCallback = cancelCallback = null;   // the buttons can still be pressed while the popup fades out
        callback?.Invoke();
        Close();
    }

    string Localize(string key) => _appManager.LocalizationManager.Localize(key);
}

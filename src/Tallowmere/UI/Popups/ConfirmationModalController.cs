using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>Asks the player whether to go on with something.</summary>
public class ConfirmationModalController : Popup
{
    [Cloned] internal Text _title = null!, _mainText = null!, _confirmText = null!, _cancelText = null!;
    Action? confirmCallback, cancelCallback;

    protected override bool OnInit() => true;

    /// <summary>Shows the texts of these keys. Of the two callbacks at most one is called, once.</summary>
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
        confirmCallback = cancelCallback = null;   // it can still be pressed while it fades
        callback?.Invoke();
        Close();
    }

    string Localize(string key) => _appManager.LocalizationManager.Localize(key);
}

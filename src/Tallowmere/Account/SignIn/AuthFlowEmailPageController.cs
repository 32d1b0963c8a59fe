using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Asks for an address: the first one, or one that takes its place.</summary>
public sealed class AuthFlowEmailPageController : AuthFlowInputPageController
{
    [Cloned] internal Text _title = null!, _currentEmail = null!;

    public event Action<string>? _onSubmit;
    public event Action? _onBack;

    /// <param name="onSubmit">Takes what was written.</param>
    /// <param name="onBack">Leads back.</param>
    /// <param name="clearField">Whether what was written here before is of no use.</param>
    /// <param name="currentEmail">The address that the player has, if it is to be changed.</param>
    public void Setup(Action<string> onSubmit, Action onBack, bool clearField, string? currentEmail)
    {
        (_onSubmit, _onBack) = (onSubmit, onBack);
        if (clearField) _inputField.Value = "";
        var isChange = !string.IsNullOrEmpty(currentEmail);
        _title.Content = isChange ? "Your new address" : "Your address";
        _currentEmail.Object.SetActive(isChange);
        _currentEmail.Content = "Current E-mail: " + currentEmail;
        Busy = false;
    }

    public void OnSubmitBtn()
    {
        if (!IsFree) return;
        ClearError();
        Busy = true;
        _onSubmit?.Invoke(Written);
    }

    public void OnBackBtn()
    {
        if (!IsFree) return;
        Busy = true;
        _onBack?.Invoke();
    }
}

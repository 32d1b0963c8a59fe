using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Asks for an email address: the player's first one, or a new one that replaces it.</summary>
public sealed class AuthFlowEmailPageController : AuthFlowInputPageController
{
    [Cloned] internal Text _title = null!, _currentEmail = null!;

    public event Action<string>? _onSubmit;
    public event Action? _onBack;

    /// <param name="onSubmit">Called with the entered address.</param>
    /// <param name="onBack">Called when the player goes back.</param>
    /// <param name="clearField">Whether to clear text that was entered before.</param>
    /// <param name="currentEmail">The address to replace; null or empty if the player has none.</param>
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
        _onSubmit?.Invoke(EnteredText);
    }

    public void OnBackBtn()
    {
        if (!IsFree) return;
        Busy = true;
        _onBack?.Invoke();
    }
}

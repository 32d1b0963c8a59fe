using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Asks for the code that was sent by email. If the game cannot continue without it, the player can only enter it or sign out.</summary>
public sealed class AuthFlowVerificationCodePage : AuthFlowInputPageController
{
    [Cloned] internal Text _description = null!;
    [Cloned] internal UIButton _resendButton = null!;
    [Cloned] internal SceneObject _resentMessage = null!, _backButton = null!, _logoutButton = null!;

    /// <summary>Seconds until the player can request another code.</summary>
    const double ResendPause = 60;

    double resentAt;
    Action<string>? onSubmit;
    Action? onResend, onBack;

    public void Setup(string? email, bool blocking, Action<string> onSubmit, Action onResend, Action onBack)
    {
        _description.Content = "Enter the verification code sent to " + email;
        (this.onSubmit, this.onResend, this.onBack) = (onSubmit, onResend, onBack);
        _inputField.Value = "";
        ShowResent(false);
        _backButton.SetActive(!blocking);
        _logoutButton.SetActive(blocking);
        Busy = false;
    }

    /// <summary>Shows the code itself, for services that send no emails.</summary>
    public void ShowCode(string code) => _description.Content = $"This game sends no emails, so the owl brings your code itself: {code}";

    public void OnSubmitBtn()
    {
        if (!IsFree) return;
        Busy = true;
        onSubmit?.Invoke(EnteredText);
    }

    public void OnResendCode()
    {
        if (!IsFree) return;
        ClearError();
        onResend?.Invoke();
        ShowResent(true);
        _inputField.Write();   // the click has taken the focus from it
    }

    public void OnBackBtn()
    {
        if (!IsFree) return;
        Busy = true;
        onBack?.Invoke();
    }

    protected override void OnUpdate()
    {
        if (_resentMessage.IsActiveSelf && Scene.Clock.RealTime - resentAt > ResendPause) ShowResent(false);
    }

    /// <summary>Shows either the message that another code was sent, or the button that requests one.</summary>
    public void ShowResent(bool isResent)
    {
        resentAt = Scene.Clock.RealTime;
        _resendButton.Object.SetActive(!isResent);
        _resentMessage.SetActive(isResent);
    }
}

using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Says what the next step costs, and asks whether to take it.</summary>
public sealed class AuthFlowConfirmationPageController : BasePageController
{
    [Cloned] internal Text _description = null!;

    public event Action? _onContinue, _onBack;

    public void Setup(string description, Action onContinue, Action onBack)
    {
        (_onContinue, _onBack) = (onContinue, onBack);
        _description.Content = description;
    }

    public void OnContinueBtn()
    {
        if (IsInteractionEnabled) _onContinue?.Invoke();
    }

    public void OnBackBtn()
    {
        if (IsInteractionEnabled) _onBack?.Invoke();
    }
}

using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Asks the player to confirm a step, and describes its consequences.</summary>
public sealed class AuthFlowConfirmationPageController : BasePageController
{
    [Cloned] internal Text _description = null!;

    /// <summary>The buttons for a step that deletes something. The main button goes back.</summary>
    [Cloned] internal SceneObject _costly = null!;

    /// <summary>The buttons for a harmless step. The main button continues.</summary>
    [Cloned] internal SceneObject _harmless = null!;

    public event Action? _onContinue, _onBack;

    public void Setup(string description, Action onContinue, Action onBack, bool isHarmless = false)
    {
        _costly.SetActive(!isHarmless);
        _harmless.SetActive(isHarmless);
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

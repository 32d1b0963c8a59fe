using Vessel;
using Vessel.UI;

namespace Tallowmere.Account.SignIn;

/// <summary>A page with an input field. It accepts no other input until the last one is processed.</summary>
public abstract class AuthFlowInputPageController : BasePageController
{
    [Cloned] internal InputField _inputField = null!;

    protected bool IsFree => IsInteractionEnabled && !Busy;

    /// <summary>The entered text without surrounding spaces, which can come from a phone's keyboard or from copying.</summary>
    protected string EnteredText => _inputField.Value.Trim();

    public override void OnError(string errorString)
    {
        base.OnError(errorString);
        Busy = false;
        _inputField.Write();
    }

    public override void OnEnterPage()
    {
        base.OnEnterPage();
        Busy = false;
        _inputField.Write();
    }

    public override void OnLeavePage()
    {
        base.OnLeavePage();
        _inputField.Leave();
    }
}

using Vessel;
using Vessel.UI;

namespace Tallowmere.Account.SignIn;

/// <summary>A page on which the player writes something. Until the answer has been looked at, it takes no other.</summary>
public abstract class AuthFlowInputPageController : BasePageController
{
    [Cloned] internal InputField _inputField = null!;

    protected bool IsFree => IsInteractionEnabled && !Busy;

    /// <summary>Without the blanks that a phone's keyboard adds behind a word, or that were copied along.</summary>
    protected string Written => _inputField.Value.Trim();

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

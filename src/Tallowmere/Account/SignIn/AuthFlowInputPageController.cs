using Vessel;
using Vessel.UI;

namespace Tallowmere.Account.SignIn;

/// <summary>A page on which the player writes something. Until the answer has been looked at, it takes no other.</summary>
public abstract class AuthFlowInputPageController : BasePageController
{
    [Cloned] internal InputField _inputField = null!;

    protected bool IsFree => IsInteractionEnabled && !Busy;

    public override void OnError(string errorString)
    {
        base.OnError(errorString);
        Busy = false;
    }

    public override void OnEnterPage()
    {
        base.OnEnterPage();
        Busy = false;
    }
}

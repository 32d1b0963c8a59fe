using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.Privacy;

/// <summary>Stands there while the next one is got ready.</summary>
public sealed class ComplianceLandingPageController : BasePageController;

/// <summary>Leads to what is known of the player.</summary>
public sealed class ComplianceRequestPageController : BasePageController
{
    [Cloned] internal Text _idLabel = null!;

    public event Action? _onRequest;

    public void Setup(Action onRequest, string playerId, string pin)
    {
        _onRequest = onRequest;
        _idLabel.Content = Describe(playerId, pin);
    }

    /// <summary>What players name to those who help them.</summary>
    internal static string Describe(string playerId, string pin) => $"Quarro ID: <color=#FFBD00>{playerId}</color>\nPIN: <color=#FFBD00>{pin}</color>";

    public void OnRequestBtn()
    {
        if (IsInteractionEnabled) _onRequest?.Invoke();
    }
}

/// <summary>Says that the player's data is being deleted, as they wished.</summary>
public sealed class CompliancePendingDeletePageController : BasePageController
{
    public event Action? _onCheckStatus;

    public void Setup(Action onCheckStatus) => _onCheckStatus = onCheckStatus;

    public void OnCheckStatusBtn()
    {
        if (IsInteractionEnabled) _onCheckStatus?.Invoke();
    }
}

/// <summary>Tells players who are shut out where to write and what to name, and leads to their other accounts.</summary>
public sealed class ComplianceSuspensionPageController : BasePageController
{
    [Cloned] internal Text _idLabel = null!, _addressLabel = null!;

    public event Action? _onWrite, _onOtherAccount;

    public void Setup(string playerId, string pin, string? supportAddress, Action onWrite, Action onOtherAccount)
    {
        (_onWrite, _onOtherAccount) = (onWrite, onOtherAccount);
        (_idLabel.Content, _addressLabel.Content) = (ComplianceRequestPageController.Describe(playerId, pin), supportAddress ?? "");
    }

    public void OnWriteBtn()
    {
        if (IsInteractionEnabled) _onWrite?.Invoke();
    }

    public void OnOtherAccountBtn()
    {
        if (IsInteractionEnabled) _onOtherAccount?.Invoke();
    }
}

/// <summary>Says that nothing is left, and offers to begin anew.</summary>
public sealed class ComplianceDeletedPageController : BasePageController
{
    public event Action? _onRestart;

    public void Setup(Action onRestart) => _onRestart = onRestart;

    public void OnRestartBtn()
    {
        if (IsInteractionEnabled) _onRestart?.Invoke();
    }
}

using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.Privacy;

/// <summary>An empty page that is shown while the next one is prepared.</summary>
public sealed class ComplianceLandingPageController : BasePageController;

/// <summary>Shows the player's id and PIN, and opens the portal with the player's data.</summary>
public sealed class ComplianceRequestPageController : BasePageController
{
    [Cloned] internal Text _idLabel = null!;

    public event Action? _onRequest;

    public void Setup(Action onRequest, string playerId, string pin)
    {
        _onRequest = onRequest;
        _idLabel.Content = Describe(playerId, pin);
    }

    /// <summary>Returns the id and the PIN, which players give to support, as formatted text.</summary>
    internal static string Describe(string playerId, string pin) => $"Quarro ID: <color=#FFBD00>{playerId}</color>\nPIN: <color=#FFBD00>{pin}</color>";

    public void OnRequestBtn()
    {
        if (IsInteractionEnabled) _onRequest?.Invoke();
    }
}

/// <summary>Says that the player's data is being deleted at their request.</summary>
public sealed class CompliancePendingDeletePageController : BasePageController
{
    public event Action? _onCheckStatus;

    public void Setup(Action onCheckStatus) => _onCheckStatus = onCheckStatus;

    public void OnCheckStatusBtn()
    {
        if (IsInteractionEnabled) _onCheckStatus?.Invoke();
    }
}

/// <summary>Tells suspended players how to contact support, and lets them use another account.</summary>
public sealed class ComplianceSuspensionPageController : BasePageController
{
    [Cloned] internal Text _idLabel = null!, _addressLabel = null!;

    /// <summary>The request to write to support, and the button for it.</summary>
    [Cloned] internal SceneObject _requestLabel = null!, _writeButton = null!;

    public event Action? _onWrite, _onOtherAccount;

    /// <param name="supportAddress">Null or empty if the support has none. The page then does not ask the player to write.</param>
    public void Setup(string playerId, string pin, string? supportAddress, Action onWrite, Action onOtherAccount)
    {
        (_onWrite, _onOtherAccount) = (onWrite, onOtherAccount);
        (_idLabel.Content, _addressLabel.Content) = (ComplianceRequestPageController.Describe(playerId, pin), supportAddress ?? "");
        foreach (var item in new[] { _requestLabel, _addressLabel.Object, _writeButton }) item.SetActive(!string.IsNullOrEmpty(supportAddress));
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

/// <summary>Says that the player's data was deleted, and offers to start again.</summary>
public sealed class ComplianceDeletedPageController : BasePageController
{
    public event Action? _onRestart;

    public void Setup(Action onRestart) => _onRestart = onRestart;

    public void OnRestartBtn()
    {
        if (IsInteractionEnabled) _onRestart?.Invoke();
    }
}

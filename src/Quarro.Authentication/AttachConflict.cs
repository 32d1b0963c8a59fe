using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>Reports that another account uses the login that a player wants to attach. The game asks the player what to do.</summary>
public sealed class AttachConflict
{
    public AttachConflict(LoginCredentials loginCredentials, Pid? playerId)
    {
        if (Preconditions.NotNull(loginCredentials, "loginCredentials")) (LoginCredentials, PlayerId) = (loginCredentials, playerId);
    }

    public LoginCredentials? LoginCredentials { get; }

    /// <summary>The player whose account uses the login; null when the service does not return it.</summary>
    public Pid? PlayerId { get; }
}

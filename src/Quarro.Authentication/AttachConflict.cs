using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Identity;

namespace Quarro.Authentication;

/// <summary>The login that a player wants to attach belongs to somebody already. The game asks the player what to do.</summary>
public sealed class AttachConflict
{
    public AttachConflict(LoginCredentials loginCredentials, Pid? playerId)
    {
        if (Preconditions.NotNull(loginCredentials, "loginCredentials")) (LoginCredentials, PlayerId) = (loginCredentials, playerId);
    }

    public LoginCredentials? LoginCredentials { get; }

    /// <summary>The player who has it, when the service says so.</summary>
    public Pid? PlayerId { get; }
}

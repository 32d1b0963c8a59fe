using Quarro.Qdk.Services.Identity;
using Tallowmere.Progress;

namespace Tallowmere.Account.SignIn;

/// <summary>One of the two saved games between which a player chooses.</summary>
public readonly record struct PlayerBlobCardModel
{
    /// <summary>Whether this is the game that is currently played on this computer.</summary>
    public bool IsCurrentBlob { get; init; }

    /// <summary>Whether the current game is a guest's.</summary>
    public bool IsAnonymous { get; init; }

    /// <summary>Whether both games are copies of the same player, from two computers.</summary>
    public bool IsCopy { get; init; }

    public required PlayerState State { get; init; }

    /// <summary>The email address of the other game's login; empty for other kinds of login.</summary>
    public string? Email { get; init; }

    /// <summary>The kind of login to which the other game belongs.</summary>
    public AuthenticationMethod AuthMethod { get; init; }
}

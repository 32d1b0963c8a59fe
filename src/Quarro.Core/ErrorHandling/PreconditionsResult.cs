namespace Quarro.Core.ErrorHandling;

/// <summary>The result of a check, which converts to true when the check passed.</summary>
public readonly struct PreconditionsResult(string? errorMessage)
{
    /// <summary>The line that was logged, or null when the check passed.</summary>
    public string? ErrorMessage { get; } = errorMessage;

    public static implicit operator bool(PreconditionsResult result) => result.ErrorMessage is null;
}

/// <summary>The type under whose name failed checks are logged.</summary>
public sealed class PreconditionsFail;

/// <summary>The authorisation of a service client, as far as the checks need it.</summary>
public interface IServiceAuthorization
{
    /// <summary>Whether the client is authorised as a signed-in user.</summary>
    bool HasUserAuth { get; }

    /// <summary>Whether the client is authorised as the application itself. Never true together with <see cref="HasUserAuth"/>.</summary>
    bool HasInternalAuth { get; }
}

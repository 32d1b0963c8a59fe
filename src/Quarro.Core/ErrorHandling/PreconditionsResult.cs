namespace Quarro.Core.ErrorHandling;

/// <summary>The outcome of a check; use it as a condition.</summary>
public readonly struct PreconditionsResult(string? errorMessage)
{
    /// <summary>The line that was logged, or null when the check passed.</summary>
    public string? ErrorMessage { get; } = errorMessage;

    public static implicit operator bool(PreconditionsResult result) => result.ErrorMessage is null;
}

/// <summary>Names the logger of failed checks.</summary>
public sealed class PreconditionsFail;

/// <summary>What the checks ask of a service client.</summary>
public interface IServiceAuthorization
{
    /// <summary>Whether it acts for a signed-in user.</summary>
    bool HasUserAuth { get; }

    /// <summary>Whether it acts for the application itself. Never together with <see cref="HasUserAuth"/>.</summary>
    bool HasInternalAuth { get; }
}

using System.Globalization;
using System.Text;

namespace Quarro.Core.ErrorHandling;

/// <summary>Runs several checks and collects their error messages. Pass it by reference: a copy would share the text but not the count.</summary>
public partial struct MultiPreconditions
{
    const int maxErrorMessageLength = 8192;
    const uint maxNumberMessages = 16;

    uint failCount;
    StringBuilder? errorMessage;
    int errorMessageLength;   // without the last line, which counts the messages left out

    public readonly bool IsSuccessful => failCount == 0;

    /// <summary>The messages of the failed checks, one per line; empty when every check passed.</summary>
    public readonly string ErrorMessage => errorMessage?.ToString() ?? "";

    public readonly PreconditionsResult AsPreconditionsResult() => new(errorMessage?.ToString());

    public PreconditionsResult HasUserAuth(IServiceAuthorization? serviceClient) => CheckForFailure(Preconditions.HasUserAuth(serviceClient));

    public PreconditionsResult HasInternalAuth(IServiceAuthorization? serviceClient) => CheckForFailure(Preconditions.HasInternalAuth(serviceClient));

    public PreconditionsResult HasUserOrInternalAuth(IServiceAuthorization? serviceClient) =>
        CheckForFailure(Preconditions.HasUserOrInternalAuth(serviceClient));

    /// <inheritdoc cref="Preconditions.HasUserOrInternalAuth{TId}"/>
    public PreconditionsResult HasUserOrInternalAuth<TId>(IServiceAuthorization? serviceClient, TId? id) where TId : struct =>
        CheckForFailure(Preconditions.HasUserOrInternalAuth(serviceClient, id));

    PreconditionsResult CheckForFailure(PreconditionsResult preconditionsResult)
    {
        if (preconditionsResult.ErrorMessage is not { } failure) return preconditionsResult;

        failCount++;
        if (failCount <= maxNumberMessages)
        {
            if (errorMessage is null) errorMessage = new();
            else errorMessage.Append(";\n");

            if (failure.Length <= maxErrorMessageLength) errorMessage.Append(failure);
            else errorMessage.Append(failure, 0, maxErrorMessageLength - 3).Append("...");
            errorMessageLength = errorMessage.Length;
        }
        else
        {
            errorMessage!.Length = errorMessageLength;
            errorMessage.Append(CultureInfo.InvariantCulture, $"\n{failCount - maxNumberMessages} additional error messages not included");
        }
        return preconditionsResult;
    }
}

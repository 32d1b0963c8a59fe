using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.ErrorHandling;

/// <summary>
/// Checks arguments and state without throwing. A failed check is logged and returns a result that converts to false, so that the caller
/// can return early: <c>if (!Preconditions.NotNull(name, "name")) return;</c>.
/// </summary>
public static partial class Preconditions
{
    static Action<string>? preconditionFailCallback;

    const string trueDefaultMessage = "Statement is not true.";
    const string falseDefaultMessage = "Statement is not false.";
    const string nullObjectDefaultMessage = "Object is not null when it's supposed to be null.";
    const string notNullObjectDefaultMessage = "Object is null when it's supposed to be not null.";
    const string nullStructDefaultMessage = "Nullable struct is not null when it's supposed to be null.";
    const string notNullStructDefaultMessage = "Nullable struct is null when it's supposed to be not null.";
    const string nullOrEmptyDefaultMessage = "String is not null or empty when it's supposed to be null or empty.";
    const string notNullOrEmptyDefaultMessage = "String is null or empty when it's supposed to be not null or empty.";

    public static PreconditionsResult HasUserAuth(IServiceAuthorization? serviceClient) =>
        CheckForFailure(serviceClient is { HasUserAuth: true }, "serviceClient has user auth.", null);

    public static PreconditionsResult HasInternalAuth(IServiceAuthorization? serviceClient) =>
        CheckForFailure(serviceClient is { HasInternalAuth: true }, "serviceClient has internal auth.", null);

    public static PreconditionsResult HasUserOrInternalAuth(IServiceAuthorization? serviceClient)
    {
        var checks = new MultiPreconditions();
        if (checks.NotNull(serviceClient, "serviceClient"))
            checks.True(serviceClient.HasUserAuth || serviceClient.HasInternalAuth, "serviceClient has user or internal auth.");
        return checks.AsPreconditionsResult();
    }

    /// <summary>
    /// Checks that the client is authorised, and that the id of a player or user is given if the application itself is authorised, but is null
    /// for a signed-in user.
    /// </summary>
    public static PreconditionsResult HasUserOrInternalAuth<TId>(IServiceAuthorization? serviceClient, TId? id) where TId : struct
    {
        var checks = new MultiPreconditions();
        if (checks.HasUserOrInternalAuth(serviceClient))
        {
            if (serviceClient!.HasUserAuth) checks.NullStruct(id);
            if (serviceClient.HasInternalAuth) checks.NotNullStruct(id);
        }
        return checks.AsPreconditionsResult();
    }

    /// <summary>Sets the callback that receives the message of each failed check, on the thread of the check, after it was logged.</summary>
    public static void EnablePreconditionFailCallback(Action<string> callback) => Volatile.Write(ref preconditionFailCallback, callback);

    public static void DisablePreconditionFailCallback() => Volatile.Write(ref preconditionFailCallback, null);

    /// <summary>Does nothing, as there is no dialog; kept for existing callers.</summary>
    public static void SetEnableModalDialog(bool enable) { }

    static PreconditionsResult CheckForFailure(bool b, string defaultMessage, string? customMessage) =>
        b ? default : LogFailure(defaultMessage, customMessage);

    static PreconditionsResult CheckForFailure<TA>(bool b, string defaultMessage, string? customMessage, TA arg0) =>
        b ? default : LogFailure(defaultMessage, Format(customMessage, arg0));

    static PreconditionsResult CheckForFailure<TA, TB>(bool b, string defaultMessage, string? customMessage, TA arg0, TB arg1) =>
        b ? default : LogFailure(defaultMessage, Format(customMessage, arg0, arg1));

    static PreconditionsResult CheckForFailure(bool b, string defaultMessage, string? customMessage, object?[]? args) =>
        b ? default : LogFailure(defaultMessage, Format(customMessage, args));

    static string? Format(string? pattern, params object?[]? args) => pattern is null ? null : StringUtil.FormatInvariant(pattern, args);

    static PreconditionsResult LogFailure(string defaultMessage, string? customMessage)
    {
        var line = $"Precondition Failed! {defaultMessage} {customMessage}";
        Log<PreconditionsFail>.Error(line);
        Volatile.Read(ref preconditionFailCallback)?.Invoke(line);
        return new(line);
    }
}

using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

/// <inheritdoc/>
public sealed partial class ConversationService : ConversationServiceBase
{
    const string objectDoesNotExist = "conversation.error.objectDoesNotExist";
    const string accessDenied = "conversation.error.accessDenied";

    static readonly Dictionary<string, ConversationReadError> conversationReadErrors = new()
    {
        [objectDoesNotExist] = ConversationReadError.ConversationDoesNotExist,
        [accessDenied] = ConversationReadError.ReadAccessDenied,
    };

    readonly ServiceClientBase serviceClient = null!;

    public ConversationService(ServiceClientBase serviceClient)
    {
        if (Preconditions.NotNull(serviceClient, "serviceClient")) this.serviceClient = serviceClient;
    }

    /// <summary>Sends a request if its checks passed, and converts the response. Without a table of errors, every failed call results in InternalError.</summary>
    Task<Result<TValue, TError>> Request<TValue, TError>(
        MultiPreconditions checks, string path, Dictionary<string, object?> body, Dictionary<string, TError>? errors, Func<Dictionary<string, object?>, TValue> read)
        where TError : struct, Enum
    {
        if (!checks.IsSuccessful) return Refused<TValue, TError>(checks.ErrorMessage);

        var call = serviceClient.RequestJson(path, WebMethod.Post, body);
        return errors is null
            ? ServiceUtils.ExtractResponse(call, Common<TError>.Unknown, Common<TError>.InternalError, read)
            : ServiceUtils.ExtractResponse(call, errors, Common<TError>.Unknown, Common<TError>.InternalError, read);
    }

    /// <summary>Sends a request if its checks passed, and returns only whether it succeeded.</summary>
    Task<Result<TError>> Execute<TError>(MultiPreconditions checks, string path, Dictionary<string, object?> body, Dictionary<string, TError> errors)
        where TError : struct, Enum => checks.IsSuccessful
        ? ServiceUtils.CheckIfResponseSuccessful(serviceClient.RequestJson(path, WebMethod.Post, body), errors, Common<TError>.Unknown, Common<TError>.InternalError)
        : Task.FromResult(Result<TError>.Error(Common<TError>.PreconditionFailure, checks.ErrorMessage));

    static Task<Result<TValue, TError>> Refused<TValue, TError>(string? message = null) where TError : struct, Enum =>
        Task.FromResult(Result<TValue, TError>.Error(Common<TError>.PreconditionFailure, message));

    /// <summary>Checks that a player is signed in, or that the client is authorised as the application and the caller has specified a player.</summary>
    MultiPreconditions AuthChecks(Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        return checks;
    }

    // ---- Request bodies ----

    /// <summary>Marks a member that is left out of the request. Null would be sent as null.</summary>
    static readonly object absent = new();

    static Dictionary<string, object?> Body(params ReadOnlySpan<(string Key, object? Value)> members)
    {
        var body = new Dictionary<string, object?>();
        foreach (var (key, value) in members)
            if (value != absent) body[key] = value;
        return body;
    }

    static object IfSet(object? value) => value ?? absent;

    static object IfNotEmpty(string? text) => string.IsNullOrEmpty(text) ? absent : text;

    static object IfNotEmpty(System.Collections.ICollection? items) => items is { Count: > 0 } ? items : absent;

    static object Target(Pid? appAuthTarget) => IfSet(appAuthTarget?.ToString());

    static List<string>? Ids(IEnumerable<Pid>? players) => players?.Select(static player => player.ToString()).ToList();

    /// <summary>The errors that all error enums of this service have.</summary>
    static class Common<TError> where TError : struct, Enum
    {
        public static readonly TError Unknown = Enum.Parse<TError>("Unknown");
        public static readonly TError InternalError = Enum.Parse<TError>("InternalError");
        public static readonly TError PreconditionFailure = Enum.Parse<TError>("PreconditionFailure");
    }
}

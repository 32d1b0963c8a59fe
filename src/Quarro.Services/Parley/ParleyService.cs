/*
 * Publishes messages by HTTP POST and turns each outcome into a result. Both public methods
 * collect their argument checks and pass them to Send with a writer for the JSON body and a reader
 * for the answer. Send makes the request only if the checks succeeded, and maps cancellation,
 * faults and missing responses to errors with code 0. The two methods differ in their reader: one
 * goes by the HTTP status alone, the other reads the envelope first.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <inheritdoc/>
public sealed class ParleyService(ServiceClientBase serviceClient) : ParleyServiceBase
{
    const int ok = 200;

    public override Task<Result<ParleyServiceError>> PublishToPlayerIds(HashSet<Pid> playerIds, string serviceName, string message)
    {
        // A failed check does not end the method; Send evaluates them together. The writer below
        // runs only after they succeed, so it never sees a null set.
        var checks = new MultiPreconditions();
        checks.HasInternalAuth(serviceClient);
        checks.False(CollectionsUtil.IsEmpty(playerIds), "playerIds cannot be null or empty");
        checks.NotNullOrEmpty(serviceName, "serviceName");
        checks.NotNullOrEmpty(message, "message");
        return Send(checks, "/parley/sendCorvidMessage", json =>
        {
            json.PutArray("toQids", playerIds, static (ids, player) => ids.Write(player.ToString()));
            json.Put("serviceName", serviceName);
            // Only status 200 is a success here, and the body is not read. A 204 would become an
            // error with code 204.
            json.Put("msg", message);
        }, static answer => answer.Response!.Status == ok ? null : StatusError(answer.Response));
    }

    public override Task<Result<ParleyServiceError>> PublishToApp(string type, string message)
    {
        // Unlike in PublishToPlayerIds, empty strings are accepted here.
        var checks = new MultiPreconditions();
        checks.HasInternalAuth(serviceClient);
        checks.NotNull(type, "type");
        checks.NotNull(message, "message");
        return Send(checks, "/parley/publish-to-app", json =>
        {
            json.Put("type", type);
            json.Put("msg", message);
        }, ReadEnvelope);
    }

    /// <param name="checks">The checks of the arguments.</param>
    /// <param name="path">The path of the request.</param>
    /// <param name="write">Writes the members of the request.</param>
    /// <param name="readError">Returns the error in a response, or null if there is none.</param>
    Task<Result<ParleyServiceError>> Send(
        MultiPreconditions checks, string path, Action<JsonFragment> write, Func<ServiceClientResult<string>, ParleyServiceError?> readError)
    {
        // Code 1 marks a call that was refused before any request was sent.
        if (!checks.IsSuccessful) return Task.FromResult(Failed(new(1, "client.precondition", checks.ErrorMessage)));

        return serviceClient.RequestString(path, WebMethod.Post, JsonRecord.Object(write).ToString()).Callback(ended =>
        {
            // Cancellation and faults are tested first, because reading Result would throw for
            // them.
            if (ended.IsCanceled) return Failed(new(0, "client.canceled", "Task was canceled."));
            if (ended.IsFaulted) return Faulted(ended.Exception);
            // After this test the readers can rely on a response with a status other than 0.
            if (ended.Result.Response is null or { Status: 0 }) return Failed(new(0, "service.failed", "Service returned unsuccessful "));
            // An exception from a reader becomes an error result, so the caller's task does not
            // fault.
            try { return readError(ended.Result) is { } error ? Failed(error) : Result<ParleyServiceError>.Success(); }
            catch (Exception e) { return Faulted(e); }
        });
    }

    /// <summary>
    /// Returns the error in the response's envelope, or null for a success. If the response has no valid envelope, its HTTP status
    /// determines the error.
    /// </summary>
    static ParleyServiceError? ReadEnvelope(ServiceClientResult<string> answer)
    {
        try
        {
            var envelope = ServiceUtils.ParseQsr(answer, static data => data?.ReadBool() ?? throw new FormatException("The data is not a boolean."), ParleyServiceError.Parse)
                ?? throw new FormatException("There is no envelope.");
            // The envelope takes precedence over the status: false is an error even with status
            // 200. An error case without an error object falls back to the status.
            return envelope.Result!.Match<ParleyServiceError?>(
                static published => published ? null : new(0, "client.failed", "Service returned successful qsr response with false boolean"),
                error => error ?? StatusError(answer.Response!));
        }
        catch (Exception) when (answer.Response!.Status != ok) { return StatusError(answer.Response); }
    }

    static ParleyServiceError StatusError(IWebResponse response) =>
        new(response.Status, response.GetHeader("Error-Category") ?? "unknown", response.GetHeader("Error-Message") ?? "unknown service failure");

    static Result<ParleyServiceError> Failed(ParleyServiceError error) => Result<ParleyServiceError>.Error(error, error.Message);

    /// <summary>
    /// The exception is kept in the result, since the error itself has only a fixed text.
    /// </summary>
    static Result<ParleyServiceError> Faulted(Exception e)
    {
        var error = new ParleyServiceError(0, "client.faulted", "Task was faulted.");
        return Result<ParleyServiceError>.Error(error, error.Message, null, e);
    }
}

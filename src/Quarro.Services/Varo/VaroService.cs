/*
 * Asks the experiment service which variants a user gets, and reports events to it. Both public
 * operations take the same path: FindProblem checks the arguments, NewBody starts the request,
 * Request posts it, ExtractVaroResponse separates errors from data, and ByExperiment turns the
 * data into results by experiment. Failures come back on two levels, as an error of the whole
 * request or as an error of one experiment beside others that succeeded. The only shared state is
 * what the constructor sets up.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Varo;

/// <inheritdoc/>
public sealed class VaroService : VaroServiceBase
{
    /// <summary>
    /// Stays null if the constructor finds a missing argument and returns early. The null! merely
    /// satisfies the compiler.
    /// </summary>
    readonly ServiceClientBase serviceClient = null!;
    readonly ServicesSettings settings = null!;
    /// <summary>
    /// Maps names as the service writes them to boxed enum values, for example INTERNAL_ERROR to
    /// VaroServiceError.InternalError. Only the constructor fills it.
    /// </summary>
    readonly Dictionary<string, object> serviceErrors = [];

    public VaroService(ServiceClientBase serviceClient, ServicesSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(settings, "settings");
        if (!checks.IsSuccessful) return;

        (this.serviceClient, this.settings) = (serviceClient, settings);

        // An error is found by a part of the response's headers, so the longer of two names with the same beginning has to come first.
        foreach (var error in Enum.GetValues<VaroServiceError>().OrderByDescending(static error => error.ToString().Length))
            serviceErrors[UpperSnakeCase(error.ToString())] = error;
    }

    // ---- Assignments ----

    public override Task<AssignmentsResult> Assignments(IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, string? clientIp) =>
        Assignments(experiments, attributes, user, VaroEnvironment.Production, false, clientIp);

    /// <summary>
    /// The shorter overload arrives here with the production environment and without gamewide
    /// experiments.
    /// </summary>
    public override Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, VaroEnvironment environment, bool includeGamewideExperiments, string? clientIp)
    {
        // A null list or a missing user is answered with a finished task, and no request is sent.
        if (FindProblem(experiments, "experiments", user) is { } problem) return Task.FromResult(new AssignmentsResult(problem));

        // An empty name is dropped while the others are still requested: "a" and "" ask only for
        // "a". The filter is lazy and runs once, in the ToList below.
        var named = experiments.Where(static experiment => Preconditions.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)"));
        var body = NewBody(user);
        body["assignments"] = named.Select(static experiment => (object?)new Dictionary<string, object?> { ["experiment"] = experiment }).ToList();
        body["environment"] = VaroEnvironmentToString(environment);
        body["includeGamewideExperiments"] = includeGamewideExperiments;
        body["attributes"] = attributes;
        return Request("assignments", body, clientIp, static data => new AssignmentsResult(ByExperiment(data, ParseAssignment)), static error => new(error));
    }

    /// <summary>
    /// An error inside an element fails only this experiment, so the other assignments of the
    /// response remain usable.
    /// </summary>
    static VaroAssignmentResult ParseAssignment(string experiment, Dictionary<string, object?> element)
    {
        if (CollectionsUtil.GetDictionary(element, "error", null) is { } error) return new(GetError(error, AssignmentError.Unknown));

        var variables = new Dictionary<string, string>();
        CollectionsUtil.SafeForEach<string>(CollectionsUtil.GetDictionaryOrDefault(element, "variables"), variables.Add);
        // Without an eventPayload the payload is null, which the constructor accepts, whereas it
        // rejects an empty text.
        return new(experiment, CollectionsUtil.GetStringOrThrow(element, "variant"), variables, CollectionsUtil.GetString(element, "eventPayload", null));
    }

    // ---- Events ----

    public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, string? clientIp) =>
        LogEvents(events, user, VaroEnvironment.Production, clientIp);

    public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, VaroEnvironment environment, string? clientIp)
    {
        if (FindProblem(events, "events", user) is { } problem) return Task.FromResult(new LogEventsResult(problem));

        var body = NewBody(user);
        body["environment"] = VaroEnvironmentToString(environment);
        // Null events are left out instead of failing the request. The type is sent in lower case,
        // so View becomes "view"; renaming an enum member would change what is sent.
        body["events"] = events.Where(static varoEvent => Preconditions.NotNull(varoEvent, "varoEvent")).Select(static varoEvent => (object?)new Dictionary<string, object?>
        {
            ["experiment"] = varoEvent.Experiment,
            ["type"] = varoEvent.Type.ToString().ToLowerInvariant(),
            ["eventPayload"] = varoEvent.Payload,
            ["attributes"] = varoEvent.Attributes,
        }).ToList();
        return Request("events", body, clientIp, static data => new LogEventsResult(ByExperiment(data, ParseEvent)), static error => new(error));
    }

    /// <summary>
    /// For events the error is a bare code, not an object with code and message as for assignments,
    /// hence the null message.
    /// </summary>
    static Result<LogEventError> ParseEvent(string experiment, Dictionary<string, object?> element) => CollectionsUtil.GetBoolOrThrow(element, "success")
        ? Result<LogEventError>.Success()
        : Result<LogEventError>.Error(GetError(CollectionsUtil.GetStringOrThrow(element, "error"), null, LogEventError.Unknown));

    // ---- Requests ----

    ErrorInfo<VaroServiceError>? FindProblem(object? list, string name, Qid? user)
    {
        var checks = new MultiPreconditions();
        // Only null is a problem here; an empty list passes and is sent.
        checks.NotNull(list, name);
        checks.HasUserOrInternalAuth(serviceClient, user);
        return checks.IsSuccessful ? null : new(VaroServiceError.InternalError, checks.ErrorMessage);
    }

    /// <summary>Returns the members that every request contains: the app, the type of client and the user.</summary>
    Dictionary<string, object?> NewBody(Qid? user) => new()
    {
        ["appId"] = settings.QuarroAppId,
        ["clientId"] = (int)DeviceInfo.ClientId,
        ["debug"] = false,
        ["qid"] = (user ?? serviceClient.Session?.Qid).ToString(),
    };

    Task<T> Request<T>(
        string path, Dictionary<string, object?> body, string? clientIp, Func<List<object?>, T> successFunc, Func<ErrorInfo<VaroServiceError>, T> errorFunc)
    {
        // The address travels in the body, and the member is absent if the caller gave none.
        if (!string.IsNullOrEmpty(clientIp)) body["client-ip"] = clientIp;
        return serviceClient.RequestJson("optimize/v3/" + path, WebMethod.Post, body).CallbackOrForwardErrors(answered =>
            ExtractVaroResponse(answered.Result, reply => successFunc(CollectionsUtil.GetObjectOrThrow<List<object?>>(reply, "data")), errorFunc));
    }

    /// <summary>
    /// A reply that was received properly may still hold an "error" member, so it is checked before
    /// successFunc looks for the data.
    /// </summary>
    T ExtractVaroResponse<T>(
        ServiceClientResult<Dictionary<string, object?>> content, Func<Dictionary<string, object?>, T> successFunc, Func<ErrorInfo<VaroServiceError>, T> errorFunc) =>
        ServiceUtils.ExtractResponse(content, serviceErrors, VaroServiceError.Unknown, VaroServiceError.ImplementationError,
            reply => CollectionsUtil.GetDictionary(reply, "error", null) is { } error ? errorFunc(GetError(error, VaroServiceError.Unknown)) : successFunc(reply), errorFunc);

    /// <summary>Returns the results by the name of their experiment. They are marked as checked, so that callers may ignore some of them.</summary>
    static Dictionary<string, T> ByExperiment<T>(List<object?> data, Func<string, Dictionary<string, object?>, T> parse) where T : Result
    {
        // Filled through the indexer, since Add would throw when an experiment occurs twice, as it
        // can with several events.
        var results = new Dictionary<string, T>();
        CollectionsUtil.SafeForEach<Dictionary<string, object?>>(data, element =>
        {
            var experiment = CollectionsUtil.GetStringOrThrow(element, "experiment");
            (results[experiment] = parse(experiment, element)).PreventUncheckedError();
        });
        return results;
    }

    // ---- Names ----

    static string? VaroEnvironmentToString(VaroEnvironment environment) => environment switch
    {
        VaroEnvironment.Production => "production",
        VaroEnvironment.Staging => "staging",
        VaroEnvironment.Development => "development",
        _ => null,
    };

    /// <summary>
    /// Reads the code and message, then leaves the search for the enum value to the overload below.
    /// </summary>
    static ErrorInfo<TError> GetError<TError>(Dictionary<string, object?> error, TError unknownError) where TError : struct, Enum =>
        GetError(CollectionsUtil.GetStringOrThrow(error, "code"), CollectionsUtil.GetStringOrThrow(error, "message"), unknownError);

    /// <summary>
    /// Returns the enum value for an error code, which the service writes in upper snake case, or <paramref name="unknownError"/> if
    /// there is none.
    /// </summary>
    static ErrorInfo<TError> GetError<TError>(string code, string? message, TError unknownError) where TError : struct, Enum
    {
        // Compares without regard to case, so "internal_error" also finds InternalError.
        foreach (var error in Enum.GetValues<TError>())
            if (string.Equals(UpperSnakeCase(error.ToString()), code, StringComparison.OrdinalIgnoreCase)) return new(error, message);

        // The exception is not thrown but attached to the error, where it preserves the
        // unrecognised code. The service's own message is not carried over.
        return new(unknownError, "Exception parsing error code.", null, new ArgumentException($"There is no {typeof(TError).Name} '{code}'."));
    }

    /// <summary>
    /// Puts an underscore before each capital except the first letter: InternalError becomes
    /// INTERNAL_ERROR, and adjacent capitals are split, so IPAddress would become I_P_ADDRESS. The
    /// constructor's table and GetError both depend on this form.
    /// </summary>
    static string UpperSnakeCase(string name) =>
        string.Concat(name.Select(static (letter, i) => i > 0 && char.IsUpper(letter) ? $"_{letter}" : $"{char.ToUpperInvariant(letter)}"));
}

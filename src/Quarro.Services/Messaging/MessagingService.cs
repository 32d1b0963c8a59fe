using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

/// <inheritdoc/>
public sealed class MessagingService : MessagingServiceBase
{
    const string PushNotificationChannel = "pn";
    const string EmailChannel = "email";
    const string AppToUserChannel = "a2u";

    readonly ServiceClientBase serviceClient = null!;
    readonly ServicesSettings? settings;

    public MessagingService(ServiceClientBase serviceClient)
    {
        if (Preconditions.NotNull(serviceClient, "serviceClient")) (this.serviceClient, settings) = (serviceClient, serviceClient.Settings);
    }

    // ---- Contacts ----

    public override Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale) =>
        SavePushNotificationContact(platform, productId, token, locale, null, StringUtil.ToStringInvariant(serviceClient.Session?.DeviceIdentifier));

    public override Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Qid appAuthTarget, string? deviceCredential) =>
        SavePushNotificationContact(platform, productId, token, locale, (Qid?)appAuthTarget, deviceCredential);

    Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Qid? appAuthTarget, string? deviceCredential)
    {
        var checks = new MultiPreconditions();
        checks.True(platform is not PushNotificationPlatform.Unknown, "Unknown push notification platform");
        checks.NotNullOrEmpty(productId, "productId");
        checks.NotNullOrEmpty(token, "token");
        checks.NotNullOrEmpty(locale, "locale");
        if (checks.IsSuccessful) checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        if (!checks.IsSuccessful) return Refused<SavePushNotificationContactError>(checks);

        var contact = new Dictionary<string, object?>
        {
            ["client_id"] = (int)DeviceInfo.ClientId,
            ["device_id"] = DeviceInfo.DeviceUniqueIdentifier,
            ["platform"] = platform is PushNotificationPlatform.ApnsSandbox ? "APNS_SANDBOX" : platform.ToString().ToUpperInvariant(),
            ["product_id"] = productId,
            ["token"] = token,
            ["locale"] = locale,
        };
        if (!string.IsNullOrEmpty(deviceCredential)) contact["device_credential"] = deviceCredential;
        return Send<SavePushNotificationContactError>(WebMethod.Put, UserPath(PushNotificationChannel, appAuthTarget), contact);
    }

    public override Task<Result<SaveEmailContactError>> SaveEmailContact(string? emailAddress, string? locale, bool? optedIn, string? ipAddress) =>
        SaveEmailContact(emailAddress, locale, null, optedIn, ipAddress);

    public override Task<Result<SaveEmailContactError>> SaveEmailContact(
        string? emailAddress, string? locale, Qid appAuthTarget, bool? optedIn, string? ipAddress) =>
        SaveEmailContact(emailAddress, locale, (Qid?)appAuthTarget, optedIn, ipAddress);

    Task<Result<SaveEmailContactError>> SaveEmailContact(string? emailAddress, string? locale, Qid? appAuthTarget, bool? optedIn, string? ipAddress)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.NotNullOrEmpty(locale, "locale");
        if (checks.IsSuccessful) checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        if (!checks.IsSuccessful) return Refused<SaveEmailContactError>(checks);

        var contact = new Dictionary<string, object?> { ["email"] = emailAddress, ["locale"] = locale };
        if (optedIn is { } optIn) contact["opt_out"] = optIn ? 0 : 1;
        if (ipAddress is not null) contact["player_ip"] = ipAddress;
        return Send<SaveEmailContactError>(WebMethod.Put, UserPath(EmailChannel, appAuthTarget), contact);
    }

    // ---- Messages ----

    public override Task<Result<SendPushNotificationError>> SendPushNotification(Pid recipient, PushNotificationParameters parameters) =>
        SendOne<SendPushNotificationError>(PushNotificationChannel, recipient, parameters);

    public override Task<Result<SendEmailError>> SendEmail(Pid recipient, BasicNotificationParameters parameters) =>
        SendOne<SendEmailError>(EmailChannel, recipient, parameters);

    public override Task<Result<SendA2UError>> SendA2U(Pid recipient, BasicNotificationParameters parameters) =>
        SendOne<SendA2UError>(AppToUserChannel, recipient, parameters);

    public override Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IList<Pid> recipients, PushNotificationParameters parameters) =>
        SendBatch<SendPushNotificationError, SendBatchPushNotificationError>(PushNotificationChannel, Batch(recipients, parameters));

    public override Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IDictionary<Pid, PushNotificationParameters> batchParameters) =>
        SendBatch<SendPushNotificationError, SendBatchPushNotificationError>(PushNotificationChannel, Batch(batchParameters));

    public override Task<Result<Result<SendEmailError>[], SendBatchEmailError>> SendBatchEmail(IList<Pid> recipients, BasicNotificationParameters parameters) =>
        SendBatch<SendEmailError, SendBatchEmailError>(EmailChannel, Batch(recipients, parameters));

    public override Task<Result<Result<SendEmailError>[], SendBatchEmailError>> SendBatchEmail(IDictionary<Pid, BasicNotificationParameters> batchParameters) =>
        SendBatch<SendEmailError, SendBatchEmailError>(EmailChannel, Batch(batchParameters));

    public override Task<Result<Result<SendA2UError>[], SendBatchA2UError>> SendBatchA2U(IList<Pid> recipients, BasicNotificationParameters parameters) =>
        SendBatch<SendA2UError, SendBatchA2UError>(AppToUserChannel, Batch(recipients, parameters));

    public override Task<Result<Result<SendA2UError>[], SendBatchA2UError>> SendBatchA2U(IDictionary<Pid, BasicNotificationParameters> batchParameters) =>
        SendBatch<SendA2UError, SendBatchA2UError>(AppToUserChannel, Batch(batchParameters));

    Task<Result<TError>> SendOne<TError>(string channel, Pid recipient, BasicNotificationParameters? parameters) where TError : struct, Enum
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient);
        checks.NotNull(parameters, "parameters");
        return checks.IsSuccessful
            ? Send<TError>(WebMethod.Post, Path(channel, $"id/{recipient}/send"), parameters.ToDictionary(null))
            : Refused<TError>(checks);
    }

    /// <summary>Returns the messages of a batch as JSON objects, or null and the reason why they cannot be sent.</summary>
    (List<object?>? Messages, string Problem) Batch(IList<Pid>? recipients, BasicNotificationParameters? parameters)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient);
        checks.NotNull(recipients, "recipients");
        checks.NotNull(parameters, "parameters");
        return (checks.IsSuccessful ? recipients.Select(player => (object?)parameters.ToDictionary(player)).ToList() : null, checks.ErrorMessage);
    }

    /// <inheritdoc cref="Batch(IList{Pid}, BasicNotificationParameters)"/>
    (List<object?>? Messages, string Problem) Batch<T>(IDictionary<Pid, T>? batchParameters) where T : BasicNotificationParameters
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient);
        checks.NotNull(batchParameters, "batchParameters");
        return (checks.IsSuccessful ? batchParameters.Select(static message => (object?)message.Value.ToDictionary(message.Key)).ToList() : null, checks.ErrorMessage);
    }

    Task<Result<Result<TError>[], TBatchError>> SendBatch<TError, TBatchError>(string channel, (List<object?>? Messages, string Problem) batch)
        where TError : struct, Enum
        where TBatchError : struct, Enum
    {
        if (batch.Messages is null)
            return Task.FromResult(Result<Result<TError>[], TBatchError>.Error(CommonError<TBatchError>.PreconditionFailure, batch.Problem));

        return ServiceUtils.ExtractResponse(
            serviceClient.RequestJsonWithString(Path(channel, "batchsend"), WebMethod.Post, Json.Serialize(batch.Messages)),
            CommonError<TBatchError>.Unknown, CommonError<TBatchError>.InternalError,
            reply => CollectionsUtil.GetObjectOrThrow<List<object?>>(reply, "data").Select(item =>
            {
                var message = (Dictionary<string, object?>)item!;
                return CollectionsUtil.GetIntOrThrow(message, "status_code") == 0
                    ? Result<TError>.Success() : Result<TError>.Error(ServiceUtils.GetErrorInfo(message, CommonError<TError>.Unknown));
            }).ToArray());
    }

    // ---- Consent ----

    public override async Task<Result<ShowOptInConsentResult, ShowOptInConsentError>> ShouldShowConsentPrompt(string? emailAddress, string? ipAddress)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.HasUserOrInternalAuth(serviceClient);
        if (!checks.IsSuccessful) return Failed(ShowOptInConsentError.PreconditionFailure, checks.ErrorMessage);

        var question = new Dictionary<string, object?> { ["email"] = emailAddress };
        if (ipAddress is not null) question["player_ip"] = ipAddress;

        var (data, problem) = await ReadData(serviceClient.RequestJson(Path(EmailChannel, "consent"), WebMethod.Post, question));
        if (data is null) return Failed(ShowOptInConsentError.InternalError, problem);

        return CollectionsUtil.GetNullableBool(data, "ask_consent") is { } ask
            ? Result<ShowOptInConsentResult, ShowOptInConsentError>.Success(new(ask))
            : Failed(ShowOptInConsentError.InternalError, "unable to get ask_consent");

        static Result<ShowOptInConsentResult, ShowOptInConsentError> Failed(ShowOptInConsentError error, string? message) =>
            Result<ShowOptInConsentResult, ShowOptInConsentError>.Error(error, message);
    }

    public override Task<Result<SetConsentBackoffError>> SetConsentBackoff(string emailAddress)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.HasUserOrInternalAuth(serviceClient);
        return checks.IsSuccessful
            ? Send<SetConsentBackoffError>(WebMethod.Post, Path(EmailChannel, $"address/{Uri.EscapeDataString(emailAddress)}/backoff"), null)
            : Refused<SetConsentBackoffError>(checks);
    }

    public override Task<Result<OptInStatusError>> SetOptInStatus(bool optIn, Pid? appAuthPid)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient, appAuthPid);
        if (!checks.IsSuccessful) return Refused<OptInStatusError>(checks);

        var status = new OptOutStatusParams { Apps = { new(AppId, !optIn) } }.ToDictionary();
        if (optIn) status["global"] = new Dictionary<string, object?> { ["opt_out"] = 0 };
        return Send<OptInStatusError>(WebMethod.Post, PlayerPath(appAuthPid), status);
    }

    public override async Task<Result<OptInStatusResult, OptInStatusError>> GetOptInStatus(Pid? appAuthPid)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient, appAuthPid);
        if (!checks.IsSuccessful) return Result<OptInStatusResult, OptInStatusError>.Error(OptInStatusError.PreconditionFailure);

        var (data, problem) = await ReadData(serviceClient.RequestJson(PlayerPath(appAuthPid), WebMethod.Get));
        if (data is null) return Failed(problem);
        if (CollectionsUtil.GetNullableInt(CollectionsUtil.GetDictionaryOrDefault(data, "global"), "opt_out") is not { } globalOptOut)
            return Failed("unable to parse opt_out inside global");

        if (globalOptOut == 1) return Succeeded(false);
        if (data.GetValueOrDefault("apps") is not List<object?> apps) return Failed("unable to parse list of apps");

        foreach (var app in apps)
        {
            if (app is not Dictionary<string, object?> entry || CollectionsUtil.GetString(entry, "app_id", null) is not { } id)
                return Failed("unable to parse app_id in apps");
            if (id != AppId) continue;

            return CollectionsUtil.GetNullableInt(entry, "opt_out") is { } appOptOut ? Succeeded(appOptOut != 1) : Failed($"unable to parse opt_out inside app_id : {AppId}");
        }
        return Failed($"Didn't find app_id : {AppId} in the response.");

        static Result<OptInStatusResult, OptInStatusError> Succeeded(bool optIn) => Result<OptInStatusResult, OptInStatusError>.Success(new(optIn));

        static Result<OptInStatusResult, OptInStatusError> Failed(string? message) =>
            Result<OptInStatusResult, OptInStatusError>.Error(OptInStatusError.InternalError, message);
    }

    // ---- Requests ----

    string AppId => settings?.QuarroAppId ?? "";

    string Path(string channel, string rest) => $"messaging/v1/app/{AppId}/channel/{channel}/{rest}";

    string UserPath(string channel, Qid? appAuthTarget) => Path(channel, $"id/{appAuthTarget ?? serviceClient.Session?.Qid}");

    string PlayerPath(Pid? appAuthPid) => Path(EmailChannel, $"id/{appAuthPid ?? serviceClient.Session?.PlayerId}/optouts");

    static Task<Result<TError>> Refused<TError>(MultiPreconditions checks) where TError : struct, Enum =>
        Task.FromResult(Result<TError>.Error(CommonError<TError>.PreconditionFailure, checks.ErrorMessage));

    Task<Result<TError>> Send<TError>(WebMethod method, string path, Dictionary<string, object?>? body) where TError : struct, Enum =>
        ServiceUtils.CheckIfResponseSuccessful(serviceClient.RequestJson(path, method, body), CommonError<TError>.Unknown, CommonError<TError>.InternalError);

    /// <summary>Returns the data of a response, or null and the error message.</summary>
    static async Task<(Dictionary<string, object?>? Data, string? Problem)> ReadData(Task<ServiceClientResult<Dictionary<string, object?>>> call)
    {
        var check = await ServiceUtils.CheckIfResponseSuccessful(call, TransportError.Unknown, TransportError.InternalError);
        return check.IsSuccessful ? (CollectionsUtil.GetDictionaryOrDefault((await call).ResponseValue, "data"), null) : (null, check.ErrorInfo.Message);
    }
}

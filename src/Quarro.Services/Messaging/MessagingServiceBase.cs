using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

/// <summary>Reaches players outside the game: where they can be reached, whether they want it, and the messages themselves.</summary>
public abstract class MessagingServiceBase
{
    public abstract Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale);

    /// <param name="appAuthTarget">Whose contact it is, for a client that acts for the application.</param>
    public abstract Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Qid appAuthTarget, string? deviceCredential);

    public abstract Task<Result<SendPushNotificationError>> SendPushNotification(Pid recipient, PushNotificationParameters parameters);

    /// <summary>Sends one message to many. Each recipient has a result of its own, in their order.</summary>
    public abstract Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IList<Pid> recipients, PushNotificationParameters parameters);

    /// <summary>Sends each recipient a message of their own.</summary>
    public abstract Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IDictionary<Pid, PushNotificationParameters> batchParameters);

    /// <param name="optedIn">Whether the player wants mails; null when they were not asked.</param>
    public abstract Task<Result<SaveEmailContactError>> SaveEmailContact(string? emailAddress, string? locale, bool? optedIn, string? ipAddress);

    /// <inheritdoc cref="SaveEmailContact(string, string, bool?, string)"/>
    public abstract Task<Result<SaveEmailContactError>> SaveEmailContact(
        string? emailAddress, string? locale, Qid appAuthTarget, bool? optedIn, string? ipAddress);

    public abstract Task<Result<SendEmailError>> SendEmail(Pid recipient, BasicNotificationParameters parameters);

    public abstract Task<Result<Result<SendEmailError>[], SendBatchEmailError>> SendBatchEmail(IList<Pid> recipients, BasicNotificationParameters parameters);

    public abstract Task<Result<Result<SendEmailError>[], SendBatchEmailError>> SendBatchEmail(IDictionary<Pid, BasicNotificationParameters> batchParameters);

    public abstract Task<Result<SendA2UError>> SendA2U(Pid recipient, BasicNotificationParameters parameters);

    public abstract Task<Result<Result<SendA2UError>[], SendBatchA2UError>> SendBatchA2U(IList<Pid> recipients, BasicNotificationParameters parameters);

    public abstract Task<Result<Result<SendA2UError>[], SendBatchA2UError>> SendBatchA2U(IDictionary<Pid, BasicNotificationParameters> batchParameters);

    /// <summary>Tells whether to ask for permission to send mails to an address.</summary>
    public abstract Task<Result<ShowOptInConsentResult, ShowOptInConsentError>> ShouldShowConsentPrompt(string? emailAddress, string? ipAddress);

    /// <summary>Notes that the player was asked, so that they are left in peace for a while.</summary>
    public abstract Task<Result<SetConsentBackoffError>> SetConsentBackoff(string emailAddress);

    public abstract Task<Result<OptInStatusError>> SetOptInStatus(bool optIn, Pid? appAuthPid);

    public abstract Task<Result<OptInStatusResult, OptInStatusError>> GetOptInStatus(Pid? appAuthPid);
}

using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Messaging;

/// <summary>Sends players push notifications, emails and other messages outside the game, and stores their contact data and their consent.</summary>
public abstract class MessagingServiceBase
{
    public abstract Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale);

    /// <param name="appAuthTarget">The user to whom the contact belongs, if the client is authorised as the application.</param>
    public abstract Task<Result<SavePushNotificationContactError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Qid appAuthTarget, string? deviceCredential);

    public abstract Task<Result<SendPushNotificationError>> SendPushNotification(Pid recipient, PushNotificationParameters parameters);

    /// <summary>Sends the same message to several players. Returns a result for each of them, in the same order.</summary>
    public abstract Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IList<Pid> recipients, PushNotificationParameters parameters);

    /// <summary>Sends each player a message of their own.</summary>
    public abstract Task<Result<Result<SendPushNotificationError>[], SendBatchPushNotificationError>> SendBatchPushNotification(
        IDictionary<Pid, PushNotificationParameters> batchParameters);

    /// <param name="optedIn">Whether the player wants emails; null if the player was not asked.</param>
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

    /// <summary>Returns whether to ask the player for permission to send emails to an address.</summary>
    public abstract Task<Result<ShowOptInConsentResult, ShowOptInConsentError>> ShouldShowConsentPrompt(string? emailAddress, string? ipAddress);

    /// <summary>Records that the player was asked for permission, so that the question is not repeated for a while.</summary>
    public abstract Task<Result<SetConsentBackoffError>> SetConsentBackoff(string emailAddress);

    public abstract Task<Result<OptInStatusError>> SetOptInStatus(bool optIn, Pid? appAuthPid);

    public abstract Task<Result<OptInStatusResult, OptInStatusError>> GetOptInStatus(Pid? appAuthPid);
}

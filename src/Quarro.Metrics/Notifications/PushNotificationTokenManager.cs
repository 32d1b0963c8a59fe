/*
 * Requests a push registration from the plug-in and saves the resulting id in the messaging
 * service. RequestPushNotificationToken initializes and enables the plug-in and returns a task,
 * which stays open until one of the plug-in's two events arrives. OnRegistered or
 * OnRegistrationFailed then completes that task through Complete. After a success, the id is saved
 * separately, once the service client is ready, so a successful result does not mean that the id
 * has been saved. Dispose detaches from the plug-in and cancels a task that is still open.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Messaging;

namespace Quarro.Metrics.Notifications;

public enum RequestPushNotificationTokenError { InternalError, AlreadyRequestedToken }

/// <summary>Registers the device for push notifications.</summary>
public abstract class PushNotificationTokenManagerBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Whether the player has been asked for permission, so that another request shows nothing.</summary>
    public abstract bool HasAlreadyRequestedToken { get; }

    /// <summary>Registers the device. The task completes when the plug-in has answered.</summary>
    public abstract Task<Result<RequestPushNotificationTokenError>> RequestPushNotificationToken();

    protected abstract void Dispose(bool disposing);
}

/// <inheritdoc/>
/// <remarks>The registration id is saved in the messaging service as soon as a player is signed in.</remarks>
public sealed class PushNotificationTokenManager : PushNotificationTokenManagerBase
{
    /// <summary>
    /// Maps the provider name from the plug-in to the platform of the messaging service. The lookup
    /// is case-sensitive. FCM and GCM share one platform, and the sandbox variant of APNS is chosen
    /// later, in PlatformOf.
    /// </summary>
    static readonly Dictionary<string, PushNotificationPlatform> platforms = new()
    {
        ["FCM"] = PushNotificationPlatform.Gcm,
        ["GCM"] = PushNotificationPlatform.Gcm,
        ["ADM"] = PushNotificationPlatform.Adm,
        ["APNS"] = PushNotificationPlatform.Apns,
    };

    readonly PushPluginManager? pushPluginManager;
    readonly MessagingServiceBase messagingService = null!;
    readonly ServiceClientBase serviceClient = null!;
    readonly NotificationsSettings settings = null!;
    TaskCompletionSource<Result<RequestPushNotificationTokenError>>? requestTokenCompletionSource;   // shared by all callers that are waiting
    /// <summary>
    /// Checked at the start of a request and again just before saving, since the wait for the
    /// service client can outlast this object.
    /// </summary>
    bool isDisposed;

    /// <param name="preferences">Ignored; kept for existing callers.</param>
    public PushNotificationTokenManager(
        PushPluginManager manager, MessagingServiceBase messagingService, ServiceClientBase serviceClient, PreferencesBase? preferences, NotificationsSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(manager, "manager");
        checks.NotNull(messagingService, "messagingService");
        checks.NotNull(serviceClient, "serviceClient");
        checks.NotNull(settings, "settings");
        // After a failed check, pushPluginManager stays null, so that later requests return a
        // failure. The preferences are not checked, because nothing uses them.
        if (!checks.IsSuccessful) return;

        manager.RegistrationIdReceived += OnRegistered;
        manager.PushRegistrationFailed += OnRegistrationFailed;
        (pushPluginManager, this.messagingService, this.serviceClient, this.settings) = (manager, messagingService, serviceClient, settings);
    }

    public override bool HasAlreadyRequestedToken => true;

    public override Task<Result<RequestPushNotificationTokenError>> RequestPushNotificationToken()
    {
        Log<PushNotificationTokenManager>.Trace("Entered GetPushNotificationToken()");
        // A null manager, a plug-in that returns false and a disposed object all end in the same
        // failure. With a null manager the arguments are not evaluated, so settings, which is null
        // then too, is not touched.
        if (isDisposed || pushPluginManager?.Initialize(settings.HandleReceivedNotifications, 0, false) is not true)
        {
            const string failure = "The push plug-in failed to initialize.";
            Log<PushNotificationTokenManager>.Error(failure);
            return Task.FromResult(Failure(failure));
        }

        // A request made while another is open joins its task: two calls before the answer create
        // one source, and the one answer completes both.
        var waiting = requestTokenCompletionSource ??= new();   // created before the plug-in can answer
        // A refusal is known at once, so this caller gets a finished failure and does not wait for
        // an event.
        return pushPluginManager.SetPushNotificationsEnabled(true) ? waiting.Task : Task.FromResult(Failure("Couldn't enable push notifications."));
    }

    void OnRegistered(string provider, string registrationId)
    {
        var platform = PlatformOf(provider);
        Log<PushNotificationTokenManager>.Trace("Acquired push notification registration token for {0}", platform);
        // Completed before the save, so callers do not wait for the service client or learn of
        // errors in saving, which are only logged. If nobody is waiting, the id is saved all the
        // same.
        Complete(Result<RequestPushNotificationTokenError>.Success());
        // Nothing is saved if WaitForReady returns null.
        serviceClient.WaitForReady()?.CallbackOrLogErrors(Log<PushNotificationTokenManager>.Instance, "Waiting for service client to be ready", _ =>
        {
            if (!isDisposed) Save(platform, registrationId);
        });
    }

    void Save(PushNotificationPlatform platform, string registrationId)
    {
        // Read only for the log, where a missing session simply gives null values. The
        // registration id itself is not logged.
        var session = serviceClient.Session;
        Log<PushNotificationTokenManager>.Trace(
            "Saving push notification token for {0} and device credential {1}", session?.PlayerId, session?.DeviceIdentifier);
        messagingService.SavePushNotificationContact(platform, settings.ProductId!, registrationId, settings.Locale!)
            .LogIfAnyErrors(Log<PushNotificationTokenManager>.Instance, "Saving push notification contact");
    }

    PushNotificationPlatform PlatformOf(string provider)
    {
        if (platforms.TryGetValue(provider, out var platform))
            return platform is PushNotificationPlatform.Apns && settings.UseApnsSandbox ? PushNotificationPlatform.ApnsSandbox : platform;

        // An unlisted name is no error: the request still succeeds, and the id is saved with the
        // platform Unknown.
        Log<PushNotificationTokenManager>.Warn("Encountered unknown push notification platform: {0}", provider);
        return PushNotificationPlatform.Unknown;
    }

    void OnRegistrationFailed(string error)
    {
        Log<PushNotificationTokenManager>.Error("Failed push notification registration: {0}", error);
        Complete(Failure(error));
    }

    void Complete(Result<RequestPushNotificationTokenError> result)
    {
        var waiting = requestTokenCompletionSource;
        // Cleared before the task completes, because continuations may run inside TrySetResult.
        // One that requests a token again must get a new source and not the finished one.
        requestTokenCompletionSource = null;
        waiting?.TrySetResult(result);   // Dispose() may have cancelled it meanwhile, on another thread
    }

    /// <summary>
    /// Failures made here share the code InternalError, so only the message tells them apart.
    /// </summary>
    static Result<RequestPushNotificationTokenError> Failure(string message) =>
        Result<RequestPushNotificationTokenError>.Error(RequestPushNotificationTokenError.InternalError, message);

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        // Set before the cancellation below, whose continuations may run at once: one that
        // requests again then gets a failure and does not open a new wait.
        isDisposed = true;
        if (pushPluginManager is not null)
        {
            pushPluginManager.PushRegistrationFailed -= OnRegistrationFailed;
            pushPluginManager.RegistrationIdReceived -= OnRegistered;
        }
        // Without this, callers would wait forever, since the events that complete the task have
        // just been detached. Awaiting the task now throws a TaskCanceledException.
        requestTokenCompletionSource?.TrySetCanceled();
        requestTokenCompletionSource = null;
    }
}

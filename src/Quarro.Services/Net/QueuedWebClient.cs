/*
 * Puts a queue in front of a web client. CreateRequest wraps each request of the inner client in a
 * QueuedRequest, whose Send only adds it to the queue; PumpQueue later takes it out and sends the
 * inner request. Complete then frees the slot and pumps again, so finished requests pull in
 * waiting ones. While offline, a single wait covers the whole queue and ends in either another
 * pump or a purge. The counter and flags have no locks, so all of this depends on running on one
 * thread.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>
/// A function in the queue of a <see cref="QueuedWebClient"/>. Called with false when its turn has come, or with true if it was removed from the
/// queue or the queue is full.
/// </summary>
public delegate void DelayedWebRequest(bool failure);

/// <summary>
/// Queues the requests of another web client until the device is online, and limits how many of them run at once. If the connection does
/// not come back in time, all queued requests fail. Use it only on the main thread.
/// </summary>
public sealed class QueuedWebClient : WebClientBase
{
    /// <summary>
    /// Counts waiting items only, since running requests have left the queue. With 256 items
    /// waiting, the next one is refused.
    /// </summary>
    const int MaxRequestQueueSize = 256;

    readonly Queue<RequestQueueItem> requestQueue = new();
    readonly NetStatusBase netStatus;
    readonly NetSettings settings;
    readonly WebClientBase wrappedClient;
    readonly ThreadDispatcherBase threadDispatcher;
    /// <summary>
    /// Raised by PumpQueue before a request is sent and lowered by Complete. Each raise needs
    /// exactly one Complete, or a slot would be lost for good.
    /// </summary>
    int activeRequests;
    /// <summary>
    /// Set while a wait for the connection is pending, so that further pumps do not start a second
    /// one.
    /// </summary>
    bool waitingForInternet;
    bool pumpingQueue;
    bool disposed;

    public QueuedWebClient(WebClientBase wrappedClient, NetStatusBase netStatus, NetSettings settings, ThreadDispatcherBase threadDispatcher)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(wrappedClient, "wrappedClient");
        checks.NotNull(netStatus, "netStatus");
        checks.NotNull(settings, "settings");
        // Compares the exact type, so a class derived from NetStatus does not cause the message.
        if (netStatus?.GetType() == typeof(NetStatus))
            Log<QueuedWebClient>.Info("QueuedWebClient configured with the default NetStatus.  Requests will only be sent if some other process sets NetStatus.IsOnline.");
        (this.wrappedClient, this.netStatus, this.settings, this.threadDispatcher) = (wrappedClient, netStatus!, settings, threadDispatcher);
    }

    public override Action<WebRequestBase>? RewriteHook
    {
        get => wrappedClient.RewriteHook;
        // The hook is stored in the wrapped client, so it is shared with requests that are created
        // there directly.
        set => wrappedClient.RewriteHook = value;
    }

    /// <summary>
    /// Copied to each request when it is created; a later change affects only new requests.
    /// </summary>
    public override bool HoldCompletion { get; set; }

    /// <summary>
    /// Returns null after disposal or if the wrapped client returns null, so callers must check the
    /// result.
    /// </summary>
    public override WebRequestBase? CreateRequest(string url, Dictionary<string, string>? parameters) =>
        disposed ? null : Wrap(wrappedClient.CreateRequest(url, parameters));

    public override WebRequestBase? CreateRequest(WebMethod method, string url, byte[]? payload) =>
        disposed ? null : Wrap(wrappedClient.CreateRequest(method, url, payload));

    /// <summary>Queues a function, which is called when its turn comes. It does not count as a running request.</summary>
    public void QueueDelayedRequest(DelayedWebRequest requestFunc)
    {
        var checks = new MultiPreconditions();
        checks.False(disposed, "disposed");
        checks.NotNull(requestFunc, "requestFunc");
        if (!checks.IsSuccessful) return;

        Log<QueuedWebClient>.Info("Scheduling delayed request: {0}.{1} with {2} in the queue", requestFunc.Method.DeclaringType, requestFunc.Method.Name, requestQueue.Count);
        // The function is called with true before this method returns if the queue is full. If a
        // check above fails, it is not called at all.
        if (!Schedule(new(null, requestFunc))) requestFunc(failure: true);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        // Set before the purge, so that functions called with a failure cannot queue new work
        // here. Requests already sent are no longer in the queue and keep running, and the wrapped
        // client is not disposed.
        disposed = true;
        if (disposing) PurgeRequests("The QueuedWebClient is being disposed.");
    }

    QueuedRequest? Wrap(WebRequestBase? request)
    {
        if (request is null) return null;
        request.HoldCompletion = HoldCompletion;
        return Follow(new QueuedRequest(this, request));
    }

    /// <summary>Adds an item to the queue. Returns false if the queue is full.</summary>
    bool Schedule(RequestQueueItem item)
    {
        var hasRoom = requestQueue.Count < MaxRequestQueueSize;
        if (hasRoom) requestQueue.Enqueue(item);
        // Pumps even if the item was refused. With a free slot and a connection, the new item may
        // be sent before this method returns.
        PumpQueue();
        return hasRoom;
    }

    void PumpQueue()
    {
        // Sending an item or calling a function can lead back here through Complete or Schedule.
        // The outer loop tests its conditions again after each item, so the nested call can simply
        // return.
        if (pumpingQueue) return;
        pumpingQueue = true;
        Log<QueuedWebClient>.Trace("Pumping queued web requests.");

        // The finally block clears the flag even if a queued function throws; otherwise no later
        // pump would do anything.
        try
        {
            // TryDequeue comes last, so an item leaves the queue only when it can run. With a
            // limit of 10 and 10 requests running, it stays until Complete lowers the count to 9.
            while (netStatus.IsOnline && activeRequests < settings.MaxConcurrentRequests && requestQueue.TryDequeue(out var item))
            {
                if (item.Request is null) item.RequestFunc!(failure: false);
                else
                {
                    activeRequests++;
                    item.Request.DoActualSend();
                }
            }
            if (!netStatus.IsOnline && !waitingForInternet) WaitForInternet();
        }
        finally { pumpingQueue = false; }
    }

    void WaitForInternet()
    {
        var timeout = settings.WebQueueWaitForInternetTimeoutTimeSpan;
        // This purge runs inside PumpQueue, so anything that the failed items queue again is not
        // pumped in a nested call.
        if (timeout == TimeSpan.Zero)
        {
            Log<QueuedWebClient>.Warn("No Internet connection.  Purging all pending requests.");
            PurgeRequests("No Internet connection, failing immediately.");
            return;
        }

        waitingForInternet = true;
        // The time runs from the start of the wait, not from when each item was queued: with 5
        // seconds, a request added after 4 fails after 1 more.
        netStatus.WaitUntilOnline().CallbackWithTimeout((_, _) =>
        {
            // Cleared before pumping, so that the pump can start a new wait if the connection is
            // lost again.
            waitingForInternet = false;
            // Reads the status instead of the timeout flag, because the wait also completes when
            // the status object is disposed, and then the items must fail.
            if (netStatus.IsOnline)
            {
                PumpQueue();
                return;
            }
            Log<QueuedWebClient>.Warn("No Internet connection available after {0} seconds.  Purging all pending requests.", timeout);
            PurgeRequests($"No Internet connection after {timeout}");
        }, timeout, threadDispatcher);
    }

    void PurgeRequests(string reason)
    {
        Log<QueuedWebClient>.Info("Purging all request for reason: {0}", reason);
        while (requestQueue.TryDequeue(out var item))
        {
            item.RequestFunc?.Invoke(failure: true);
            // Must come before Dispose, which would complete the task with the message for
            // disposed requests instead of the reason.
            item.Request?.Fail("Purging all web requests: " + reason);
            item.Request?.Dispose();
        }
    }

    void Complete(QueuedRequest request)
    {
        Log<QueuedWebClient>.Trace("Request completed, {0} still queued.", requestQueue.Count);
        // The slot is freed before pumping, so that the next waiting request can take it.
        activeRequests--;
        request.Dispose();
        PumpQueue();
    }

    /// <summary>An entry of the queue; exactly one of the two values is set.</summary>
    readonly record struct RequestQueueItem(QueuedRequest? Request, DelayedWebRequest? RequestFunc);

    /// <summary>A request of the wrapped client that is sent when its turn in the queue comes.</summary>
    sealed class QueuedRequest : WebRequestBase
    {
        readonly QueuedWebClient webClient;
        readonly WebRequestBase wrapped;
        /// <summary>
        /// Completed by whichever comes first: the result of the wrapped request, a failure in the
        /// queue or disposal. The later ones use TrySetResult and do no harm.
        /// </summary>
        readonly TaskCompletionSource<WebResult> sendTaskSrc = new();
        bool failed;
        bool disposed;

        public QueuedRequest(QueuedWebClient webClient, WebRequestBase wrapped)
        {
            (this.webClient, this.wrapped) = (webClient, wrapped);
            // The events of the wrapped request are raised again from this object, so callers see
            // this request and not the inner one. The start is thus reported on sending, not on
            // queueing.
            wrapped.OnRequestStarted += OnWrappedStarted;
            wrapped.OnSuccess += OnWrappedCompleted;
            wrapped.OnError += OnWrappedCompleted;
        }

        /// <summary>
        /// This and the following members keep no copies, so changes made while the request waits
        /// in the queue reach the request that is sent.
        /// </summary>
        public override string? Url { get => wrapped.Url; set => wrapped.Url = value; }
        public override WebMethod Method { get => wrapped.Method; set => wrapped.Method = value; }
        public override Dictionary<string, string> Headers => wrapped.Headers;
        public override TimeSpan AgeTimeSpan => wrapped.AgeTimeSpan;
        public override TimeSpan TimeoutTimeSpan { get => wrapped.TimeoutTimeSpan; set => wrapped.TimeoutTimeSpan = value; }
        public override TimeSpan ProgressTimeoutTimeSpan { get => wrapped.ProgressTimeoutTimeSpan; set => wrapped.ProgressTimeoutTimeSpan = value; }
        public override byte[]? Bytes { get => wrapped.Bytes; set => wrapped.Bytes = value; }
        public override string? Text { get => wrapped.Text; set => wrapped.Text = value; }
        public override bool HoldCompletion { get => wrapped.HoldCompletion; set => wrapped.HoldCompletion = value; }
        public override float Progress => wrapped.Progress;
        public override float UploadProgress => wrapped.UploadProgress;
        /// <summary>
        /// Stays false while the request is only queued. Fail and Dispose use this to tell whether
        /// a result can still come from the wrapped request.
        /// </summary>
        public override bool HasSent() => wrapped.HasSent();
        public override string ToString() => wrapped.ToString()!;

        public override Task<WebResult> Send()
        {
            if (disposed) return Task.FromResult(Disposed);
            if (failed) return sendTaskSrc.Task;

            Log<QueuedWebClient>.Info("Scheduling request to: {0} with {1} items in the queue.", LogText.Address(Url), webClient.requestQueue.Count);
            // A full queue gives a failed result, not an exception. It leaves sendTaskSrc open, so
            // the same request can be sent again later.
            return webClient.Schedule(new(this, null)) ? sendTaskSrc.Task : Task.FromResult(Failure("QueuedRequest is overflown"));
        }

        /// <summary>Completes the request with an error, unless it has already been sent.</summary>
        public void Fail(string message)
        {
            if (disposed) return;
            Log<QueuedWebClient>.Info("Marking request to {0} with a failure for reason: {1}", LogText.Address(Url), message);
            if (wrapped.HasSent()) return;
            failed = true;
            sendTaskSrc.TrySetResult(Failure(message));
        }

        /// <summary>
        /// Called with a slot already counted, so each path must end in Complete, also when nothing
        /// is sent.
        /// </summary>
        public void DoActualSend()
        {
            // Disposing a request does not take it out of the queue, so it can still get its turn
            // here.
            if (disposed)
            {
                webClient.Complete(this);
                return;
            }
            if (failed)
            {
                Log<QueuedWebClient>.Info("Attempting to actually send a queued request after it was already marked as failed.  Completing and continuing.");
                webClient.Complete(this);
                return;
            }
            // The result is copied to sendTaskSrc first, and only then does Complete dispose this
            // request and start the next one.
            wrapped.Send().CallbackOrForwardErrors(sendTaskSrc, sent => CopyOf(sent.Result)).Callback(_ => webClient.Complete(this));
        }

        protected override void Dispose(bool disposing)
        {
            if (disposed || !disposing) return;
            disposed = true;
            if (!failed && !wrapped.HasSent()) sendTaskSrc.TrySetResult(Disposed);   // it may still be in the queue
            // Unsubscribing comes before disposing the wrapped request, so that events it may
            // raise on disposal are not passed on.
            wrapped.OnRequestStarted -= OnWrappedStarted;
            wrapped.OnSuccess -= OnWrappedCompleted;
            wrapped.OnError -= OnWrappedCompleted;
            wrapped.Dispose();
        }

        void OnWrappedStarted(object? sender, WebRequestEventArgs args) => RaiseRequestStarted();

        void OnWrappedCompleted(object? sender, WebRequestEventArgs args) => RaiseCompleted(CopyOf(args.Result!).DropErrors()!);

        WebResult Disposed => Failure("QueuedRequest is disposed");

        /// <summary>
        /// Failures made by the queue itself are marked as retryable and share one error type, so
        /// only the message tells a full queue, a lost connection and disposal apart.
        /// </summary>
        WebResult Failure(string message) => new(this, null, isRetryable: true, WebError.UnknownError, message);

        /// <summary>Returns a copy of a result that names this object as its request.</summary>
        WebResult CopyOf(WebResult result) => result.IsSuccessful
            ? new(this, result.Response)
            : new(this, result.Response, result.IsRetryable, result.ErrorInfo.Error.ErrorType, result.ErrorInfo.Message, result.ErrorInfo.InnerError, result.ErrorInfo.Exception);
    }
}

namespace Tallowmere.Backend.Http;

/// <summary>A request before its answer is sent. A planned <see cref="Fault"/> can delay or replace the answer.</summary>
sealed class PendingRequest(HttpContext context, Func<Task<Answer>> answer, TimeProvider clock, CancellationToken stopping)
{
    public HttpContext Context => context;

    /// <summary>Carries the request out, and returns its answer.</summary>
    public Task<Answer> Answer() => answer();

    public async Task Send() => await (await answer()).Send(context);

    public Task Wait(TimeSpan delay) => Wait(gone => Task.Delay(delay, clock, gone));

    public Task Wait(Task release) => Wait(release.WaitAsync);

    /// <summary>Waits. Returns early if the client disconnects or the back end stops.</summary>
    async Task Wait(Func<CancellationToken, Task> wait)
    {
        using var gone = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, stopping);
        await wait(gone.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }
}

namespace Tallowmere.Backend.Http;

/// <summary>A request on its way through the front desk.</summary>
sealed class Visit(HttpContext context, Func<Task<Answer>> answer, TimeProvider clock, CancellationToken stopping)
{
    public HttpContext Context => context;

    /// <summary>Carries the request out.</summary>
    public Task<Answer> Answer() => answer();

    public async Task Send() => await (await answer()).Send(context);

    public Task Wait(TimeSpan delay) => Wait(gone => Task.Delay(delay, clock, gone));

    public Task Wait(Task release) => Wait(release.WaitAsync);

    /// <summary>Waits, but not for a client that has left, nor when the back end ends.</summary>
    async Task Wait(Func<CancellationToken, Task> wait)
    {
        using var gone = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, stopping);
        await wait(gone.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }
}

namespace Tallowmere.Backend.Http;

/// <summary>A request on its way through the front desk.</summary>
sealed class Visit(HttpContext context, Func<Task<Answer>> answer, TimeProvider clock, CancellationToken stopping)
{
    public HttpContext Context => context;

    /// <summary>Ends with the client's patience, or with the back end.</summary>
    public CancellationToken Gone { get; } = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, stopping).Token;

    /// <summary>Carries the request out.</summary>
    public Task<Answer> Answer() => answer();

    public async Task Send() => await (await answer()).Send(context);

    /// <summary>Waits, but not for a client that has left.</summary>
    public async Task Wait(TimeSpan delay) => await Task.Delay(delay, clock, Gone).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
}

using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend;

/// <summary>One way in which a request can go wrong.</summary>
public sealed class Fault
{
    internal Func<Visit, Task> Play { get; }

    Fault(Func<Visit, Task> play) => Play = play;

    /// <summary>The connection ends before the request has been looked at.</summary>
    public static Fault Unheard { get; } = new(visit =>
    {
        visit.Context.Abort();
        return Task.CompletedTask;
    });

    /// <summary>The request is carried out, and its answer never comes.</summary>
    public static Fault NoAnswer { get; } = new(async visit =>
    {
        await visit.Answer();
        await visit.Wait(Timeout.InfiniteTimeSpan);
        visit.Context.Abort();
    });

    /// <summary>The request is carried out, and the connection ends in the middle of the answer.</summary>
    public static Fault CutOff { get; } = new(async visit =>
    {
        await (await visit.Answer()).Send(visit.Context, share: 0.5);
        visit.Context.Abort();
    });

    /// <summary>The request is carried out, and the answer is no JSON.</summary>
    public static Fault Garbage { get; } = new(async visit =>
    {
        await visit.Answer();
        await new Answer(200, "<html>{\"data\": 12, }").Send(visit.Context);
    });

    /// <summary>The answer comes after <paramref name="delay"/> of the back end's clock.</summary>
    public static Fault Slow(TimeSpan delay) => new(async visit =>
    {
        var answer = await visit.Answer();
        await visit.Wait(delay);
        await answer.Send(visit.Context);
    });

    /// <summary>The request is carried out, and the answer waits for <paramref name="release"/>.</summary>
    public static Fault Held(Task release) => new(async visit =>
    {
        var answer = await visit.Answer();
        await visit.Wait(release);
        await answer.Send(visit.Context);
    });

    /// <summary>Nothing is done, and the answer is a bare status such as 500 or 503.</summary>
    public static Fault Status(int status) => Reply(status, "");

    /// <summary>Nothing is done, and the answer is this one.</summary>
    public static Fault Reply(int status, string text) => new(visit => new Answer(status, text).Send(visit.Context));

    /// <summary>Nothing is done, and the reason stands in headers and body, as in a refusal of the back end's own.</summary>
    public static Fault Refused(string category, string message = "Refused on purpose.", JsonNode? detail = null, int status = 403, int? code = null) =>
        new(visit => new Refusal(status, category, message, detail, code).Answer.Send(visit.Context));
}

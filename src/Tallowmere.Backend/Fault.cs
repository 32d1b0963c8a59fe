using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend;

/// <summary>A failure of a request that tests can cause.</summary>
public sealed class Fault
{
    internal Func<PendingRequest, Task> Play { get; }

    Fault(Func<PendingRequest, Task> play) => Play = play;

    /// <summary>The connection is closed before the request is processed.</summary>
    public static Fault NotProcessed { get; } = new(request =>
    {
        request.Context.Abort();
        return Task.CompletedTask;
    });

    /// <summary>The request is carried out, but its answer is never sent.</summary>
    public static Fault NoAnswer { get; } = new(async request =>
    {
        await request.Answer();
        await request.Wait(Timeout.InfiniteTimeSpan);
        request.Context.Abort();
    });

    /// <summary>The request is carried out, but the connection is closed in the middle of the answer.</summary>
    public static Fault CutOff { get; } = new(async request =>
    {
        await (await request.Answer()).Send(request.Context, share: 0.5);
        request.Context.Abort();
    });

    /// <summary>The request is carried out, but the answer is not valid JSON.</summary>
    public static Fault Garbage { get; } = new(async request =>
    {
        await request.Answer();
        await new Answer(200, "<html>{\"data\": 12, }").Send(request.Context);
    });

    /// <summary>The answer is sent after <paramref name="delay"/>, measured by the back end's clock.</summary>
    public static Fault Slow(TimeSpan delay) => new(async request =>
    {
        var answer = await request.Answer();
        await request.Wait(delay);
        await answer.Send(request.Context);
    });

    /// <summary>The request is carried out, and the answer is sent when <paramref name="release"/> is completed.</summary>
    public static Fault Held(Task release) => new(async request =>
    {
        var answer = await request.Answer();
        await request.Wait(release);
        await answer.Send(request.Context);
    });

    /// <summary>The request is not carried out, and the answer is only a status, such as 500 or 503.</summary>
    public static Fault Status(int status) => Reply(status, "");

    /// <summary>The request is not carried out, and the answer is the given one.</summary>
    public static Fault Reply(int status, string text) => new(request => new Answer(status, text).Send(request.Context));

    /// <summary>The request is not carried out. The reason is in the headers and the body, as when the back end itself refuses a request.</summary>
    public static Fault Refused(string category, string message = "Refused on purpose.", JsonNode? detail = null, int status = 403, int? code = null) =>
        new(request => new Refusal(status, category, message, detail, code).Answer.Send(request.Context));
}

using System.Text.Json;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Data.Sqlite;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Http;

/// <summary>Receives all requests, finds the route for each, and sends its answer.</summary>
sealed class RequestProcessor(
    BackendOptions options, string key, DataFile data, Route[] routes, RealTimeChannel realTimeChannel, FaultInjector faults, UnverifiedConnections unverified,
    CancellationToken stopping)
    : IHttpApplication<HttpContext>
{
    public HttpContext CreateContext(IFeatureCollection features) => new DefaultHttpContext(features);

    public void DisposeContext(HttpContext context, Exception? exception) { }

    public Task ProcessRequestAsync(HttpContext context)
    {
        // A web page can reach this port under a host name of its own (DNS rebinding), and the browser would let it read the answers.
        if (context.Request.Host.Host is not ("127.0.0.1" or "localhost"))
            return new Refusal(421, "request.host", "This address is only available on this computer.").Answer.Send(context);

        // Browsers send the origin of the page that makes a request. Only pages of this back end may make requests.
        if (context.Request.Headers.Origin is { Count: > 0 } origin && !string.Equals(origin, $"http://{context.Request.Host}", StringComparison.OrdinalIgnoreCase))
            return new Refusal(403, "request.origin", "Requests from pages of other sites are refused.").Answer.Send(context);

        var hasKey = TakeKey(context.Request);
        if (hasKey)
            unverified.Remove(context.Connection.Id);

        if (hasKey && context.Request.Path == RealTimeChannel.Path)
            return realTimeChannel.Serve(context);

        var request = new PendingRequest(context, () => Answer(context, hasKey), options.Clock, stopping);
        return faults.Take(context.Request.Path)?.Play(request) ?? request.Send();
    }

    /// <summary>Moves the access key from the path to the path base. Returns false if the path does not begin with the key.</summary>
    bool TakeKey(HttpRequest request)
    {
        var path = request.Path.Value ?? "";
        if (path.IndexOf('/', Math.Min(1, path.Length)) is not (> 0 and var end) || !AccessKey.Matches(key, path[1..end]))
            return false;

        (request.PathBase, request.Path) = (path[..end], path[end..]);
        return true;
    }

    async Task<Answer> Answer(HttpContext context, bool hasKey)
    {
        try
        {
            var segments = Segments(context);
            foreach (var route in routes)
            {
                if ((hasKey || route.IsPublic) && route.Match(context.Request.Method, segments) is { } names)
                {
                    var body = route.IsPublic ? null : await Body.Read(context.Request);   // other users of the computer could fill the memory with it
                    return Answer(route, new Call(context.Request, names, body, options, data, realTimeChannel));
                }
            }

            return hasKey
                ? new Refusal(404, "request.path", "There is no such path.").Answer
                : new Refusal(403, "request.key", "The path has to begin with the access key.").Answer;
        }
        catch (Refusal refusal)
        {
            return refusal.Answer;
        }
        catch (Exception e) when (e is JsonException or InvalidDataException or BadHttpRequestException)
        {
            return Refusal.Malformed("The body cannot be read.").Answer;
        }
        catch (Exception e) when (!context.RequestAborted.IsCancellationRequested)
        {
            options.OnError?.Invoke(e);
            var unreadable = e is SqliteException or IOException or UnauthorizedAccessException;
            return new Refusal(unreadable ? 503 : 500, "qis.server.internalError", "The back end cannot answer now.").Answer;
        }
    }

    /// <summary>Runs the handler. Its changes are also kept if it refuses the request (for example, the number of wrong codes), but not if it fails.</summary>
    static Answer Answer(Route route, Call call)
    {
        using (call)
        {
            Answer answer;
            try
            {
                if (call.IsFromApp && !call.Options.TrustsApp)
                    throw new Refusal(403, "vesk.auth.NotPermitted", "Requests in the name of the application are refused.");

                answer = route.Handle(call);
            }
            catch (Refusal refusal)
            {
                answer = refusal.Answer;
            }

            call.Commit();
            return answer;
        }
    }

    /// <summary>The parts of the path after the access key. They are decoded after splitting, because a name may contain an encoded slash.</summary>
    static string[] Segments(HttpContext context)
    {
        var target = context.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget;
        var segments = target.Split('?')[0].TrimStart('/').Split('/').Select(Uri.UnescapeDataString);
        return [.. segments.Skip(context.Request.PathBase.HasValue ? 1 : 0)];
    }
}

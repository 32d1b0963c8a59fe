using System.Text.Json;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Data.Sqlite;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Http;

/// <summary>Receives every request, finds who answers it, and sends the answer.</summary>
sealed class FrontDesk(BackendOptions options, string key, DataFile data, Route[] routes, Switchboard switchboard, FaultSwitch faults, CancellationToken stopping)
    : IHttpApplication<HttpContext>
{
    public HttpContext CreateContext(IFeatureCollection features) => new DefaultHttpContext(features);

    public void DisposeContext(HttpContext context, Exception? exception) { }

    public Task ProcessRequestAsync(HttpContext context)
    {
        // A page in a browser may reach this port under a name of its own making; it would then be let read the answers.
        if (context.Request.Host.Host is not ("127.0.0.1" or "localhost"))
            return new Refusal(421, "request.host", "This address answers only its own machine.").Answer.Send(context);

        // Browsers name the site of the page that sends a request. Only the pages of this back end may do so.
        if (context.Request.Headers.Origin is { Count: > 0 } origin && !string.Equals(origin, $"http://{context.Request.Host}", StringComparison.OrdinalIgnoreCase))
            return new Refusal(403, "request.origin", "Pages of other sites get no answer.").Answer.Send(context);

        var hasKey = TakeKey(context.Request);
        if (hasKey && context.Request.Path == Switchboard.Path)
            return switchboard.Serve(context);

        var visit = new Visit(context, () => Answer(context, hasKey), options.Clock, stopping);
        return faults.Take(context.Request.Path)?.Play(visit) ?? visit.Send();
    }

    /// <summary>Moves the access key from the path to the path base. Returns whether it was there.</summary>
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
                    return Answer(route, new Call(context.Request, names, await Body.Read(context.Request), options, data, switchboard));
            }

            return hasKey
                ? new Refusal(404, "request.path", "Nothing answers here.").Answer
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

    /// <summary>What a handler noted before it refused (a wrong guess, a player it named) is kept; what it noted before it failed is not.</summary>
    static Answer Answer(Route route, Call call)
    {
        using (call)
        {
            Answer answer;
            try
            {
                if (call.IsFromApp && !call.Options.TrustsApp)
                    throw new Refusal(403, "vesk.auth.NotPermitted", "Here nobody speaks for the application.");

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

    /// <summary>The path behind the access key, as it was sent: decoded as a whole, a slash inside a name would look like one between names.</summary>
    static string[] Segments(HttpContext context)
    {
        var target = context.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget;
        var segments = target.Split('?')[0].TrimStart('/').Split('/').Select(Uri.UnescapeDataString);
        return [.. segments.Skip(context.Request.PathBase.HasValue ? 1 : 0)];
    }
}

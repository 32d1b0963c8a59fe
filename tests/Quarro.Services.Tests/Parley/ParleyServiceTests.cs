/*
 * Runs ParleyService against a test server and checks which error each failing publication
 * returns. The constructor starts an install and gives its client internal authorization before
 * the service is built on it. The first test takes planned server faults and message arguments
 * from a table, and ErrorOf turns a successful result into null so that both outcomes fit one
 * assertion. The second test also posts raw requests past the service, to see the server's own
 * status codes.
 */
using Quarro.Core.Util;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Parley;

public sealed class ParleyServiceTests : SignInTest
{
    readonly ParleyService service;

    public ParleyServiceTests()
    {
        var install = Start();
        install.Client.SetInternalAuth();
        service = new(install.Client);
    }

    /// <summary>
    /// A row without a fault gets its outcome from the arguments alone, and a null Error means that
    /// the publication has to succeed.
    /// </summary>
    static readonly (Fault? Fault, string Type, string Message, string? Error)[] publications =
    [
        (null, "", "", null),
        (null, "two words", "x", """{"code":400,"category":"qis.request.malformed","message":"A type is one word."}"""),
        (null, "news", "one\nsession gid:7 uid:1", """{"code":400,"category":"qis.request.malformed","message":"A message is one line."}"""),
        (Fault.Reply(200, """{"http_code": 200, "data": false}"""), "a", "b", """{"code":0,"category":"client.failed","message":"Service returned successful qsr response with false boolean"}"""),
        (Fault.Reply(200, """{"http_code": 200, "data": "yes"}"""), "a", "b", """{"code":0,"category":"client.faulted","message":"Task was faulted."}"""),
        (Fault.Reply(400, """{"http_code": 400, "error_data": {"code": 7, "category": "x"}}"""), "a", "b", """{"code":7,"category":"x","message":null}"""),
        (Fault.Status(403), "a", "b", """{"code":403,"category":"unknown","message":"unknown service failure"}"""),
        (Fault.NotProcessed, "a", "b", """{"code":0,"category":"service.failed","message":"Service returned unsuccessful "}"""),
    ];

    [Fact]
    public void Each_kind_of_failure_returns_its_own_error()
    {
        foreach (var (fault, type, message, error) in publications)
        {
            // The fault has to be in place before the call that it should hit.
            if (fault is not null) Server.Faults.Plan(fault, "parley");
            Assert.Equal(error, ErrorOf(service.PublishToApp(type, message))?.ToString());
        }

        Server.Faults.Plan(Fault.Refused("full", "Too many.", status: 429), "parley");
        // The status, category and text of the refusal come back as the three values of the error.
        Assert.Equal(new(429, "full", "Too many."), ErrorOf(service.PublishToPlayerIds([new(5)], "news", "x")));
        Assert.Contains("playerIds cannot be null or empty", ErrorOf(service.PublishToPlayerIds([], "news", "x"))!.Message);
    }

    [Fact]
    public void Only_the_application_can_publish_messages()
    {
        // This client gets no SetInternalAuth call, unlike the one in the constructor.
        Assert.Equal("client.precondition", ErrorOf(new ParleyService(StartAsNewPlayer().Client).PublishToApp("a", "b"))!.Category);

        using var http = new HttpClient { BaseAddress = Server.Address };
        Assert.Equal(403, Status(http, isApp: false));
        Assert.Equal(200, Status(http, isApp: true));
        // A second server on the same folder, started with no option but the folder, has to refuse
        // the request that the first one accepted.
        using var strict = Await(BackendServer.Start(new() { Folder = Folder.Path }));
        using var wary = new HttpClient { BaseAddress = strict.Address };
        Assert.Equal(403, Status(wary, isApp: true));
    }

    /// <summary>
    /// Body and app-id are the same in each request, so only the auth-type header and the server
    /// asked can change the status.
    /// </summary>
    int Status(HttpClient http, bool isApp)
    {
        using var request = new HttpRequestMessage(HttpMethod.Post, "parley/publish-to-app") { Content = new StringContent("""{"type": "a", "msg": "b"}""") };
        request.Headers.Add("app-id", "7");
        if (isApp) request.Headers.Add("auth-type", "app");
        return (int)Await(http.SendAsync(request)).StatusCode;
    }

    ParleyServiceError? ErrorOf(Task<Result<ParleyServiceError>> task) => Await(task) is { IsSuccessful: false } failed ? failed.ErrorValue : null;
}

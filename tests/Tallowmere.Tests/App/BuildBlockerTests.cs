/*
 * Runs the build check against a small HTTP server on the loopback address that gives one prepared
 * answer. The game is stopped when a successful answer holds a proper list without the running
 * build number; an error status, broken JSON or another shape lets it go on.
 */
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tallowmere.App;
using Tallowmere.Util;

namespace Tallowmere.Tests.App;

public class BuildBlockerTests : GameTest
{
    /// <summary>
    /// Notes the verdict instead of carrying out what AppManager does with an invalid build.
    /// </summary>
    class Blockable : AppManager
    {
        public bool IsBlocked { get; private set; }

        public override void DoInvalidBuild() => IsBlocked = true;
    }

    /// <summary>
    /// Written by the server's task before it answers, so it is set by the time the check has
    /// ended.
    /// </summary>
    string request = "";

    [Theory]
    [InlineData("200 OK", "[]", true)]
    [InlineData("200 OK", """["0.0.1",null]""", true)]
    [InlineData("200 OK", """["0.0.1","BUILD"]""", false)]
    [InlineData("200 OK", """["BUILD ",7]""", false)]   // not a list of texts, so it is ignored
    [InlineData("200 OK", "{}", false)]
    [InlineData("200 OK", "[\"0.0", false)]
    [InlineData("500 Broken", "[]", false)]
    public void A_build_is_blocked_only_by_a_valid_list_that_does_not_contain_it(string status, string list, bool blocked)
    {
        // Port 0 lets the system choose a free port, which is read back for the app below.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var app = Scene.Create("app").Add<Blockable>();
        (app.protocol, app.host, app.port) = ("http", "127.0.0.1", ((IPEndPoint)server.LocalEndpoint).Port.ToString(CultureInfo.InvariantCulture));

        _ = Task.Run(() => Answer(server, status, list.Replace("BUILD", EnvironmentSettings.build_number)));
        var asking = BuildBlocker.CheckBuild()!;
        Until(() => !asking.IsRunning);
        Assert.StartsWith("GET /builds HTTP", request);
        Assert.Equal(blocked, app.IsBlocked);
    }

    async Task Answer(TcpListener server, string status, string body)
    {
        using var client = await server.AcceptTcpClientAsync();
        var stream = client.GetStream();
        var buffer = new byte[4096];
        request = Encoding.ASCII.GetString(buffer, 0, await stream.ReadAsync(buffer));
        // ASCII makes one byte of each character, so the length of the text serves as
        // Content-Length.
        await stream.WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n{body}"));
    }
}

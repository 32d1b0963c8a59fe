/*
 * Talks to the server's channel port over plain TCP, one text line for each command, and checks
 * the lines that come back. One test walks a connection through refused sessions to an accepted
 * one, one bounds the length of error messages, and one opens hundreds of connections to see which
 * are closed. The last also uses the HTTP port, since it expects the same treatment there.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Quarro.Services.Tests.Backend;

public sealed class ChannelTests : IDisposable
{
    readonly TestFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task A_session_needs_a_valid_token_for_its_app()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        using var connection = new TcpClient();
        await connection.ConnectAsync(server.Channel);
        await using var line = connection.GetStream();
        using var reader = new StreamReader(line);

        (string Command, string Answer)[] talk =
        [
            ("5 ping", "pong"),
            ("5 sing", "400"),
            ("ping", "400"),
            ("5 session cid:3", "1001"),
            ($"5 session access_token:nat|47|7|{game.Token}", "1002"),
            ($"5 session access_token:nat|47|7|{game.Token} cid:x", "1103"),
            ($"5 session access_token:{game.Token} cid:3", "1100"),
            ($"5 session access_token:nat|47|8|{game.Token} cid:3", "1100"),
            ("5 session access_token:nat|47|7|guess cid:3", "1100"),
            ($"5 session access_token:nat|47|7|{game.Token} cid:-1", $"session gid:7 uid:{game.Player}"),
            ($"5 session access_token:nat|47|7|{game.Token} cid:-1", "1202"),
        ];
        // The order matters, since all commands share one connection: the errors must leave it
        // open, and the last line repeats the accepted one to get 1202. A numeric answer stands
        // for an error code, and the comma after it keeps 110 from matching 1100.
        foreach (var (command, answer) in talk)
        {
            await line.WriteAsync(Encoding.UTF8.GetBytes(command + "\r\n"));
            var received = await reader.ReadLineAsync();
            if (int.TryParse(answer, out _)) Assert.Contains($"\"errorCode\":{answer},", received);
            else Assert.Equal(answer, received);
        }

        // The command sent again is the one that was accepted before, so only the age of its token
        // can cause error 1100. It needs a new connection because the first one already has a
        // session.
        folder.Clock.Now += TimeSpan.FromDays(2);
        using var late = new TcpClient();
        await late.ConnectAsync(server.Channel);
        await late.GetStream().WriteAsync(Encoding.UTF8.GetBytes(talk[^1].Command + "\r\n"));
        Assert.Contains("\"errorCode\":1100,", await new StreamReader(late.GetStream()).ReadLineAsync());
    }

    [Fact]
    public async Task Errors_do_not_repeat_long_names_of_commands()
    {
        await using var server = await folder.Start();
        using var client = new TcpClient();
        await client.ConnectAsync(server.Channel);
        await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"5 {new string('a', 60_000)}\n"));
        Assert.InRange((await new StreamReader(client.GetStream()).ReadLineAsync())!.Length, 1, 200);
    }

    [Fact]
    public async Task Too_many_connections_close_the_oldest_but_never_those_of_players()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var services = new IPEndPoint(IPAddress.Loopback, server.Address.Port);
        var opened = new List<TcpClient>();
        try
        {
            var (request, answer) = ($"GET {server.Address.AbsolutePath}builds HTTP/1.1\r\nHost: localhost\r\n\r\n", "HTTP/1.1 200 OK");
            // These two are opened first, so they are older than the idle ones. They survive
            // because one has made a request and the other has a session.
            var (withKey, withSession) = (await Connect(services), await Connect(server.Channel));
            Assert.Equal(answer, await Ask(withKey, request));
            Assert.StartsWith("session ", await Ask(withSession, $"5 session access_token:nat|47|7|{game.Token} cid:3\n"));

            NetworkStream[] idle = [await Connect(services), await Connect(server.Channel)];
            for (var i = 0; i < 300; i++)
                idle = [.. idle, await Connect(services), await Connect(server.Channel)];

            // A closed connection ends the read with an IOException. One that is still open runs
            // into the timeout, whose TimeoutException does not match and fails the test.
            foreach (var connection in idle[..2])
                await Assert.ThrowsAnyAsync<IOException>(() => connection.ReadExactlyAsync(new byte[1]).AsTask().WaitAsync(TimeSpan.FromSeconds(20)));

            Assert.Equal(answer, await Ask(withKey, request));
            Assert.Equal("pong", await Ask(withSession, "5 ping\n"));
            Assert.Equal(answer, await Ask(await Connect(services), request));
            Assert.Equal("pong", await Ask(await Connect(server.Channel), "5 ping\n"));
        }
        finally
        {
            opened.ForEach(static client => client.Dispose());
        }

        async Task<NetworkStream> Connect(IPEndPoint port)
        {
            var client = new TcpClient();
            // Added before connecting, so that the finally block disposes the client even if the
            // connection fails.
            opened.Add(client);
            await client.ConnectAsync(port);
            return client.GetStream();
        }

        // Returns the first line of the answer, and skips the others.
        static async Task<string> Ask(NetworkStream connection, string text)
        {
            await connection.WriteAsync(Encoding.UTF8.GetBytes(text));
            var buffer = new byte[4096];
            // Reads only once, so the first line has to arrive whole in that read. A closed
            // connection gives an empty string.
            var length = await connection.ReadAsync(buffer);
            return Encoding.UTF8.GetString(buffer, 0, length).Split('\r', '\n')[0];
        }
    }
}

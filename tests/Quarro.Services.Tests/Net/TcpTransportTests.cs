/*
 * Runs a transport of TcpTransportFactory against a real TcpListener on the loopback address. The
 * constructor starts the listener, so a test can connect to Port at once and accept the other end
 * as peer. Failures are expected as results with ErrorInfo, not as exceptions.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Quarro.Core.Net;

namespace Quarro.Services.Tests.Net;

public sealed class TcpTransportTests : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose a free port, which Port reads once the listener has started.
    /// </summary>
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly TransportBase transport = new TcpTransportFactory().CreateTransport();

    public TcpTransportTests() => listener.Start();

    int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public void Dispose()
    {
        transport.Dispose();
        listener.Stop();
    }

    [Fact]
    public async Task Bytes_are_sent_and_received()
    {
        (await transport.Connect("127.0.0.1", Port)).AssertSuccess();
        using (var peer = await listener.AcceptTcpClientAsync())
        {
            (await transport.Write("Käse")).AssertSuccess();
            // Four characters make five bytes, because ä takes two in UTF-8.
            var received = new byte[5];
            await peer.GetStream().ReadExactlyAsync(received);
            Assert.Equal("Käse", Encoding.UTF8.GetString(received));
            await peer.GetStream().WriteAsync(received);

            var buffer = new byte[8];
            // Offset 2 with room for 6: the five bytes land at 2 to 6, and the read returns
            // without filling the rest.
            Assert.Equal(5, (await transport.Read(buffer, 2, 6)).BytesRead);
            Assert.Equal(received, buffer[2..7]);
        }
        // The peer is disposed by now, and the end of its stream is a successful read of 0 bytes.
        var end = await transport.Read(new byte[1], 0, 1);
        Assert.Equal((true, 0), (end.IsSuccessful, end.BytesRead));
    }

    [Fact]
    public async Task Failures_are_returned_as_errors()
    {
        // Has to be read before Stop, after which the listener no longer has this port.
        var port = Port;
        listener.Stop();
        Assert.Equal("Exception occured attempting to write.", (await transport.Write("early")).ErrorInfo!.Message);
        Assert.Equal($"Error connecting to 127.0.0.1:{port}", (await transport.Connect("127.0.0.1", port)).ErrorInfo!.Message);
    }

    [Fact]
    public async Task Disposing_completes_a_running_read_successfully_and_later_ones_fail()
    {
        await transport.Connect("127.0.0.1", Port);
        // Stays pending because nobody writes to the connection, so Dispose meets a read in
        // progress.
        var reading = transport.Read(new byte[1], 0, 1);
        transport.Dispose();
        (await reading).AssertSuccess();
        Assert.Equal("TcpTransport is disposed", (await transport.Read(new byte[1], 0, 1)).ErrorInfo!.Message);
        Assert.False(transport.Connected);
    }
}

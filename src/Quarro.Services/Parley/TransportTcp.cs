/*
 * Keeps one TCP connection at a time and converts between its byte stream and texts. Connect in
 * the base class enters Connecting and calls OpenSocket; OnBeginConnect then enters Connected and
 * starts the loop in Receive, which hands the bytes of each read to ReceiveCallback and ReadLines,
 * and from there to the dispatcher. Failed writes, overlong lines, the end of the stream and
 * Disconnect lead to Cleanup, which drops the socket. Callbacks carry the connection they belong
 * to and compare it with the current socket under StateLock, so a late report from an earlier
 * connection changes nothing.
 */
using System.Runtime.ExceptionServices;
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Socket = Quarro.Core.Net.TransportBase;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Sends and receives texts over TCP, one per line.</summary>
public sealed class TransportTcp : TransportCommon
{
    public const string EncoderDelimiter = "\r\n";
    /// <summary>
    /// The line feed. In UTF-8 this byte never occurs inside a longer character, so the stream can
    /// be split before it is decoded.
    /// </summary>
    public const byte DecoderDelimiter = 0x0A;

    /// <summary>
    /// In bytes, not characters: 1,048,576. It bounds the memory that a line without an end can
    /// take.
    /// </summary>
    const int longestLine = 1 << 20;

    readonly TransportFactoryBase transportFactory = null!;
    readonly string host = null!;
    readonly int port;
    readonly MemoryStream line = new();   // the received part of a line whose end has not arrived yet
    byte[]? buffer;
    /// <summary>
    /// The type is the alias for the network class, not the TransportBase of this namespace.
    /// Written only under StateLock.
    /// </summary>
    Socket? socket;

    public TransportTcp(TransportFactoryBase transportFactoryBase, ThreadDispatcherBase threadDispatcher, ParleySettings settings) : base(threadDispatcher, settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(threadDispatcher, "Object:\"{0}\" in method:\"{1}\"", "threadDispatcher", nameof(TransportTcp));
        checks.NotNull(settings, "Object:\"{0}\" in method:\"{1}\"", "settings", nameof(TransportTcp));
        checks.NotNull(transportFactoryBase, "Object:\"{0}\" in method:\"{1}\"", "transportFactoryBase", nameof(TransportTcp));
        if (!checks.IsSuccessful) return;

        (transportFactory, host, port) = (transportFactoryBase, settings.Host, settings.Port);
        buffer = new byte[settings.TransportBufferSize];
        // Holds two full reads before the stream must grow.
        line.Capacity = 2 * buffer.Length;
    }

    protected override object? Socket => socket;

    protected override void OpenSocket()
    {
        // The field is set before connecting starts, because OnBeginConnect is ignored unless its
        // connection is the current socket.
        var connection = socket = transportFactory.CreateTransport();
        // Drops the unfinished line of the previous connection, which would otherwise become the
        // start of the first new text.
        line.SetLength(0);
        connection.Connect(host, port).Callback(_ => OnBeginConnect(connection));
    }

    /// <summary>
    /// Does not end a running connection: Connect succeeds only from Disconnected, so in any other
    /// state this returns false.
    /// </summary>
    public override bool Reconnect() => IsAlive(nameof(Reconnect)) && Connect();

    public override void Disconnect()
    {
        lock (StateLock)
        {
            if (IsDisposed) return;
            switch (State)
            {
                case State.Disconnected:
                    Log<TransportTcp>.Info("Attempted to disconnect while already disconnected");
                    return;
                // Listeners see Disconnecting and then Disconnected here. While still connecting,
                // or if the socket has already lost its connection, they see only Disconnected.
                case State.Connected when socket is { Connected: true }:
                    Log<TransportTcp>.Debug("Gracefully disconnecting from {0}:{1}", host, port);
                    TransitionState(State.Connected, State.Disconnecting);
                    break;
                default:
                    Log<TransportTcp>.Warn("Forcibly disconnecting from {0}:{1}", host, port);
                    break;
            }
            Cleanup();
        }
    }

    public override void Send(string msg)
    {
        if (!IsAlive(nameof(Send))) return;
        lock (StateLock)
        {
            if (State is not State.Connected || socket is not { Connected: true } connection)
            {
                Log<TransportTcp>.Warn("Attempting to send a message while disconnected.");
                return;
            }
            // RunFor covers an exception thrown while the write starts; SendCallback handles how
            // the write ends.
            RunFor(connection, "Failed to begin send", () => connection.Write(msg + EncoderDelimiter).Callback(written => SendCallback(connection, written)));
        }
    }

    protected override void Cleanup()
    {
        lock (StateLock)
        {
            try { socket?.Dispose(); }
            catch (Exception e) { Log<TransportTcp>.Error("Error cleanup the socket", e); }
            // Must precede SetState: a listener that is called at once may connect again, and its
            // new socket would be lost if the field were cleared afterwards.
            socket = null;
            SetState(State.Disconnected);
        }
    }

    protected override void Dispose(bool disposing)
    {
        // The base class drops the socket first, so OnBeginConnect can no longer run its action
        // and find the buffer null. A running Receive keeps its own reference to the array.
        base.Dispose(disposing);
        if (disposing) buffer = null;
    }

    void OnBeginConnect(Socket connection) => RunFor(connection, "OnBeginConnect exception", () =>
    {
        if (!connection.Connected)
        {
            Log<TransportTcp>.Info("Connection to {0}:{1} failed", host, port);
            Cleanup();
        }
        else if (TransitionState(State.Connecting, State.Connected))
        {
            Log<TransportTcp>.Debug("Connected to {0}:{1} in {2}ms", host, port, MillisecondsConnecting);
            // Runs under StateLock up to the first await that does not complete at once.
            Receive(connection, buffer!);
        }
        else
        {
            Log<TransportTcp>.Debug("Aborting connection due to invalid state transition");
            Cleanup();
        }
    });

    /// <summary>Reads until the connection ends.</summary>
    async void Receive(Socket connection, byte[] buffer)
    {
        // Names the step under way for the log. The catch block rethrows inside RunFor, which logs
        // and disconnects, but only if this connection is still the current one.
        var failure = "Failed to begin receive";
        try
        {
            Task<TransportReadResult> reading;
            do
            {
                await WaitForRoom().ConfigureAwait(false);
                reading = connection.Read(buffer, 0, buffer.Length);
                failure = "Failed to receive data";
                await reading.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);   // never continues synchronously, while the caller still holds its lock
            }
            while (ReceiveCallback(connection, buffer, reading.Result));
        }
        catch (Exception e) { RunFor(connection, failure, () => ExceptionDispatchInfo.Throw(e)); }
    }

    /// <summary>Handles the bytes that were read. Returns whether to continue reading.</summary>
    bool ReceiveCallback(Socket connection, byte[] buffer, TransportReadResult read)
    {
        lock (StateLock)
        {
            // Ends the loop of a replaced connection without calling Disconnect, which would hit
            // its successor.
            if (connection != socket) return false;
            if (!read.IsSuccessful) Log<TransportTcp>.Info(read.ErrorInfo.Exception, "Read failed : {0}", read.ErrorInfo.Message);
            if (!connection.Connected) Log<TransportTcp>.Debug("client disconnected while reading data");
            else if (read.BytesRead > 0 && ReadLines(buffer.AsSpan(0, read.BytesRead))) return State is State.Connected;

            Disconnect();
            return false;
        }
    }

    /// <summary>Raises an event for each line that is now complete. Returns false if a line is too long.</summary>
    bool ReadLines(ReadOnlySpan<byte> piece)
    {
        // Example: "he" is stored and "llo\nyo" arrives. The feed is at index 3, so "llo"
        // completes "hello", which is raised; "yo" then stays in the line for the next read. Two
        // feeds in a row yield an empty text.
        for (int end; (end = piece.IndexOf(DecoderDelimiter)) >= 0; piece = piece[(end + 1)..])
        {
            if (!Append(piece[..end])) return false;
            // Decodes the whole line at once, so a character whose bytes came in two reads stays
            // intact.
            var message = Encoding.UTF8.GetString(line.GetBuffer(), 0, (int)line.Length);
            line.SetLength(0);
            InvokeMessageReceived(message);
        }
        return Append(piece);
    }

    /// <summary>Adds bytes to the unfinished line. Returns false if the line is too long.</summary>
    bool Append(ReadOnlySpan<byte> piece)
    {
        // Written before the check, so the stream can exceed the limit by one piece. A line of
        // exactly 1,048,576 bytes passes; one more byte makes ReceiveCallback disconnect.
        line.Write(piece);
        if (line.Length <= longestLine) return true;

        Log<TransportTcp>.Warn("Received a line of more than {0} bytes.", longestLine);
        return false;
    }

    void SendCallback(Socket connection, Task<Result> written) => RunFor(connection, "Failed to send data", () =>
    {
        // Tested before Result, which would throw for a canceled task. A canceled write leaves the
        // connection open.
        if (written.IsCanceled)
        {
            Log<TransportTcp>.Info("Write canceled.");
            return;
        }
        if (written.IsFaulted) Log<TransportTcp>.Error("Write Failed due to exception. Disconnecting.", written.Exception);
        else if (written.Result.IsSuccessful) return;
        else Log<TransportTcp>.Error("Write failed : {0}", written.Result.ErrorInfo.Message);
        Disconnect();
    });

    protected override bool IsAlive(string method) => Preconditions.False(IsDisposed, "TransportTcp object is disposed. {0}:\"{1}\"", "Method", method);
}

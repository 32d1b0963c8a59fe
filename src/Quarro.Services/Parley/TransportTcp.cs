using System.Runtime.ExceptionServices;
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Socket = Quarro.Core.Net.TransportBase;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Carries one text a line over TCP.</summary>
public sealed class TransportTcp : TransportCommon
{
    public const string EncoderDelimiter = "\r\n";
    public const byte DecoderDelimiter = 0x0A;

    const int longestLine = 1 << 20;

    readonly TransportFactoryBase transportFactory = null!;
    readonly string host = null!;
    readonly int port;
    readonly MemoryStream line = new();   // what has arrived of a line that has yet to end
    byte[]? buffer;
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
        line.Capacity = 2 * buffer.Length;
    }

    protected override object? Socket => socket;

    protected override void OpenSocket()
    {
        var begun = socket = transportFactory.CreateTransport();
        line.SetLength(0);
        begun.Connect(host, port).Callback(_ => OnBeginConnect(begun));
    }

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
            if (State is not State.Connected || socket is not { Connected: true } begun)
            {
                Log<TransportTcp>.Warn("Attempting to send a message while disconnected.");
                return;
            }
            ActFor(begun, "Failed to begin send", () => begun.Write(msg + EncoderDelimiter).Callback(written => SendCallback(begun, written)));
        }
    }

    protected override void Cleanup()
    {
        lock (StateLock)
        {
            try { socket?.Dispose(); }
            catch (Exception e) { Log<TransportTcp>.Error("Error cleanup the socket", e); }
            socket = null;
            Enter(State.Disconnected);
        }
    }

    protected override void Dispose(bool disposing)
    {
        base.Dispose(disposing);
        if (disposing) buffer = null;
    }

    void OnBeginConnect(Socket begun) => ActFor(begun, "OnBeginConnect exception", () =>
    {
        if (!begun.Connected)
        {
            Log<TransportTcp>.Info("Connection to {0}:{1} failed", host, port);
            Cleanup();
        }
        else if (TransitionState(State.Connecting, State.Connected))
        {
            Log<TransportTcp>.Debug("Connected to {0}:{1} in {2}ms", host, port, MillisecondsConnecting);
            Receive(begun, buffer!);
        }
        else
        {
            Log<TransportTcp>.Debug("Aborting connection due to invalid state transition");
            Cleanup();
        }
    });

    /// <summary>Reads until the connection ends, one piece after another.</summary>
    async void Receive(Socket begun, byte[] buffer)
    {
        var failure = "Failed to begin receive";
        try
        {
            Task<TransportReadResult> reading;
            do
            {
                await WaitForRoom().ConfigureAwait(false);
                reading = begun.Read(buffer, 0, buffer.Length);
                failure = "Failed to receive data";
                await reading.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);   // never on under the lock of the caller
            }
            while (ReceiveCallback(begun, buffer, reading.Result));
        }
        catch (Exception e) { ActFor(begun, failure, () => ExceptionDispatchInfo.Throw(e)); }
    }

    /// <summary>Whether to read on.</summary>
    bool ReceiveCallback(Socket begun, byte[] buffer, TransportReadResult read)
    {
        lock (StateLock)
        {
            if (begun != socket) return false;
            if (!read.IsSuccessful) Log<TransportTcp>.Info(read.ErrorInfo.Exception, "Read failed : {0}", read.ErrorInfo.Message);
            if (!begun.Connected) Log<TransportTcp>.Debug("client disconnected while reading data");
            else if (read.BytesRead > 0 && TakeIn(buffer.AsSpan(0, read.BytesRead))) return State is State.Connected;

            Disconnect();
            return false;
        }
    }

    /// <summary>Tells of every line that ends here. False when one is too long.</summary>
    bool TakeIn(ReadOnlySpan<byte> piece)
    {
        for (int end; (end = piece.IndexOf(DecoderDelimiter)) >= 0; piece = piece[(end + 1)..])
        {
            if (!Append(piece[..end])) return false;
            var message = Encoding.UTF8.GetString(line.GetBuffer(), 0, (int)line.Length);
            line.SetLength(0);
            InvokeMessageReceived(message);
        }
        return Append(piece);
    }

    bool Append(ReadOnlySpan<byte> piece)
    {
        line.Write(piece);
        if (line.Length <= longestLine) return true;

        Log<TransportTcp>.Warn("Received a line of more than {0} bytes.", longestLine);
        return false;
    }

    void SendCallback(Socket begun, Task<Result> written) => ActFor(begun, "Failed to send data", () =>
    {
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

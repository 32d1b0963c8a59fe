using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Parley;

/// <summary>How the pause before a reconnect grows with the tries that have failed.</summary>
public enum ReconnectionStrategy { Constant, Arithmetic, Exponential, CustomFunction }

/// <summary>How pauses are spread by chance, so that clients that lost their connection together do not come back together.</summary>
public enum JitterStrategy { Full, Equal, Decorrelated }

/// <summary>Tells the pause before a reconnect; the first one that waits at all has number 1.</summary>
public delegate TimeSpan ReconnectionDelayFunction(ParleySettings settings, int reconnectionAttempts);

/// <summary>Where the real-time channel is, and how hard it is held on to. Made by its <see cref="Builder"/>.</summary>
public sealed class ParleySettings
{
    public const int UnlimitedRetryAttempts = -1;

    ParleySettings(Builder from)
    {
        (Host, Port, WebSocketUri, TransportBufferSize) = (from.Host!, from.Port, from.WebSocketUri!, from.TransportBufferSize);
        (ServiceTimeout, PingTimeout, PingInterval) = (from.ServiceTimeout, from.PingTimeout, from.PingInterval);
        (ReconnectionStrategy, ReconnectionDelayFunction) = (from.ReconnectionStrategy, from.ReconnectionDelayFunction);
        (ReconnectionInterval, ReconnectionIntervalMax) = (from.ReconnectionInterval, from.ReconnectionIntervalMax);
        (JitterStrategy, JitterRandom) = (from.JitterStrategy, from.JitterRandom ?? new Random());
        (MaxReconnectionAttempts, MaxReestablishSessionAttempts) = (from.MaxReconnectionAttempts, from.MaxReestablishSessionAttempts);
    }

    public string Host { get; }
    public int Port { get; }

    /// <summary>
    /// The same service over a web socket, which is used when <see cref="Host"/> is another computer. Encrypted ("wss"), unless it leads to
    /// this computer.
    /// </summary>
    public Uri WebSocketUri { get; }

    /// <summary>A connection that is silent for so long is given up.</summary>
    public TimeSpan ServiceTimeout { get; }

    /// <summary>After this much silence the other side is asked whether it is still there.</summary>
    public TimeSpan PingTimeout { get; }

    /// <summary>The least time between two such questions.</summary>
    public TimeSpan PingInterval { get; }

    public ReconnectionStrategy ReconnectionStrategy { get; }

    /// <summary>Only for <see cref="ReconnectionStrategy.CustomFunction"/>.</summary>
    public ReconnectionDelayFunction? ReconnectionDelayFunction { get; }

    public TimeSpan ReconnectionInterval { get; }

    /// <summary>No pause is longer, if this is set.</summary>
    public TimeSpan? ReconnectionIntervalMax { get; }

    /// <summary>Null for pauses without chance.</summary>
    public JitterStrategy? JitterStrategy { get; }

    public Random JitterRandom { get; }

    /// <summary>Reconnects without a session before the channel is given up.</summary>
    public int MaxReconnectionAttempts { get; }

    /// <summary>Connections that are given up in a row because they bring no session.</summary>
    public int MaxReestablishSessionAttempts { get; }

    /// <summary>In bytes.</summary>
    public int TransportBufferSize { get; }

    public sealed class Builder
    {
        public string? Host = "parley.quarro.example";
        public int Port = 8890;
        public Uri? WebSocketUri = new("wss://parley.quarro.example/");
        public TimeSpan ServiceTimeout = TimeSpan.FromSeconds(30);
        public TimeSpan PingTimeout = TimeSpan.FromSeconds(10);
        public TimeSpan PingInterval = TimeSpan.FromSeconds(10);
        public ReconnectionStrategy ReconnectionStrategy = ReconnectionStrategy.Arithmetic;
        public ReconnectionDelayFunction? ReconnectionDelayFunction;
        public TimeSpan ReconnectionInterval = TimeSpan.FromSeconds(5);
        public TimeSpan? ReconnectionIntervalMax = TimeSpan.FromSeconds(60);
        public JitterStrategy? JitterStrategy = Parley.JitterStrategy.Full;
        public Random? JitterRandom;
        public int MaxReconnectionAttempts = UnlimitedRetryAttempts;
        public int MaxReestablishSessionAttempts = 10;
        public int TransportBufferSize = 65536;

        /// <summary>Null when a value cannot be used; the log names each one.</summary>
        public ParleySettings? Build()
        {
            var checks = new MultiPreconditions();
            checks.False(string.IsNullOrEmpty(Host), "\"Host\" is empty or null.");
            checks.True(Port > 0, "\"Port\" is 0 or negative number.");
            checks.NotNull(WebSocketUri, "\"WebSocketUri\" is null.");
            checks.True(WebSocketUri is null or { IsLoopback: true } || WebSocketUri.Scheme == Uri.UriSchemeWss, "\"WebSocketUri\" is not encrypted.");
            checks.True(ServiceTimeout >= TimeSpan.Zero, "\"ServiceTimeout\" is negative.");
            checks.True(PingTimeout > TimeSpan.Zero, "\"PingTimeout\" is not greater than 0.");
            checks.True(PingInterval > TimeSpan.Zero, "\"PingInterval\" is not greater than 0.");
            checks.True(ReconnectionInterval > TimeSpan.Zero, "\"ReconnectionInterval\" is not greater than 0.");
            checks.True(ReconnectionIntervalMax is null || ReconnectionIntervalMax > TimeSpan.Zero, "\"ReconnectionIntervalMax\" is not greater than 0.");
            checks.True(MaxReconnectionAttempts is >= 1 or UnlimitedRetryAttempts, "\"MaxReconnectionAttempts\"  must be >= 1 or == kUnlimitedRetryAttempts.");
            checks.True(MaxReestablishSessionAttempts >= 1, "\"MaxReestablishSessionAttempts\" is less than 1.");
            checks.True(TransportBufferSize >= 1024, "\"TransportBufferSize\" is less than 1024 bytes.");
            checks.True(ReconnectionStrategy is not ReconnectionStrategy.CustomFunction || ReconnectionDelayFunction is not null,
                "ReconnectionDelayFunction must not be null when ReconnectionStrategy is CustomFunction.");
            return checks.IsSuccessful ? new(this) : null;
        }
    }
}

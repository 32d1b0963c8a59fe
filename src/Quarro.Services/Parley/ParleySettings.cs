using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Parley;

/// <summary>How the delay before a reconnect grows with the number of failed attempts.</summary>
public enum ReconnectionStrategy { Constant, Arithmetic, Exponential, CustomFunction }

/// <summary>How delays are randomised, so that clients that lost their connection at the same time do not all reconnect at the same time.</summary>
public enum JitterStrategy { Full, Equal, Decorrelated }

/// <summary>Returns the delay before a reconnect. The number of attempts begins with 1.</summary>
public delegate TimeSpan ReconnectionDelayFunction(ParleySettings settings, int reconnectionAttempts);

/// <summary>The address of the real-time channel, and when it pings, gives up and reconnects. Created by its <see cref="Builder"/>.</summary>
public sealed class ParleySettings
{
    public const int UnlimitedRetryAttempts = -1;

    ParleySettings(Builder from)
    {
        Host = from.Host!;
        Port = from.Port;
        WebSocketUri = from.WebSocketUri!;
        TransportBufferSize = from.TransportBufferSize;
        ServiceTimeout = from.ServiceTimeout;
        PingTimeout = from.PingTimeout;
        PingInterval = from.PingInterval;
        ReconnectionStrategy = from.ReconnectionStrategy;
        ReconnectionDelayFunction = from.ReconnectionDelayFunction;
        ReconnectionInterval = from.ReconnectionInterval;
        ReconnectionIntervalMax = from.ReconnectionIntervalMax;
        JitterStrategy = from.JitterStrategy;
        JitterRandom = from.JitterRandom ?? new Random();
        MaxReconnectionAttempts = from.MaxReconnectionAttempts;
        MaxReestablishSessionAttempts = from.MaxReestablishSessionAttempts;
    }

    public string Host { get; }
    public int Port { get; }

    /// <summary>
    /// The address of the service for web sockets, which are used if <see cref="Host"/> is another computer. It has to be encrypted
    /// ("wss"), unless it is on this computer.
    /// </summary>
    public Uri WebSocketUri { get; }

    /// <summary>The silence after which a connection is dropped.</summary>
    public TimeSpan ServiceTimeout { get; }

    /// <summary>The silence after which the service is pinged.</summary>
    public TimeSpan PingTimeout { get; }

    /// <summary>The minimum time between two pings.</summary>
    public TimeSpan PingInterval { get; }

    public ReconnectionStrategy ReconnectionStrategy { get; }

    /// <summary>Used only with <see cref="ReconnectionStrategy.CustomFunction"/>.</summary>
    public ReconnectionDelayFunction? ReconnectionDelayFunction { get; }

    public TimeSpan ReconnectionInterval { get; }

    /// <summary>The maximum delay before a reconnect; null for none.</summary>
    public TimeSpan? ReconnectionIntervalMax { get; }

    /// <summary>Null if delays are not randomised.</summary>
    public JitterStrategy? JitterStrategy { get; }

    public Random JitterRandom { get; }

    /// <summary>The number of reconnects without a session after which the channel gives up, or <see cref="UnlimitedRetryAttempts"/>.</summary>
    public int MaxReconnectionAttempts { get; }

    /// <summary>The maximum number of consecutive connections that are replaced because no session could be established.</summary>
    public int MaxReestablishSessionAttempts { get; }

    /// <summary>The size in bytes.</summary>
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

        /// <summary>Creates the settings. Returns null if a value is invalid; each such value is logged.</summary>
        public ParleySettings? Build()
        {
            var checks = new MultiPreconditions();
            checks.False(string.IsNullOrEmpty(Host), "\"Host\" is empty or null.");
            checks.True(Port > 0, "\"Port\" is 0 or negative number.");
            checks.NotNull(WebSocketUri, "\"WebSocketUri\" is null.");
            checks.True(WebSocketUri is null or { IsAbsoluteUri: true }, "\"WebSocketUri\" is relative.");
            checks.True(WebSocketUri is null or { IsAbsoluteUri: false } or { IsLoopback: true } || WebSocketUri.Scheme == Uri.UriSchemeWss, "\"WebSocketUri\" is not encrypted.");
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

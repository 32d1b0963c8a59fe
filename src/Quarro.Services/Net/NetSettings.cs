namespace Quarro.Core.Net;

/// <summary>The settings of web requests, connection checks and request queues. Created by its <see cref="Builder"/>.</summary>
public class NetSettings
{
    NetSettings(Builder from)
    {
        ActiveCheckTimeoutTimeSpan = from.ActiveCheckTimeoutTimeSpan;
        ActiveCheckArtificialLatency = from.ActiveCheckArtificialLatency;
        PeriodicCheckDelayTimeSpan = from.PeriodicCheckDelayTimeSpan;
        ActiveCheckUrl = from.ActiveCheckUrl;
        ActiveCheckPort = from.ActiveCheckPort;
        LagSignalThresholdFraction = from.LagSignalThresholdFraction;
        DefaultTimeoutTimeSpan = from.DefaultTimeoutTimeSpan;
        DefaultProgressTimeoutTimeSpan = from.DefaultProgressTimeoutTimeSpan;
        MaxInternalErrorRetries = from.MaxInternalErrorRetries;
        MaxConcurrentRequests = from.MaxConcurrentRequests;
        WebQueueWaitForInternetTimeoutTimeSpan = from.WebQueueWaitForInternetTimeoutTimeSpan;
    }

    /// <summary>The timeout of each step of a connection check.</summary>
    public TimeSpan ActiveCheckTimeoutTimeSpan { get; }

    /// <summary>Not used.</summary>
    public TimeSpan ActiveCheckArtificialLatency { get; }

    /// <summary>The pause between two periodic connection checks.</summary>
    public TimeSpan PeriodicCheckDelayTimeSpan { get; }

    /// <summary>The name or IP address of the host to which a connection check connects.</summary>
    public string ActiveCheckUrl { get; }

    public int ActiveCheckPort { get; }

    /// <summary>The fraction of its timeout after which a running request counts as lagging.</summary>
    public float LagSignalThresholdFraction { get; }

    /// <summary>The initial timeout of new requests.</summary>
    public TimeSpan DefaultTimeoutTimeSpan { get; }

    /// <summary>The time without progress after which a new request fails; zero means never.</summary>
    public TimeSpan DefaultProgressTimeoutTimeSpan { get; }

    /// <summary>The number of times that a request is repeated after the network has interrupted it.</summary>
    public int MaxInternalErrorRetries { get; }

    /// <summary>The number of requests that a queue runs at the same time.</summary>
    public int MaxConcurrentRequests { get; }

    /// <summary>How long a queue waits for the connection before its requests fail; with zero, they fail at once.</summary>
    public TimeSpan WebQueueWaitForInternetTimeoutTimeSpan { get; }

    public class Builder
    {
        public Builder() { }

        public Builder(NetSettings settings)
        {
            ActiveCheckTimeoutTimeSpan = settings.ActiveCheckTimeoutTimeSpan;
            ActiveCheckArtificialLatency = settings.ActiveCheckArtificialLatency;
            PeriodicCheckDelayTimeSpan = settings.PeriodicCheckDelayTimeSpan;
            ActiveCheckUrl = settings.ActiveCheckUrl;
            ActiveCheckPort = settings.ActiveCheckPort;
            LagSignalThresholdFraction = settings.LagSignalThresholdFraction;
            DefaultTimeoutTimeSpan = settings.DefaultTimeoutTimeSpan;
            DefaultProgressTimeoutTimeSpan = settings.DefaultProgressTimeoutTimeSpan;
            MaxInternalErrorRetries = settings.MaxInternalErrorRetries;
            MaxConcurrentRequests = settings.MaxConcurrentRequests;
            WebQueueWaitForInternetTimeoutTimeSpan = settings.WebQueueWaitForInternetTimeoutTimeSpan;
        }

        public TimeSpan ActiveCheckTimeoutTimeSpan { get; set; } = TimeSpan.FromSeconds(10);
        public TimeSpan ActiveCheckArtificialLatency { get; set; }
        public TimeSpan PeriodicCheckDelayTimeSpan { get; set; } = TimeSpan.FromSeconds(10);
        public string ActiveCheckUrl { get; set; } = "services.quarro.example";
        public int ActiveCheckPort { get; set; } = 80;
        public float LagSignalThresholdFraction { get; set; } = 0.5f;
        public TimeSpan DefaultTimeoutTimeSpan { get; set; } = TimeSpan.FromSeconds(15);
        public TimeSpan DefaultProgressTimeoutTimeSpan { get; set; }
        public int MaxInternalErrorRetries { get; set; } = 3;
        public int MaxConcurrentRequests { get; set; } = 10;
        public TimeSpan WebQueueWaitForInternetTimeoutTimeSpan { get; set; } = TimeSpan.FromSeconds(5);

        public NetSettings Build() => new(this);
    }
}

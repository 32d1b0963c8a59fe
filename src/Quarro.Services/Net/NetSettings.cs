namespace Quarro.Core.Net;

/// <summary>How requests, the check of the connection and the request queue behave. Made by its <see cref="Builder"/>.</summary>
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

    /// <summary>How long each step of a check of the connection may take.</summary>
    public TimeSpan ActiveCheckTimeoutTimeSpan { get; }

    /// <summary>Read by nothing.</summary>
    public TimeSpan ActiveCheckArtificialLatency { get; }

    /// <summary>The pause between two checks.</summary>
    public TimeSpan PeriodicCheckDelayTimeSpan { get; }

    /// <summary>The host that a check looks up and connects to; its address serves as well.</summary>
    public string ActiveCheckUrl { get; }

    public int ActiveCheckPort { get; }

    /// <summary>The share of its time-out after which a request that still runs counts as lagging.</summary>
    public float LagSignalThresholdFraction { get; }

    /// <summary>What new requests start with as their time-out.</summary>
    public TimeSpan DefaultTimeoutTimeSpan { get; }

    /// <summary>How long nothing may move in a new request; zero switches the check off.</summary>
    public TimeSpan DefaultProgressTimeoutTimeSpan { get; }

    /// <summary>How often a request is repeated that the network broke off.</summary>
    public int MaxInternalErrorRetries { get; }

    /// <summary>How many requests a queue lets run at once.</summary>
    public int MaxConcurrentRequests { get; }

    /// <summary>How long a queue waits for the connection before it gives its requests up; zero gives them up at once.</summary>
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

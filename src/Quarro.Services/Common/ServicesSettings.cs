using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>The app id, the URL, the timeout and the compression that all service calls use. Created by its <see cref="Builder"/>.</summary>
public class ServicesSettings
{
    const uint defaultMinimumCompressionLength = 512;

    public ServicesSettings() { }

    /// <param name="serviceTimeout">In seconds.</param>
    public ServicesSettings(string quarroAppId, string serviceUrl, float serviceTimeout, uint? minimumCompressionLength)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(quarroAppId, "quarroAppId");
        checks.NotNull(serviceUrl, "serviceUrl");
        checks.True(serviceTimeout >= 0f, "serviceTimeout >= 0f");
        if (!checks.IsSuccessful) return;

        (QuarroAppId, QuarroServiceUrl, MinimumCompressionLength) = (quarroAppId, serviceUrl, minimumCompressionLength);
        ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(serviceTimeout);
    }

    /// <summary>The game's id at the maker's services.</summary>
    public string? QuarroAppId { get; private set; }

    /// <summary>The URL that precedes the path of each request; ends with a slash.</summary>
    public string? QuarroServiceUrl { get; private set; }

    /// <summary>How long a service call waits for its response; zero means without limit.</summary>
    public TimeSpan ServiceTimeoutTimeSpan { get; private set; }

    /// <summary><see cref="ServiceTimeoutTimeSpan"/> in seconds.</summary>
    public float ServiceTimeout => (float)ServiceTimeoutTimeSpan.TotalSeconds;

    /// <summary>The dispatcher that handles timeouts: the one of the main thread.</summary>
    public ThreadDispatcherBase? ThreadDispatcher { get; private set; }

    /// <summary>The minimum length, in bytes, of a body that is compressed. Null turns compression off.</summary>
    public uint? MinimumCompressionLength { get; private set; } = defaultMinimumCompressionLength;

    public class Builder
    {
        public string? QuarroAppId;
        public string? QuarroServiceUrl = "https://services.quarro.example/";
        public TimeSpan ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(10);
        public ThreadDispatcherBase? ThreadDispatcher;
        public uint? MinimumCompressionLength = defaultMinimumCompressionLength;

        public Builder() { }

        public Builder(ServicesSettings settings)
        {
            QuarroAppId = settings.QuarroAppId;
            QuarroServiceUrl = settings.QuarroServiceUrl;
            ServiceTimeoutTimeSpan = settings.ServiceTimeoutTimeSpan;
            ThreadDispatcher = settings.ThreadDispatcher;
            MinimumCompressionLength = settings.MinimumCompressionLength;
        }

        /// <summary>Creates the settings. Invalid values are logged, but not refused.</summary>
        public ServicesSettings Build()
        {
            Preconditions.NotNull(QuarroAppId, "ServicesSettings.QuarroAppId");
            Preconditions.False(string.IsNullOrEmpty(QuarroServiceUrl), "QuarroServiceUrl is null/empty.");
            Preconditions.True(ServiceTimeoutTimeSpan >= TimeSpan.Zero, "ServiceTimeoutTimeSpan is negative.");
            return new()
            {
                QuarroAppId = QuarroAppId,
                QuarroServiceUrl = QuarroServiceUrl,
                ServiceTimeoutTimeSpan = ServiceTimeoutTimeSpan,
                ThreadDispatcher = ThreadDispatcher,
                MinimumCompressionLength = MinimumCompressionLength,
            };
        }
    }
}

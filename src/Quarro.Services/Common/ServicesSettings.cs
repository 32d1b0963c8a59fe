using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>What every service needs to know of the game and of the maker's services. Made by its <see cref="Builder"/>.</summary>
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

    /// <summary>What the path of every request is put behind; ends with a slash.</summary>
    public string? QuarroServiceUrl { get; private set; }

    /// <summary>How long a service call waits for its answer; zero means as long as it takes.</summary>
    public TimeSpan ServiceTimeoutTimeSpan { get; private set; }

    /// <summary><see cref="ServiceTimeoutTimeSpan"/> in seconds.</summary>
    public float ServiceTimeout => (float)ServiceTimeoutTimeSpan.TotalSeconds;

    /// <summary>Where time-outs are noticed: the main thread.</summary>
    public ThreadDispatcherBase? ThreadDispatcher { get; private set; }

    /// <summary>The shortest body, in bytes, that is worth compressing; none ever is when this is not set.</summary>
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

        /// <summary>Always gives settings; what is wrong with them is logged.</summary>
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

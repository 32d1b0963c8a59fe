using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.SocialEngine.Core;

public enum RuntimeEnvironment { Production, UnitTest }

/// <summary>What all packages of the kit stand on. Made by its <see cref="Builder"/>.</summary>
public sealed class CommonSettings
{
    /// <summary>Takes failures of tasks that nobody has looked at, on the main thread.</summary>
    public delegate void UnobservedTaskException(object? sender, UnobservedTaskExceptionEventArgs args);

    /// <summary>The loggers that write to the engine's console; null leaves their configuration alone.</summary>
    public string? ConsoleLoggingMatchPattern { get; private init; }

    /// <summary>Whether the loggers get what the engine logs.</summary>
    public bool ForwardVesselLogs { get; private init; }

    public LogLevel ConsoleLoggingLevel { get; private init; }

    /// <summary>Null to have them logged.</summary>
    public UnobservedTaskException? TaskExceptionDelegate { get; private init; }

    /// <summary>A test configures its loggers itself.</summary>
    public RuntimeEnvironment RuntimeEnvironment { get; private init; }

    /// <summary>Where the maker's services are, unless <see cref="ServicesSettings"/> say it.</summary>
    public string? QuarroServiceUrl { get; private init; }

    /// <summary>Null for the engine's own store.</summary>
    public PreferencesBase? OverridePreferences { get; private init; }

    /// <summary>Whether the engine says that the device is online, rather than the fate of requests.</summary>
    public bool UseReachabilityNetStatus { get; private init; }

    /// <summary>Null for the usual ones.</summary>
    public NetSettings? NetSettings { get; private init; }

    public ServicesSettings? ServicesSettings { get; private init; }

    /// <summary>Null for one of the kit's own. One that is given outlives the kit.</summary>
    public ThreadDispatcherBase? OverrideThreadDispatcher { get; private init; }

    public sealed class Builder
    {
        public string? ConsoleLoggingMatchPattern = ".*";
        public bool ForwardVesselLogs;
        public LogLevel ConsoleLoggingLevel;
        public UnobservedTaskException? TaskExceptionDelegate;
        public RuntimeEnvironment RuntimeEnvironment;
        public string? QuarroServiceUrl;
        public PreferencesBase? OverridePreferences;
        public bool UseReachabilityNetStatus;
        public ThreadDispatcherBase? OverrideThreadDispatcher;
        public NetSettings? NetSettings;
        public ServicesSettings? ServicesSettings;

        public CommonSettings Build()
        {
            if (ServicesSettings is { } services)
            {
                if (QuarroServiceUrl is not null && QuarroServiceUrl != services.QuarroServiceUrl)
                    Log<CommonSettings>.Warn(
                        "CommonSettings.ServicesSettings.QuarroServiceUrl of {0} does not match CommonSettings.QuarroServiceUrl of {1}", services.QuarroServiceUrl, QuarroServiceUrl);
                if (services.ThreadDispatcher is not null)
                    Log<CommonSettings>.Warn("CommonSettings.ServicesSettings.ThreadDispatcher is not null, this thread dispatcher will not be used.");
            }
            return new()
            {
                ConsoleLoggingMatchPattern = ConsoleLoggingMatchPattern,
                ForwardVesselLogs = ForwardVesselLogs,
                ConsoleLoggingLevel = ConsoleLoggingLevel,
                TaskExceptionDelegate = TaskExceptionDelegate,
                RuntimeEnvironment = RuntimeEnvironment,
                QuarroServiceUrl = QuarroServiceUrl,
                OverridePreferences = OverridePreferences,
                UseReachabilityNetStatus = UseReachabilityNetStatus,
                OverrideThreadDispatcher = OverrideThreadDispatcher,
                NetSettings = NetSettings,
                ServicesSettings = ServicesSettings,
            };
        }
    }
}

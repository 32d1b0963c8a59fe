using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.SocialEngine.Core;

public enum RuntimeEnvironment { Production, UnitTest }

/// <summary>The settings of what all packages of the kit share: logs, network, preferences and threads. Created by a <see cref="Builder"/>.</summary>
public sealed class CommonSettings
{
    /// <summary>Handles the exceptions of tasks that no code has observed, on the main thread.</summary>
    public delegate void UnobservedTaskException(object? sender, UnobservedTaskExceptionEventArgs args);

    /// <summary>A pattern for the names of the loggers that write to the engine's console; null to leave the configuration of the loggers unchanged.</summary>
    public string? ConsoleLoggingMatchPattern { get; private init; }

    /// <summary>Whether the log lines of the engine are forwarded to the kit's loggers.</summary>
    public bool ForwardVesselLogs { get; private init; }

    public LogLevel ConsoleLoggingLevel { get; private init; }

    /// <summary>Null to log the exceptions.</summary>
    public UnobservedTaskException? TaskExceptionDelegate { get; private init; }

    /// <summary>Whether the kit runs in a unit test, which configures the loggers itself.</summary>
    public RuntimeEnvironment RuntimeEnvironment { get; private init; }

    /// <summary>The URL of the maker's services. Ignored when there are <see cref="ServicesSettings"/>, which contain their own.</summary>
    public string? QuarroServiceUrl { get; private init; }

    /// <summary>The storage for preferences; null to use the engine's.</summary>
    public PreferencesBase? OverridePreferences { get; private init; }

    /// <summary>Whether the engine's network status shows if the device is online. Otherwise, the results of requests do.</summary>
    public bool UseReachabilityNetStatus { get; private init; }

    /// <summary>Null to use the default settings.</summary>
    public NetSettings? NetSettings { get; private init; }

    public ServicesSettings? ServicesSettings { get; private init; }

    /// <summary>Runs code on the main thread; null to let the kit create a dispatcher. One that is given here is not disposed with the kit.</summary>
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

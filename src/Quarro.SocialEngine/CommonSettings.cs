using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.SocialEngine.Core;

/// <summary>What all packages of the kit stand on. Made by its <see cref="Builder"/>.</summary>
public sealed class CommonSettings
{
    /// <summary>The loggers that write to the engine's console; null leaves their configuration alone.</summary>
    public string? ConsoleLoggingMatchPattern { get; private init; }

    /// <summary>Null for the engine's own store.</summary>
    public PreferencesBase? OverridePreferences { get; private init; }

    /// <summary>Null for the main thread's dispatcher. One that is given outlives the kit.</summary>
    public ThreadDispatcherBase? OverrideThreadDispatcher { get; private init; }

    /// <summary>Null for the usual ones.</summary>
    public NetSettings? NetSettings { get; private init; }

    public ServicesSettings? ServicesSettings { get; private init; }

    public sealed class Builder
    {
        public string? ConsoleLoggingMatchPattern = ".*";
        public PreferencesBase? OverridePreferences;
        public ThreadDispatcherBase? OverrideThreadDispatcher;
        public NetSettings? NetSettings;
        public ServicesSettings? ServicesSettings;

        public CommonSettings Build() => new()
        {
            ConsoleLoggingMatchPattern = ConsoleLoggingMatchPattern,
            OverridePreferences = OverridePreferences,
            OverrideThreadDispatcher = OverrideThreadDispatcher,
            NetSettings = NetSettings,
            ServicesSettings = ServicesSettings,
        };
    }
}

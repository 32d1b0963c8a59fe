using Quarro.SocialEngine.Core;
using Tallowmere.App;
using Tallowmere.Backend;

namespace Tallowmere.DebugMenu;

/// <summary>Settings for the developers of the game.</summary>
public static class AppConfig
{
    /// <summary>Whether all players get the developers' menu. Developers turn it on for themselves with TALLOWMERE_DEBUG=1.</summary>
    public const bool DebugMenuEnabled = false;

    /// <summary>Whether the developers' menu is available on this computer.</summary>
    public static bool HasDebugMenu { get; set; } = Environment.GetEnvironmentVariable("TALLOWMERE_DEBUG") == "1";

    /// <summary>The recipients of the mails that the menu writes.</summary>
    public const string LogReportAddress = "logs@tallowmere.example", CounterReportAddress = "counters@tallowmere.example", CrashReportAddress = "crashes@tallowmere.example";

    /// <summary>The game's id at the maker's services.</summary>
    public static string AppId => Kit?.ServicesCommon.Client.Settings?.QuarroAppId ?? BackendServer.LocalAppId;

    static SocialEngine? Kit => AppManager.singleton.SocialEngine;
}

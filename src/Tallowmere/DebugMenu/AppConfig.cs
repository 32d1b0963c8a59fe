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

    /// <summary>The recipient of the mails with the log.</summary>
    public const string LogReportAddress = "logs@tallowmere.example";

    /// <summary>The recipient of the mails with the player's counters.</summary>
    public const string CounterReportAddress = "counters@tallowmere.example";

    /// <summary>The recipient of the mails about exceptions.</summary>
    public const string CrashReportAddress = "crashes@tallowmere.example";

    /// <summary>The game's id at the maker's services.</summary>
    public static string AppId => Kit?.ServicesCommon.Client.Settings?.QuarroAppId ?? BackendServer.LocalAppId;

    static SocialEngine? Kit => AppManager.singleton.SocialEngine;
}

using Quarro.SocialEngine.Core;
using Tallowmere.App;
using Tallowmere.Backend;

namespace Tallowmere.DebugMenu;

/// <summary>What this build says of itself to those who develop it.</summary>
public static class AppConfig
{
    /// <summary>Whether everybody gets the developers' menu. Developers ask for it themselves, by TALLOWMERE_DEBUG=1.</summary>
    public const bool DebugMenuEnabled = false;

    /// <summary>Whether whoever sits here develops the game.</summary>
    public static bool IsForDevelopers { get; set; } = Environment.GetEnvironmentVariable("TALLOWMERE_DEBUG") == "1";

    /// <summary>Who gets the mails that the menu writes.</summary>
    public const string LogReportAddress = "logs@tallowmere.example", CounterReportAddress = "counters@tallowmere.example", CrashReportAddress = "crashes@tallowmere.example";

    /// <summary>The number by which the maker's services know the game.</summary>
    public static string AppId => Kit?.ServicesCommon.Client.Settings?.QuarroAppId ?? BackendServer.LocalAppId;

    static SocialEngine? Kit => AppManager.singleton.SocialEngine;
}

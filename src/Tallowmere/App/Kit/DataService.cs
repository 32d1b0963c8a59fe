using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.SocialEngine.Core;

namespace Tallowmere.App.Kit;

/// <summary>The families (top-level categories) of analytics counts that are used in several places.</summary>
public static class StatsCommon
{
    public const string Game = "game";
    public const string UI = "ui";
    public const string Journey = "journey";
    public const string Ads = "ads";
    public const string Ftue = "ftue";
    public const string DailyQuests = "daily_quests";
    public const string DailyRewards = "daily_rewards";
    public const string Profile = "profile";
    public const string Settings = "settings";
    public const string Shop = "shop";
    public const string Spellbook = "spellbook";
}

/// <summary>The game's analytics settings: which counts are sent.</summary>
public sealed class AnalyticsJSONSettings
{
    /// <summary>The counts that are sent, as family and sub-family: "game.word_spelled".</summary>
    public List<string> transmit = [];

    /// <summary>Names of counts for reports in real time. The game only logs them.</summary>
    public List<string> realTime = [];

    /// <summary>The names of the player's attributes that the game requests from the user data service when it starts.</summary>
    public List<string> userAttributes = [];
}

/// <summary>
/// Reports counts and changes of balances to the analytics service. The methods return whether the event was accepted; without an analytics
/// package, they return false and do nothing.
/// </summary>
public sealed class DataService(SocialEngine? socialEngine)
{
    AnalyticsJSONSettings? settings;

    public bool IsAvailable => Service is not null;

    AnalyticsServiceBase? Service => socialEngine?.Analytics?.AnalyticsService;

    public void addSettings(AnalyticsJSONSettings settings)
    {
        foreach (var name in settings.realTime) Log<DataService>.Info($"Realtime Counter - {name}");
        this.settings = settings;
    }

    public AnalyticsJSONSettings? getSettings() => settings;

    /// <summary>Removes the settings, so that all counts are sent again.</summary>
    public void RemoveSettings() => settings = null;

    /// <summary>Whether a count is sent: without settings all are, otherwise only those that the settings list.</summary>
    public bool checkTransmitCounterKey(string? counterFamily, string? counterSubFamily) =>
        settings is null || settings.transmit.Contains($"{counterFamily}.{counterSubFamily}");

    public bool countCall(string counterFamily, string counterSubFamily, params string?[] parameters) =>
        countCall(counterFamily, counterSubFamily, 1, parameters);

    public bool countCall(string counterFamily, string counterSubFamily, int value, params string?[] parameters) =>
        checkTransmitCounterKey(counterFamily, counterSubFamily)
        && Service is { } service
        && service.Count(counterFamily, value, [counterSubFamily, .. parameters]);

    /// <summary>Reports a change of the player's balance: <paramref name="amount"/> is above 0 for a gain, below for a spend.</summary>
    public bool econCall(string currency, string? kingdom, string? phylum, string? clazz, string? family, string? genus,
        GameEconomy economy, int amount, int amountAfter, int? paidAmountIfMixed = null) =>
        Service is { } service
        && service.OnGameEconomyAction(currency, GetCategoryAndFeaturePath(kingdom, phylum, clazz, family, genus), economy, amount, amountAfter, paidAmountIfMixed);

    public static string GetCategoryAndFeaturePath(string? kingdom, string? phylum, string? clazz, string? family, string? genus) =>
        $"{kingdom}/{phylum}/{clazz}/{family}{(genus is null ? "" : "@" + genus)}";
}

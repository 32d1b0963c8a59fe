using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.SocialEngine.Core;

namespace Tallowmere.App.Kit;

/// <summary>The first word of a count, where several places have the same.</summary>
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

/// <summary>Which counts are sent at all, as the game's configuration has it.</summary>
public sealed class AnalyticsJSONSettings
{
    /// <summary>Keys of a family and a sub-family: "game.word_spelled".</summary>
    public List<string> transmit = [];

    public List<string> realTime = [];

    /// <summary>What the game asks the user data service for when it starts.</summary>
    public List<string> userAttributes = [];
}

/// <summary>
/// The one door through which the game reports what happens in it. Every operation says whether it was reported; without
/// an analytics package nothing is, and nothing fails.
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

    /// <summary>Lets everything pass again.</summary>
    public void ForgetSettings() => settings = null;

    /// <summary>Everything passes until the settings are there; from then on only what they list.</summary>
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

using Quarro.Metrics.Analytics;
using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

/// <summary>An analytics service that notes what the game reports.</summary>
public sealed class SentCounts : AnalyticsServiceBase
{
    public readonly List<string> Sent = [];

    /// <summary>The game's door to this service.</summary>
    public DataService Data => field ??= new(new(null) { Analytics = Package });

    public AnalyticsPackageBase Package => new Analytics(this);

    public override bool OnStartInteractive() => true;

    public override bool Count(string counter, int value, params string?[] parameters) => Send($"{counter} {value} {string.Join(',', parameters)}");

    public override bool OnGameEconomyAction(string currency, string path, GameEconomy economy, double amount, double balance, double? paid = null) =>
        Send($"{currency} {path} {economy} {amount} {balance} {paid}");

    bool Send(string text)
    {
        Sent.Add(text);
        return true;
    }

    sealed class Analytics(AnalyticsServiceBase service) : AnalyticsPackageBase
    {
        public override AnalyticsServiceBase AnalyticsService => service;
    }
}

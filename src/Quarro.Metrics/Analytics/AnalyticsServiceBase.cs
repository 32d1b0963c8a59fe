namespace Quarro.Metrics.Analytics;

/// <summary>How a change of a player's balance was paid for.</summary>
public enum GameEconomy { Free = 0, Paid = 1, MixedSpend = 2 }

/// <summary>Tells the maker what happens in the game. Every operation says whether it was reported.</summary>
public abstract class AnalyticsServiceBase
{
    /// <summary>The player can do something from now on.</summary>
    public abstract bool OnStartInteractive();

    /// <param name="counter">What is counted.</param>
    /// <param name="value">How much it counts.</param>
    /// <param name="parameters">Kingdom, phylum, class, family and genus of the count, as far as it has them.</param>
    public abstract bool Count(string counter, int value, params string?[] parameters);

    /// <param name="currency">The item whose balance changed.</param>
    /// <param name="categoryAndFeaturePath">What it was for: "shop/bundles/coins/", with "@feature" behind it if there is one.</param>
    /// <param name="gameEconomy">How it was paid for.</param>
    /// <param name="amount">Above 0 for a gain, below for a spend.</param>
    /// <param name="balanceAfter">What the player has now.</param>
    /// <param name="paidAmountIfMixedSpend">The paid part, for a mixed spend only.</param>
    public abstract bool OnGameEconomyAction(
        string currency, string categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend = null);
}

public abstract class AnalyticsPackageBase
{
    public abstract AnalyticsServiceBase? AnalyticsService { get; }
}

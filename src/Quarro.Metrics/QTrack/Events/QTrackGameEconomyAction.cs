/*
 * Reports a change of balance as one event with the currency, the amount, and the paid, free and
 * total balances before and after. The game sets the properties, and AddData puts them under
 * general field names such as "amount3", so this mapping is the only place that links the two.
 */
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>A player's balance has changed.</summary>
public class QTrackGameEconomyAction() : CatalogEvent("economy.game_economy")
{
    public const string CurrencyFlowPaid = "paid";
    public const string CurrencyFlowFree = "free";
    public const string CurrencyFlowMixed = "mixed";

    public string? Currency { get; set; }
    public long? Amount { get; set; }
    public string? Action { get; set; }
    public string? SourceType { get; set; }
    public string? SourceId { get; set; }
    public string? CurrencyFlow { get; set; }
    public long? PaidStartingBalance { get; set; }
    public long? PaidEndingBalance { get; set; }
    public long? FreeStartingBalance { get; set; }
    public long? FreeEndingBalance { get; set; }
    public string? GameCurrencyCategory { get; set; }
    /// <summary>
    /// Not nullable and written unconditionally, so it is reported as 0 when the game leaves it
    /// unset.
    /// </summary>
    public long PaidAmountIfMixedSpend { get; set; }
    public long? TotalStartingBalance { get; set; }
    public long? TotalEndingBalance { get; set; }

    /// <summary>
    /// Paid balances go out as numbers, but free and total ones as text: a FreeStartingBalance of
    /// 50 becomes "50" in "family", a field that carries text in other events too.
    /// </summary>
    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data
        .Datum("currency1", Currency).DatumIfSet("amount1", Amount)
        .Datum("kingdom", Action).DatumIfSet("phylum", SourceType).DatumIfSet("class", SourceId)
        .Datum("currencyFlow", CurrencyFlow)
        .DatumIfSet("amount3", PaidStartingBalance).DatumIfSet("amount4", PaidEndingBalance)
        .DatumIfSet("family", FreeStartingBalance, asText: true).DatumIfSet("genus", FreeEndingBalance, asText: true)
        .Datum("currency2", GameCurrencyCategory).Datum("amount2", PaidAmountIfMixedSpend)
        .DatumIfSet("currency3", TotalStartingBalance, asText: true).DatumIfSet("currency4", TotalEndingBalance, asText: true);
}

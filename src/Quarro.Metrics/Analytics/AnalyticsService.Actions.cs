/*
 * Reports actions, milestones, balance changes and purchases to the track service, and passes them
 * on to the hooks. The public methods share one path: they check state and arguments, return false
 * on failure, and otherwise give Run a lambda that sends the data and then raises the hook. Where
 * a sampler is asked, it only decides about sending; the hook is raised either way. Registrations
 * and purchases are sent without asking it. A balance change goes out twice, as a LogEconomy call
 * and as a QTrackGameEconomyAction event whose balances come from Balances.Of.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Metrics.QTrack;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;
using Taxonomy = Quarro.Qdk.Services.Track.Taxonomy;

namespace Quarro.Metrics.Analytics;

// Reports the player's actions, balances and purchases.
public sealed partial class AnalyticsService
{
    /// <summary>
    /// The counter shared by game actions, completed tutorials, the FTUE and registrations. The
    /// taxonomy and the last argument of SendCount tell them apart.
    /// </summary>
    const string gameActions = "game_actions";

    /// <summary>
    /// The currency codes that are accepted: ISO 4217, including replaced codes that stores may still use, and some that are not in the
    /// standard.
    /// </summary>
    const string isoCurrencies =
        "AED AFN ALL AMD ANG AOA ARS AUD AWG AZN BAM BBD BDT BGN BHD BIF BMD BND BOB BOV BRL BSD BTN BWP BYR BZD CAD CDF CHE CHF CHW CLF CLP CNY COP COU CRC "
        + "CUC CUP CVE CZK DJF DKK DOP DZD EGP ERN ETB EUR FJD FKP GBP GEL GHS GIP GMD GNF GTQ GYD HKD HNL HRK HTG HUF IDR ILS INR IQD IRR ISK JMD JOD JPY KES "
        + "KGS KHR KMF KPW KRW KWD KYD KZT LAK LBP LKR LRD LSL LYD MAD MDL MGA MKD MMK MNT MOP MRO MUR MVR MWK MXN MXV MYR MZN NAD NGN NIO NOK NPR NZD OMR PAB "
        + "PEN PGK PHP PKR PLN PYG QAR RON RSD RUB RWF SAR SBD SCR SDG SEK SGD SHP SLL SOS SRD SSP STD SYP SZL THB TJS TMT TND TOP TRY TTD TWD TZS UAH UGX USD "
        + "USN USS UYI UYU UZS VEF VND VUV WST XAF XAG XAU XBA XBB XBC XBD XCD XDR XFU XOF XPD XPF XPT XSU XTS XUA XXX YER ZAR ZMW "
        + "CNH CNT GGP JEP IMP KID SLS PRB TVD BTC XBT";

    /// <summary>
    /// Split on first use and then kept. The lines of the list that are followed by another end in
    /// a space; without it, the codes on both sides of the break would merge into one.
    /// </summary>
    static readonly Lazy<HashSet<string>> currencies = new(static () => [.. isoCurrencies.Split(' ')]);

    // ---- Counts and milestones ----

    public override bool Count(string? counter, int value, params string?[] parameters)
    {
        // The single & evaluates both checks, so an empty counter is reported even when the
        // service is not ready.
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(counter), "Count() has been called with an empty or null counter."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: Count('{0}')", counter);
        // A caller can pass null for the whole array. It becomes an empty one here, because
        // TaxonomyOf reads from it.
        parameters ??= [];
        return Run(() =>
        {
            if (sampler.ShouldTrackCount(counter, parameters)) SendCount(counter!, value, TaxonomyOf(parameters), SharedState.SessionId);
            hooks.RaiseCountPerformed(counter, value, parameters);
        }, "OnCount");
    }

    public override bool OnGameAction(string? gameAction, int value, params string?[] parameters)
    {
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(gameAction), "OnGameAction() has been called with an empty or null gameAction."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnGameAction('{0}')", gameAction);
        parameters ??= [];
        return Run(() =>
        {
            // The action takes the first level, which leaves four for the parameters: the action
            // "craft" with "sword" and "iron" is sent as craft, sword, iron. Further parameters
            // still reach the sampler and the hook, but are not sent.
            if (sampler.ShouldTrackGameAction(gameAction, parameters)) SendCount(gameActions, value, TaxonomyOf([gameAction, .. parameters]), SharedState.SessionId);
            hooks.RaiseGameAction(gameAction, value, parameters);
        });
    }

    public override bool OnLevelUp(string? level)
    {
        if (!(IsReady() & Preconditions.False(string.IsNullOrEmpty(level), "OnLevelUp() has been called with an empty or null level."))) return false;

        Log<AnalyticsService>.Trace("Analytics Service: OnLevelUp('{0}')", level);
        return Run(() =>
        {
            // The level is sent as a number: "12" gives 12, while "boss" or a number too large for
            // an int gives -1. The hook gets the text unchanged.
            var number = int.TryParse(level, NumberStyles.Integer, CultureInfo.InvariantCulture, out var read) ? read : -1;
            if (sampler.ShouldTrackLevelUp()) Track.LogLevel(number).Callback(Callback.GetAction("LogLevel", level));
            hooks.RaiseLevelUp(level);
        });
    }

    public override bool OnFtueCompleted()
    {
        if (!IsReady()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnFtueCompleted()");
        return Run(() =>
        {
            // The last argument names the milestone here, where Count and OnGameAction pass the
            // session id.
            if (sampler.ShouldTrackFtueCompleted()) SendCount(gameActions, 1, null, "FTUEComplete");
            hooks.RaiseFtueCompleted();
        });
    }

    public override bool OnTutorialCompleted(string? tutorialName)
    {
        if (!IsReady()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnTutorialCompleted('{0}')", tutorialName);
        return Run(() =>
        {
            if (sampler.ShouldTrackTutorialCompleted(tutorialName)) SendCount(gameActions, 1, new(tutorialName), "TutorialComplete");
            hooks.RaiseTutorialCompleted(tutorialName);
        });
    }

    public override bool OnUserRegistered(Snid snid)
    {
        if (!IsReady()) return false;
        Log<AnalyticsService>.Trace("Analytics Service: OnUserRegistered('{0}')", snid.Name());
        return Run(() =>
        {
            SendCount(gameActions, 1, new(snid.Name()), "Registration");
            hooks.RaiseUserRegistered(snid);
        });
    }

    /// <summary>Returns the first five parameters as a taxonomy. Blank ones become null.</summary>
    static Taxonomy TaxonomyOf(string?[] levels) =>
        new(GetSafeParameter(levels, 0), GetSafeParameter(levels, 1), GetSafeParameter(levels, 2), GetSafeParameter(levels, 3), GetSafeParameter(levels, 4));

    /// <summary>
    /// An index past the end gives null, so short arrays need no padding. The text is trimmed
    /// before its length is tested: " map " becomes "map", and "  " becomes null.
    /// </summary>
    static string? GetSafeParameter(string?[] parameters, int index) => parameters.ElementAtOrDefault(index)?.Trim() is { Length: > 0 } text ? text : null;

    // ---- Balances ----

    public override bool OnGameEconomyAction(
        string? currency, string? categoryAndFeaturePath, GameEconomy gameEconomy, double amount, double balanceAfter, double? paidAmountIfMixedSpend = null)
    {
        // All the checks are evaluated, even after IsAlive has failed. SharedState may then be
        // null, which is why it is read with ?. and why "is true" turns a missing result into a
        // failure.
        if (!(IsAlive() & Preconditions.True(balanceAfter >= 0, "balanceAfter >= 0") & SharedState?.CheckStarted(nameof(OnGameEconomyAction)) is true
              & Preconditions.False(string.IsNullOrEmpty(currency), "Currency can't be null or empty.")
              & Preconditions.False(string.IsNullOrEmpty(categoryAndFeaturePath), "Category can't be null or empty."))) return false;

        Log<AnalyticsService>.TraceParams("Analytics Service: OnGameEconomyAction('{0}', '{1}', '{2}', '{3}')", categoryAndFeaturePath, gameEconomy, amount, balanceAfter);
        var path = categoryAndFeaturePath!.Trim();
        // Both tests run before Run, so a malformed path or a misplaced paid amount reaches
        // neither the sampler nor the hook.
        if (ReadPath(path) is not { } place || !IsPaidAmountSound(gameEconomy, paidAmountIfMixedSpend)) return false;

        return Run(() =>
        {
            if (sampler.ShouldTrackGameEconomyAction(currency, path)) SendEconomy(currency!, place, gameEconomy, amount, balanceAfter, paidAmountIfMixedSpend ?? 0);
            hooks.RaiseGameEconomyAction(currency, path, gameEconomy, amount, balanceAfter, paidAmountIfMixedSpend);
        });
    }

    /// <summary>Parses "kingdom/phylum/class/family@feature". Returns null, and logs an error, if the path is malformed.</summary>
    static Taxonomy? ReadPath(string path)
    {
        // Tested before splitting, so that a path with only a feature gets its own message and not
        // the one about an empty category.
        if (!Preconditions.False(path.StartsWith('@'), "Category should be set, even if there is an @feature name.")) return null;
        var pieces = path.Split('@');
        if (!Preconditions.True(pieces.Length <= 2, "Category can contain only at most one '@featureName'.")) return null;
        if (!Preconditions.NotNullOrEmpty(pieces[0], "Non empty category should be provided.")) return null;
        if (!Preconditions.False(pieces[0].Contains('\\'), @"Category should be using '/' and not '\'.")) return null;

        var place = TaxonomyOf([.. pieces[0].Split('/').Take(4)]);
        if (!Preconditions.NotNull(place.Kingdom, "Non empty top category should be provided.")) return null;
        if (pieces.Length == 2) place.Genus = "@" + pieces[1];
        return place;
    }

    /// <summary>
    /// A mixed spend needs the paid amount, because it cannot be split without it. For Paid and
    /// Free the split follows from the kind alone, so a paid amount is refused. Other kinds pass
    /// unchecked.
    /// </summary>
    static bool IsPaidAmountSound(GameEconomy gameEconomy, double? paidAmount) => gameEconomy switch
    {
        GameEconomy.MixedSpend => Preconditions.True(paidAmount is not null, "paidAmountIfMixed should be set for GameEconomy.MixedSpend."),
        GameEconomy.Paid or GameEconomy.Free => Preconditions.True(paidAmount is null, "paidAmountIfMixed can only be set for GameEconomy.MixedSpend."),
        _ => true,
    };

    void SendEconomy(string currency, Taxonomy place, GameEconomy gameEconomy, double amount, double balanceAfter, double paid)
    {
        // Zero counts as a credit. Only Paid and Free use this word; a mixed action is called a
        // spend whatever its sign.
        var direction = amount >= 0 ? "credit" : "spend";
        // The two parts add up to the amount for the three named kinds. A mixed spend of -100 with
        // -30 paid gives "mixed_spend", -30 and -70; a Paid amount of -100 gives "paid_spend",
        // -100 and 0.
        var (flow, paidPart, freePart) = gameEconomy switch
        {
            GameEconomy.MixedSpend => ("mixed_spend", paid, amount - paid),
            GameEconomy.Paid => ("paid_" + direction, amount, 0d),
            GameEconomy.Free => ("free_" + direction, 0d, amount),
            _ => ("", 0d, 0d),
        };
        Track.LogEconomy((double)(int)amount, currency, place, null, null, null, flow, paidPart, freePart, null, balanceAfter).Callback(Callback.GetAction("LogEconomy", ""));

        // The event holds whole numbers, so the values are cut before the balances are worked out.
        // That way the differences between its balances are based on the same whole amount that it
        // reports. The event takes only the first three levels of the path; the family and the
        // feature go out with LogEconomy alone.
        var balances = Balances.Of(gameEconomy, (long)amount, (long)balanceAfter, (long)paid);
        LogEvent(new QTrackGameEconomyAction
        {
            Currency = currency,
            Amount = (long)amount,
            Action = place.Kingdom,
            SourceType = place.Phylum,
            SourceId = place.Class,
            CurrencyFlow = gameEconomy switch
            {
                GameEconomy.Free => QTrackGameEconomyAction.CurrencyFlowFree,
                GameEconomy.Paid => QTrackGameEconomyAction.CurrencyFlowPaid,
                GameEconomy.MixedSpend => QTrackGameEconomyAction.CurrencyFlowMixed,
                _ => "",
            },
            GameCurrencyCategory = gameEconomy.ToString(),
            PaidAmountIfMixedSpend = (long)paid,
            PaidStartingBalance = balances.Paid.Before,
            PaidEndingBalance = balances.Paid.After,
            FreeStartingBalance = balances.Free.Before,
            FreeEndingBalance = balances.Free.After,
            TotalStartingBalance = balances.Total.Before,
            TotalEndingBalance = balances.Total.After,
        }.ToTrackEvent()!);
    }

    /// <summary>The player's balances before and after a change, as far as they follow from the one balance that is known.</summary>
    readonly record struct Balances((long Before, long After) Paid, (long Before, long After) Free, (long Before, long After) Total)
    {
        /// <summary>
        /// Works backwards from the balance after the change. With an amount of -100 and 50 left,
        /// the balance before was 150. For Free, both the free and the total balance go from 150 to
        /// 50, and the paid one is given as 0. For a mixed spend with -30 paid, the paid balance is
        /// taken to be used up: it goes from 30 to 0, the free one from 120 to 50, and the total
        /// from 150 to 50.
        /// </summary>
        public static Balances Of(GameEconomy gameEconomy, long amount, long after, long paid)
        {
            var before = after - amount;
            return gameEconomy switch
            {
                GameEconomy.Free => new((0, 0), (before, after), (before, after)),
                GameEconomy.Paid => new((before, after), (0, 0), (before, after)),
                GameEconomy.MixedSpend when paid <= 0 => new((-paid, 0), (before + paid, after), (before, after)),
                GameEconomy.MixedSpend => new((0, 0), (before + paid, after), (before + paid, after)),
                _ => default,
            };
        }
    }

    // ---- Purchases ----

    /// <summary>The currency code and the price in dollars are checked, but only passed to the hooks, and not sent.</summary>
    public override bool OnSuccessfulPurchase(
        TransactionInfo transactionInfo, string? localCurrency, double priceInLocalCurrency, string? gameCurrency, double amountOfGameCurrencyPurchased, double priceInUSD)
    {
        // Every condition is evaluated, so one call can report several problems. A null
        // transactionInfo fails the check of the id through ?., so it can be used without a test
        // further down.
        if (!(IsReady()
              & Preconditions.False(string.IsNullOrEmpty(transactionInfo?.TransactionId), "Transaction info or transaction Id has not been set during OnSuccessfulPurchase() call.")
              & Preconditions.True(CheckCurrency(localCurrency), "Currency '{0}' is not correct during OnSuccessfulPurchase() call.", localCurrency)
              & Preconditions.True(priceInLocalCurrency > 0, "Local currency price '{0}' must be strictly positive.", priceInLocalCurrency)
              & Preconditions.False(string.IsNullOrEmpty(gameCurrency), "Game currency has not been set during OnSuccessfulPurchase() call.")
              & Preconditions.True(amountOfGameCurrencyPurchased > 0, "Amount of game currency '{0}' must be strictly positive.", amountOfGameCurrencyPurchased)
              & Preconditions.True(priceInUSD > 0, "Product price '{0}' must be strictly positive.", priceInUSD))) return false;

        var id = transactionInfo!.TransactionId;
        Log<AnalyticsService>.TraceParams(
            "Analytics Service: OnSuccessfulPurchase('{0}', '{1}', '{2}', '{3}', '{4}', '{5}')",
            id, localCurrency, priceInLocalCurrency, gameCurrency, amountOfGameCurrencyPurchased, priceInUSD);
        return Run(() =>
        {
            // LogPayment gets both amounts cut to whole numbers, so 4.99 is passed as 4. The hook
            // gets the full values.
            Track.LogPayment((int)amountOfGameCurrencyPurchased, gameCurrency, Provider.Android, id, amount2: (int)priceInLocalCurrency)
                .Callback(Callback.GetAction("LogPayment", id));
            hooks.RaiseSuccessfulPurchase(transactionInfo, localCurrency, priceInLocalCurrency, gameCurrency, amountOfGameCurrencyPurchased, priceInUSD);
        });
    }

    /// <summary>
    /// The match is exact and depends on case: "USD" is accepted, "usd" and "USD " are not.
    /// </summary>
    static bool CheckCurrency(string? currency) => !string.IsNullOrEmpty(currency) && currencies.Value.Contains(currency);
}

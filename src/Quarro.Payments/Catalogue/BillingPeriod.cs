using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>The time between two renewals of a subscription, and its introductory price.</summary>
public sealed class BillingPeriod(BillingPeriod.UnitOfTimeTypes unitOfTime, int duration, IntroductoryPricing? introductoryPricing) : IEquatable<BillingPeriod>
{
    public UnitOfTimeTypes UnitOfTime { get; set; } = unitOfTime;

    /// <summary>The number of <see cref="UnitOfTime"/> units between two renewals.</summary>
    public int Duration { get; set; } = duration;

    public IntroductoryPricing? IntroPricing { get; set; } = introductoryPricing;

    public Dictionary<string, object?> AsDictionary()
    {
        var period = new Dictionary<string, object?> { ["unit_of_time"] = UnitOfTime, ["duration"] = Duration };
        if (IntroPricing is not null) period["introductory_pricing"] = IntroPricing.AsDictionary();
        return period;
    }

    /// <summary>Reads a billing period. Returns null for a missing or empty dictionary, and throws for an unknown unit of time.</summary>
    public static BillingPeriod? FromDictionary(Dictionary<string, object?>? billingPeriodMap) => billingPeriodMap is null or { Count: 0 } ? null : new(
        ReadMember<UnitOfTimeTypes>(billingPeriodMap, "unit_of_time"),
        CollectionsUtil.GetInt(billingPeriodMap, "duration", 0),
        IntroductoryPricing.FromDictionary(CollectionsUtil.GetDictionary(billingPeriodMap, "introductory_pricing", null)));

    public bool Equals(BillingPeriod? other) =>
        other is not null && UnitOfTime == other.UnitOfTime && Duration == other.Duration && IntroPricing == other.IntroPricing;

    public override bool Equals(object? obj) => Equals(obj as BillingPeriod);

    public override int GetHashCode() => unchecked(Duration.GetHashCode() + UnitOfTime.GetHashCode() + (IntroPricing?.GetHashCode() ?? 0));

    public static bool operator ==(BillingPeriod? a, BillingPeriod? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(BillingPeriod? a, BillingPeriod? b) => !(a == b);

    /// <summary>Reads an enumeration value that is given by its name or number. Throws when there is no such value.</summary>
    internal static T ReadMember<T>(Dictionary<string, object?> map, string key) where T : struct, Enum
    {
        var text = CollectionsUtil.GetString(map, key, null);
        return Enum.TryParse<T>(text, ignoreCase: true, out var member) && Enum.IsDefined(member) ? member : throw new FormatException($"There is no {key} '{text}'.");
    }

    public enum UnitOfTimeTypes { Day, Week, Month, Year }
}

/// <summary>The introductory price of a subscription for new subscribers.</summary>
public sealed class IntroductoryPricing(
    IntroductoryPricing.IntroductoryTypes introductoryType, BillingPeriod.UnitOfTimeTypes unitOfTime, int duration, double price) : IEquatable<IntroductoryPricing>
{
    public IntroductoryTypes IntroductoryType { get; set; } = introductoryType;
    public BillingPeriod.UnitOfTimeTypes UnitOfTime { get; set; } = unitOfTime;
    public int Duration { get; set; } = duration;
    public double Price { get; set; } = price;

    public Dictionary<string, object?> AsDictionary() => new()
    {
        ["unit_of_time"] = UnitOfTime,
        ["duration"] = Duration,
        ["type"] = IntroductoryType,
        ["price"] = Price,
    };

    /// <summary>Reads an introductory price. Returns null for a missing or empty dictionary, and throws for an unknown unit or type.</summary>
    public static IntroductoryPricing? FromDictionary(Dictionary<string, object?>? introductoryPricingMap) => introductoryPricingMap is null or { Count: 0 } ? null : new(
        BillingPeriod.ReadMember<IntroductoryTypes>(introductoryPricingMap, "type"),
        BillingPeriod.ReadMember<BillingPeriod.UnitOfTimeTypes>(introductoryPricingMap, "unit_of_time"),
        CollectionsUtil.GetInt(introductoryPricingMap, "duration", 0),
        CollectionsUtil.GetDouble(introductoryPricingMap, "price", 0));

    public bool Equals(IntroductoryPricing? other) => other is not null
        && UnitOfTime == other.UnitOfTime && Duration == other.Duration && IntroductoryType == other.IntroductoryType && Price == other.Price;

    public override bool Equals(object? obj) => Equals(obj as IntroductoryPricing);

    public override int GetHashCode() => unchecked(IntroductoryType.GetHashCode() + UnitOfTime.GetHashCode() + Duration.GetHashCode() + Price.GetHashCode());

    public static bool operator ==(IntroductoryPricing? a, IntroductoryPricing? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(IntroductoryPricing? a, IntroductoryPricing? b) => !(a == b);

    public enum IntroductoryTypes { Free_Trial }
}

/*
 * Turns single aspects of an attribution event into counts for the event tracking.
 * ToQTrackCountTaxonomy sets the fields that the three aspects share, then calls Fill, where each
 * aspect puts its own data into the levels that are left. TrackService.LogEvent asks for the
 * result and builds the tracking event from it.
 */
using Quarro.Core.Util;

namespace Quarro.Metrics.UserAcquisition.ExternalFacades;

/// <summary>An event of the attribution library that the maker's event tracking counts.</summary>
public abstract class QTrackTaxonomy
{
    public abstract QTrackCountTaxonomy ToQTrackCountTaxonomy();
}

/// <summary>The data of an event in the form in which it is counted.</summary>
public sealed class QTrackCountTaxonomy
{
    public string? EventName;
    public string? EventVersion;
    public string? Counter;
    public string? Kingdom;
    public string? Phylum;
    public string? Class;
    public string? Family;
    public string? Genus;
    public long? Value;
    public long? ClientDeviceTs;
}

/// <summary>One aspect of an event of the attribution library: its token, revenue or parameters.</summary>
public abstract class QTrackAdjustEvent(string eventName) : QTrackTaxonomy
{
    public string EventName => eventName;
    public string EventVersion => "1.0.0";
    public long? AppInstallTs { get; set; }
    public long? ClientDeviceTs { get; set; }
    public string? AdjustEventName { get; set; }

    /// <summary>
    /// Sealed, so that an aspect can contribute only through Fill and the shared fields are set in
    /// one place. The event name serves as the counter too, and Kingdom carries the name of the
    /// attribution event.
    /// </summary>
    public sealed override QTrackCountTaxonomy ToQTrackCountTaxonomy()
    {
        var count = new QTrackCountTaxonomy
        {
            EventName = EventName,
            EventVersion = EventVersion,
            Counter = EventName,
            Kingdom = AdjustEventName,
            Value = AppInstallTs,
            ClientDeviceTs = ClientDeviceTs,
        };
        // Runs after the shared fields are set, so a Fill that wrote to one of them would replace
        // it; the ones below touch only Phylum, Class, Family and Genus.
        Fill(count);
        return count;
    }

    /// <summary>
    /// Abstract and private protected, so a class in another assembly cannot override it and thus
    /// cannot be a concrete aspect.
    /// </summary>
    private protected abstract void Fill(QTrackCountTaxonomy count);
}

public sealed class QTrackAdjustEventToken() : QTrackAdjustEvent("count.qtrack_adjust_event_token")
{
    public string? AdjustEventToken { get; set; }

    private protected override void Fill(QTrackCountTaxonomy count) => count.Phylum = AdjustEventToken;
}

public sealed class QTrackAdjustEventRevenue() : QTrackAdjustEvent("count.qtrack_adjust_revenue")
{
    public double RevenueAmount { get; set; }
    public string? CurrencyCode { get; set; }

    /// <summary>
    /// The levels are text, so the amount is converted first; Class and Genus stay null.
    /// </summary>
    private protected override void Fill(QTrackCountTaxonomy count) => (count.Phylum, count.Family) = (NumberText.Of(RevenueAmount), CurrencyCode);
}

public sealed class QTrackAdjustEventCallbackParameter() : QTrackAdjustEvent("count.qtrack_adjust_cb_param")
{
    public string? CallbackKey { get; set; }
    public string? CallbackValue { get; set; }

    /// <summary>The parameters as a JSON object.</summary>
    public string? CallbackDictionary { get; set; }

    /// <summary>
    /// Carries one parameter as key and value, and the whole set as JSON beside it; Family stays
    /// null.
    /// </summary>
    private protected override void Fill(QTrackCountTaxonomy count) => (count.Phylum, count.Class, count.Genus) = (CallbackKey, CallbackValue, CallbackDictionary);
}

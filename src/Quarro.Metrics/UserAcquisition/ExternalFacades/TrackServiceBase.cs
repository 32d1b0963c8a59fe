/*
 * Forwards the tracking calls of user acquisition to the kit's tracking service. The abstract
 * TrackServiceBase declares the calls, and TrackService answers them with the kit service that its
 * constructor receives. The kit's class is also named TrackServiceBase, so the alias
 * KitTrackService keeps the two apart.
 */
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Track;
using KitTrackService = Quarro.Qdk.Services.Track.TrackServiceBase;

namespace Quarro.Metrics.UserAcquisition.ExternalFacades
{
    /// <summary>The part of the maker's event tracking that user acquisition needs.</summary>
    public abstract class TrackServiceBase
    {
        /// <summary>
        /// Fallback for derived classes that override only the overload without value4: it warns,
        /// drops value4 and calls that overload. A class that overrides neither ends in the
        /// exception thrown there.
        /// </summary>
        public virtual void LogAssociate(
            string? key, string? value1, string? kingdom, string? phylum, string? clazz, string? family, string? genus, string? value4)
        {
            Log<TrackServiceBase>.Warn("[Deprecation Notice] Please implement LogAssociate(string key, string value1, string kingdom, string phylum, string clazz, string family, string genus, string value4)");
            LogAssociate(key, value1, kingdom, phylum, clazz, family, genus);
        }

        public abstract void LogConversionValue(int value);
        public abstract void LogIosAdNetworkAttributionRegistration();
        public abstract void LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface);
        public abstract void LogIosAppTrackingTransparencyConsent(string? attSurface);

        /// <summary>The older overload, which the newer one calls in derived classes that do not override it.</summary>
        public virtual void LogAssociate(string? key, string? value1, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
        {
            // Reached if a class overrides neither overload, but also if this one is called
            // directly on a class that overrides only the newer one, as TrackService does.
            Log<TrackServiceBase>.Error("Please implement LogAssociate(string key, string value1, string kingdom, string phylum, string clazz, string family, string genus, string value4)");
            throw new NotSupportedException("LogAssociate not implemented, no data sent to qTrack for the install/dau (adjust_device_tracking) stat");
        }

        /// <summary>The current app-load id, or the smallest <c>long</c> before there is one.</summary>
        public abstract long CurrentAppLoadId { get; }

        public abstract void LogEvent(QTrackTaxonomy taxonomy);
    }
}

namespace Quarro.Metrics.UserAcquisition.ExternalFacades.Implementations
{
    /// <inheritdoc/>
    public sealed class TrackService(KitTrackService trackService) : TrackServiceBase
    {
        /// <summary>
        /// Callers must compare with long.MinValue, not with null, to learn that there is no id
        /// yet.
        /// </summary>
        public override long CurrentAppLoadId => trackService.CurrentAppLoadId ?? long.MinValue;

        /// <summary>
        /// Overrides the overload with value4, so that this value reaches the kit and the warning
        /// of the base class is not logged. The levels from kingdom to genus travel as one object,
        /// value4 beside them.
        /// </summary>
        public override void LogAssociate(
            string? key, string? value1, string? kingdom, string? phylum, string? clazz, string? family, string? genus, string? value4) =>
            trackService.LogAssociate(key, value1, new(kingdom, phylum, clazz, family, genus), value4: value4);

        public override void LogConversionValue(int value) => trackService.LogConversionValue(value);
        public override void LogIosAdNetworkAttributionRegistration() => trackService.LogIosAdNetworkAttributionRegistration();

        public override void LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) =>
            trackService.LogIosAppTrackingTransparencyConsent(attAuthStatus, attSurface);

        public override void LogIosAppTrackingTransparencyConsent(string? attSurface) => trackService.LogIosAppTrackingTransparencyConsent(attSurface);

        public override void LogEvent(QTrackTaxonomy taxonomy)
        {
            // The taxonomy object is converted first, since the kit knows only names and texts,
            // not the types of this namespace.
            var count = taxonomy.ToQTrackCountTaxonomy();
            // The name and version are declared nullable but passed on as required, so a taxonomy
            // must set both. QTrackAdjustEvent does, with the name from its constructor and
            // "1.0.0".
            trackService.LogEvent(new TrackEventBuilder(count.EventName!, count.EventVersion!)
                .DatumIfSet("counter", count.Counter).DatumIfSet("kingdom", count.Kingdom).DatumIfSet("phylum", count.Phylum)
                .DatumIfSet("family", count.Family).DatumIfSet("class", count.Class).DatumIfSet("genus", count.Genus).Build()!);
        }
    }
}

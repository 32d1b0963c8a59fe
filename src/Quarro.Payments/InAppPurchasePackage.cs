/*
 * Builds the in-app purchase system from its parts and holds the resulting purchaser. The
 * constructor joins a downloading catalogue service, a purchase service and a file cache into one
 * InAppPurchaser, then publishes the package through Instance. Dispose undoes both, after which
 * InAppPurchaser is null.
 */
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Payments.IAP.Impl;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP;

/// <inheritdoc/>
public sealed class InAppPurchasePackage : InAppPurchasePackageBase
{
    public InAppPurchasePackage(
        NetPackageBase netPkg, ServicesCommonPackageBase commonPkg, TrackPackageBase trackPkg, InAppPurchaseSettings settings, PreferencesBase prefs)
    {
        Settings = settings;
        var client = commonPkg.Client;
        var cache = settings.CachedCatalogFilePath;
        if (string.IsNullOrEmpty(cache))
        {
            cache = InAppPurchaseSettings.GetCachedCatalogDefaultPath();
            Log<InAppPurchasePackage>.Warn("Empty/null cached catalog file path set. Defaulting to {0}", cache);
        }
        // CatalogUrl, CatalogTimeout and ClientSharedKey are read once here, so later changes to
        // the settings do not reach this CatalogService.
        InAppPurchaser = Impl.InAppPurchaser.CreateWithCatalogFromFile(
            new CatalogService(netPkg.WebClient, settings.CatalogUrl, settings.CatalogTimeout, settings.ClientSharedKey, settings),
            new InAppPurchaseService(client, settings), trackPkg.Service, settings, new FileCatalogSerializer(cache), prefs, null, client, null);
        // Set last, so that a constructor that throws leaves Instance unchanged.
        Instance = this;
    }

    /// <summary>The package that was built last; null before the first one and after one is disposed.</summary>
    public static InAppPurchasePackage? Instance { get; set; }

    public override InAppPurchaserBase InAppPurchaser { get; set; }

    public override InAppPurchaseSettings Settings { get; set; }

    public override void Dispose()
    {
        Instance = null;
        InAppPurchaser?.Dispose();
        InAppPurchaser = null!;
    }
}

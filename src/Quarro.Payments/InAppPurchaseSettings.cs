using System.Runtime.CompilerServices;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Payments.IAP.Impl;
using Vessel;

namespace Quarro.Payments.IAP;

/// <summary>
/// The settings for in-app purchases: the store, the catalogue, local storage, timeouts and retries. Created by a <see cref="Builder"/>; not to be
/// changed once a package uses them.
/// </summary>
public partial class InAppPurchaseSettings(InAppPurchaseSettings.Builder builder)
{
    const string AssetHost = "payments.quarro.example";

    static readonly Dictionary<Store, (string Name, bool IsMobile)> stores = new()
    {
        [Store.Apple] = ("apple", true),
        [Store.GooglePlay] = ("google_play", true),
        [Store.Amazon] = ("amazon", true),
        [Store.Facebook] = ("facebook", false),
        [Store.Microsoft] = ("microsoft", true),
        [Store.Simulator] = ("simulator", true),
        [Store.Stripe] = ("stripe", false),
    };

    readonly Builder values = builder.Copy();

    // ---- Computed values ----

    /// <summary>The store through which the game sells.</summary>
    public Store Store => DetermineStore();

    /// <summary>The store's name in requests to the services. Throws for an unknown store.</summary>
    public string ActiveStoreName => stores[Store].Name;

    public bool IsActiveStoreMobile
    {
        get
        {
            var store = Store;
            if (stores.TryGetValue(store, out var known)) return known.IsMobile;

            Log<InAppPurchaseSettings>.Error("Store - {0} needs it's type declared", store);
            return true;
        }
    }

    /// <summary>The game's id for this store in requests to the services, such as "GOOGLE_PLAY" or, with a label, "GOOGLE_PLAY-LABEL".</summary>
    public string GameSku => ActiveStoreName.ToUpperInvariant() + (string.IsNullOrEmpty(GameSkuLabel) ? "" : "-" + GameSkuLabel);

    public string CatalogFile => GameSku + ".json";

    /// <summary>The URL of the signed catalogue.</summary>
    public string CatalogUrl
    {
        get
        {
            var folder = Environment switch
            {
                Environment.Smoke or Environment.Smoke2 or Environment.Smoke3 or Environment.Smoke4 => "/smoke",
                Environment.Staging => "/staging",
                _ => "",
            };
            return $"{(LocalServiceUrl is { } local ? local + "iap" : "https://" + AssetHost)}{folder}/catalog/{QuarroAppId}/{CatalogFile}";
        }
    }

    /// <summary>
    /// The base URL of the services on this machine, ending with a slash; null unless <see cref="Environment"/> is Local. An address without a scheme
    /// gets https.
    /// </summary>
    internal string? LocalServiceUrl => Environment is Environment.Local && !string.IsNullOrEmpty(LocalEnvironmentIp)
        ? (LocalEnvironmentIp.Contains("://", StringComparison.Ordinal) ? "" : "https://") + LocalEnvironmentIp.TrimEnd('/') + "/"
        : null;

    /// <summary>Whether the settings that every service call needs are present.</summary>
    public bool IsValid() => GameVersion is not null && ClientSharedKey is not null;

    /// <summary>Returns the store to sell through: the override for Android, or else the store that fits the device.</summary>
    public virtual Store DetermineStore()
    {
        switch (AndroidStoreOverride)
        {
            case null: break;
            case AndroidStore.GooglePlay: return Store.GooglePlay;
            case AndroidStore.Amazon: return Store.Amazon;
            default:
                Log<InAppPurchaseSettings>.Warn("An AndroidStoreOverride value of {0} is not valid for the Android platform.", AndroidStoreOverride);
                break;
        }
        return DeviceInfo.Platform is Platform.Amazon ? Store.Amazon : Store.GooglePlay;
    }

    /// <summary>Returns the name of the operating system that the payments service expects.</summary>
    public string GetOS() => DeviceInfo.Platform is Platform.Amazon ? "android" : DeviceInfo.Platform.ToString();

    public static string GetCachedCatalogDefaultPath() => Path.Combine(Device.DataPath, InAppPurchaser.DefaultCatalogDirectory, "cachedCatalog.json");

    /// <summary>Changes a setting, and logs a warning because only the builder should do so.</summary>
    static void SetDirectly<T>(ref T setting, T value, [CallerMemberName] string name = "")
    {
        Log<InAppPurchaseSettings>.Warn($"Setting {name} directly is deprecated. Use the Builder instead.");
        setting = value;
    }
}

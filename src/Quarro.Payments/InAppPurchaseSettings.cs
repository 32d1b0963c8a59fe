using System.Runtime.CompilerServices;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Payments.IAP.Impl;
using Vessel;

namespace Quarro.Payments.IAP;

/// <summary>
/// Everything that decides how the game sells: the store, the catalogue, where things are kept, and how long to wait and how often to
/// try. Made by its <see cref="Builder"/>; once a package has it, nobody changes it.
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

    // ---- What follows from the settings ----

    /// <summary>The store in effect.</summary>
    public Store Store => DetermineStore();

    /// <summary>How the services call the store. Fails for one that does not exist.</summary>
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

    /// <summary>The game's name at the services: a game has one for each store.</summary>
    public string GameSku => ActiveStoreName.ToUpperInvariant() + (string.IsNullOrEmpty(GameSkuLabel) ? "" : "-" + GameSkuLabel);

    public string CatalogFile => GameSku + ".json";

    /// <summary>Where the signed catalogue is published.</summary>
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

    /// <summary>The services on this machine, if those are wanted; ends with a slash. A bare address is spoken to securely.</summary>
    internal string? LocalServiceUrl => Environment is Environment.Local && !string.IsNullOrEmpty(LocalEnvironmentIp)
        ? (LocalEnvironmentIp.Contains("://", StringComparison.Ordinal) ? "" : "https://") + LocalEnvironmentIp.TrimEnd('/') + "/"
        : null;

    /// <summary>Whether what every service call needs is there.</summary>
    public bool IsValid() => GameVersion is not null && ClientSharedKey is not null;

    /// <summary>Chooses the store to sell through.</summary>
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

    /// <summary>The system's name as the payments service wants it.</summary>
    public string GetOS() => DeviceInfo.Platform is Platform.Amazon ? "android" : DeviceInfo.Platform.ToString();

    public static string GetCachedCatalogDefaultPath() => Path.Combine(Device.DataPath, InAppPurchaser.DefaultCatalogDirectory, "cachedCatalog.json");

    /// <summary>Changes a setting for those that do it the old way.</summary>
    static void SetDirectly<T>(ref T setting, T value, [CallerMemberName] string name = "")
    {
        Log<InAppPurchaseSettings>.Warn($"Setting {name} directly is deprecated. Use the Builder instead.");
        setting = value;
    }
}

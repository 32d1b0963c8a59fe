using System.Security.Cryptography;
using Newtonsoft.Json;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Util;
using Tallowmere.Util.Json;

namespace Tallowmere.App.Assets;

/// <summary>Downloaded records by group, which is usually the kind of entity.</summary>
public class EntityDataJsonContainer : Dictionary<string, List<Dictionary<string, object?>>>;

/// <summary>Downloads the content that has changed since this build was made.</summary>
public class ContentDeliveryManager : BaseManager
{
    static readonly JsonSerializerSettings reading = new() { Converters = [new GenericCollectionConverter()], DateParseHandling = DateParseHandling.None };

    string? service;
    IAssetManager? assetManager;
    bool isCdnAvailable;

    /// <summary>The hash of the last downloaded content, valid or not; empty before the first download. It is kept when the game restarts.</summary>
    public static string KilnHash { get; private set; } = "";

    /// <summary>The last segment of the request's path.</summary>
    public string ContentEndpointName = "content";

    public virtual bool DidFailFetch { get; private set; }

    /// <param name="service">The path of the content service.</param>
    /// <param name="assetManager">Receives each record.</param>
    public virtual void SetupService(string? service, IAssetManager assetManager) => (this.service, this.assetManager, isCdnAvailable) = (service, assetManager, true);

    /// <summary>Downloads the content and passes on all its records, or none if one is invalid: a part of them might not fit the shipped content.</summary>
    public virtual async Task GetData()
    {
        if (!isCdnAvailable)
        {
            Log<ContentDeliveryManager>.Warn("No content is downloaded, because the content service is unavailable.");
            return;
        }
        var kit = AppManager.quarro!;
        var answer = await Fetch(kit);
        if (AppManager.quarro != kit) return;   // the game was restarted meanwhile

        DidFailFetch = !answer.IsSuccessful;
        if (DidFailFetch)
        {
            Log<ContentDeliveryManager>.Error("Failed to retrieve content: {0}", answer.ErrorValue);
            _appManager.UIManager.ShowErrorPopup("Connection Error", "Could not connect to Game Servers. Please Try Restarting.", "RESTART", _appManager.Restart);
            return;
        }
        try { Apply(answer.ResponseValue); }
        catch (Exception failure) { MarkInvalid(failure); }
    }

    /// <summary>Marks the downloaded content as invalid, so that the game uses its shipped content.</summary>
    public void MarkInvalid(Exception reason)
    {
        DidFailFetch = true;
        Log<ContentDeliveryManager>.Error(reason, "The downloaded content is invalid. The game uses its shipped content.");
    }

    async Task<ServiceClientResult<string>> Fetch(PackageProvider kit)
    {
        StopwatchStack.Start("Kiln Fetch", null);
        try { return await kit.SocialEngine!.ServicesCommon.Client.RequestString($"{service}/{PackageProvider.kAppVersion}/{ContentEndpointName}", WebMethod.Get); }
        finally
        {
            if (AppManager.quarro == kit) StopwatchStack.StopPopAndLog(false);
        }
    }

    void Apply(string document)
    {
        var groups = new EntityDataJsonContainer();
        StopwatchStack.Time("Kiln Hash", null, () => KilnHash = Convert.ToHexString(MD5.HashData(JsonUtils.UTF8.GetBytes(document))));
        StopwatchStack.Time("Kiln Parse (total)", null, () =>
        {
            StopwatchStack.Time("Kiln Parse Response", null, () => groups = Read(document));
            foreach (var (name, records) in groups) StopwatchStack.Time($"Kiln Parse [{name}]", null, () => records.ForEach(assetManager!.AddAsset));
        });
    }

    /// <exception cref="InvalidDataException">The document is empty, or one of its records has no eTID.</exception>
    static EntityDataJsonContainer Read(string document)
    {
        var groups = JsonConvert.DeserializeObject<EntityDataJsonContainer>(document, reading) ?? throw new InvalidDataException("There is no document.");
        foreach (var (name, records) in groups)
            if (records?.TrueForAll(static record => record?.GetValueOrDefault("eTID") is string { Length: > 0 }) != true)
                throw new InvalidDataException($"The group '{name}' has a record without an eTID.");
        return groups;
    }

    protected override void OnShutdown() => (isCdnAvailable, service, assetManager, DidFailFetch) = (false, null, null, false);
}

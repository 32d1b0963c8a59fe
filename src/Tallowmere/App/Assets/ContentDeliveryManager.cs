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

/// <summary>Records as the content service groups them: by the kind of entity, as a rule.</summary>
public class EntityDataJsonContainer : Dictionary<string, List<Dictionary<string, object?>>>;

/// <summary>Downloads the content that has changed since this build was made.</summary>
public class ContentDeliveryManager : BaseManager
{
    static readonly JsonSerializerSettings reading = new() { Converters = [new GenericCollectionConverter()], DateParseHandling = DateParseHandling.None };

    string? service;
    IAssetManager? assetManager;
    bool isCdnAvailable;

    /// <summary>Tells the last downloaded content from others, whether it could be used or not. It outlives restarts.</summary>
    public static string KilnHash { get; private set; } = "";

    /// <summary>The last part of the address.</summary>
    public string ContentEndpointName = "content";

    public virtual bool DidFailFetch { get; private set; }

    /// <param name="service">Where the content lies.</param>
    /// <param name="assetManager">Receives each record.</param>
    public virtual void SetupService(string? service, IAssetManager assetManager) => (this.service, this.assetManager, isCdnAvailable) = (service, assetManager, true);

    /// <summary>Ends when all records have been handed over, or none: half of what belongs together would be worse than the shipped content.</summary>
    public virtual async Task GetData()
    {
        if (!isCdnAvailable)
        {
            Log<ContentDeliveryManager>.Warn("Content was asked for while the content service is unavailable.");
            return;
        }
        var kit = AppManager.quarro!;
        var answer = await Fetch(kit);
        if (AppManager.quarro != kit) return;   // the game has begun anew meanwhile

        DidFailFetch = !answer.IsSuccessful;
        if (DidFailFetch)
        {
            Log<ContentDeliveryManager>.Error("Failed to retrieve content: {0}", answer.ErrorValue);
            _appManager.UIManager.ShowErrorPopup("Connection Error", "Could not connect to Game Servers. Please Try Restarting.", "RESTART", _appManager.Restart);
            return;
        }
        try { Apply(answer.ResponseValue); }
        catch (Exception failure) { Refuse(failure); }
    }

    /// <summary>Something in the downloaded content is wrong: the game goes on with what it came with.</summary>
    public void Refuse(Exception reason)
    {
        DidFailFetch = true;
        Log<ContentDeliveryManager>.Error(reason, "The downloaded content cannot be used, and none of it is.");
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

    /// <exception cref="InvalidDataException">Something in it is no record.</exception>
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

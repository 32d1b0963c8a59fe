using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Tallowmere.Ads;
using Tallowmere.App.Audio;
using Tallowmere.App.Kit;
using Tallowmere.App.Notifications;
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Levels.Story;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Profile;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Requirements;
using Tallowmere.Progress.Shop;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Language;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Localization;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Assets;

/// <summary>
/// Takes in the game's content: records that each describe one entity, and hands every part of them to whoever owns that
/// kind of thing.
/// </summary>
public class AssetManager : BaseManager, IAssetManager
{
    /// <summary>What begins like this is there to be inherited from, and is nothing by itself.</summary>
    const string Base = "e_base";

    /// <summary>The classes that a record's "modelClass" can name. Records may be downloaded, so they can name no others.</summary>
    static readonly Dictionary<string, Type> modelClasses = new(StringComparer.Ordinal)
    {
        ["Model.AdData"] = typeof(AdData),
        ["Model.AudioData"] = typeof(AudioData),
        ["Model.ChestItem"] = typeof(ChestItem),
        ["Model.CurrencyItem"] = typeof(CurrencyItem),
        ["Model.GrantData"] = typeof(GrantData),
        ["Model.HudData"] = typeof(HudData),
        ["Model.Item"] = typeof(Item),
        ["Model.LocData"] = typeof(LocData),
        ["Model.NarrativeCharacterData"] = typeof(NarrativeCharacterData),
        ["Model.NarrativeConfigData"] = typeof(NarrativeConfigData),
        ["Model.PlayerExperienceLevelData"] = typeof(PlayerExperienceLevelData),
        ["Model.PlayerLoginRewardSettings"] = typeof(PlayerLoginRewardSettings),
        ["Model.PowerupItem"] = typeof(PowerupItem),
        ["Model.ProfileConfigData"] = typeof(ProfileConfigData),
        ["Model.QuestSetData"] = typeof(QuestSetData),
        ["Model.RequirementData"] = typeof(RequirementData),
        ["Model.RequirementSetData"] = typeof(RequirementSetData),
        ["Model.ScriptableActionData"] = typeof(ScriptableActionData),
        ["Model.ShopData"] = typeof(ShopData),
        ["Model.TuningData"] = typeof(TuningData),
        ["Model.WordCollectionPageData"] = typeof(WordCollectionPageData),
    };

    /// <summary>The records as they were loaded, each after the one that it inherits from.</summary>
    OrderedDictionary<string, JObject> assets = new(StringComparer.Ordinal);

    /// <summary>The records that are not yet known to have a parent.</summary>
    OrderedDictionary<string, JObject> in_pipe = new(StringComparer.Ordinal);

    Dictionary<string, AssetDescription> objectPool = new(StringComparer.Ordinal);
    SceneObject? objHolder;

    public static Type? FindModelClass(string? name) => modelClasses.GetValueOrDefault(name ?? "");

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        objHolder = Scene.FindByTag("ObjectPool");
    }

    /// <summary>The template that stands for an entity, if it has one.</summary>
    public bool TryGetOriginalPrefab(string eTID, [NotNullWhen(true)] out SceneObject? template)
    {
        template = objectPool.GetValueOrDefault(eTID).Asset.OrNull();
        return template is not null;
    }

    // ---- Taking in ----

    /// <summary>Replaces a shipped record of the same id, while the shipped ones are not yet sorted.</summary>
    public void AddAsset(Dictionary<string, object?> record)
    {
        var asset = (JObject)JsonUtils.SerializeAsObject(record);
        in_pipe[IdOf(asset)] = asset;
    }

    /// <summary>The routine that takes everything in; it waits for nothing but the download.</summary>
    /// <param name="host">Where changed content lies.</param>
    /// <param name="liveUpdate">Whether to ask there.</param>
    public IEnumerator loadAssets(string? host, bool liveUpdate)
    {
        var delivery = _appManager.ContentDeliveryManager;
        delivery.SetupService(host, this);
        in_pipe = new(StringComparer.Ordinal);
        Gather();
        var shipped = new OrderedDictionary<string, JObject>(in_pipe, StringComparer.Ordinal);
        if (liveUpdate && delivery is not null)
        {
            StopwatchStack.Start("Kiln.GetData()", null);
            yield return new WaitForTask(delivery.GetData(), 0);   // it says itself whether it has failed
            StopwatchStack.StopPopAndLog(false);
        }
        var downloads = in_pipe.Values.Except(shipped.Values).ToList();
        try
        {
            TakeIn();
            Check(downloads, shipped);
        }
        catch (Exception failure) when (downloads.Count > 0)   // it would keep every player out
        {
            delivery!.Refuse(failure);
            Forget();
            ModelDatabase.Shutdown();
            _appManager.NotificationManager.ForgetReminders();
            AppManager.data.ForgetSettings();   // or they might keep silent about this failure
            in_pipe = shipped;
            TakeIn();
        }
    }

    /// <summary>Takes in whatever there is, from the first record to the last.</summary>
    void TakeIn()
    {
        assets = new(StringComparer.Ordinal);
        StopwatchStack.Time("in_pipe", null, SortByInheritance);
        StopwatchStack.Time("ClearObjectPool", null, ClearObjectPool);
        StopwatchStack.Time("FillObjectPool", null, () =>
        {
            foreach (var (id, record) in assets) MakePrefabForAsset(id, record, allowEmpty: false);
        });
        StopwatchStack.Time("CreateObjects", null, () =>
        {
            foreach (var (id, record) in assets) Create(id, record);
        });
    }

    /// <summary>What is only reported and left out among shipped records, where somebody sees it, is a fault in downloaded ones.</summary>
    void Check(List<JObject> downloads, OrderedDictionary<string, JObject> shipped)
    {
        if (downloads.Count == 0) return;
        if (in_pipe.Count > 0) throw new InvalidDataException($"These inherit from each other: {string.Join(' ', in_pipe.Keys)}");
        foreach (var record in downloads)
        {
            var id = IdOf(record);
            if (record["components"]?["ruleset"] is not null && Ruleset.GetRulesetByETID(id) is null) throw new InvalidDataException($"The rules {id} cannot be read.");
            if (shipped.GetValueOrDefault(id)?["playerSettings"] is not null && !ModelDatabase.HasModel(id)) throw new InvalidDataException($"No player can play without {id}.");
        }
    }

    void Gather() => StopwatchStack.Time("DataDirectories", null, () =>
    {
        foreach (var directory in _appManager.DataDirectories)
            foreach (var record in _appManager.Preparations.Records(directory).GetAwaiter().GetResult())
                if (!in_pipe.TryAdd(IdOf(record), record)) EngineLog.Error($"Likely duplicate etid: {IdOf(record)}");
    });

    void SortByInheritance()
    {
        while (in_pipe.Count > 0)
        {
            var sorted = new List<string>();
            foreach (var (id, record) in in_pipe)
            {
                if (ParentOf(record) is { } parent && !assets.ContainsKey(parent))
                {
                    if (!in_pipe.ContainsKey(parent)) throw new InvalidOperationException($"eTID {id} claims to inherit from a parent that is not defined: {parent}");
                    continue;
                }
                assets.Add(id, record);
                sorted.Add(id);
            }
            foreach (var id in sorted) in_pipe.Remove(id);
            if (sorted.Count > 0) continue;

            EngineLog.Error("One or more entities do not have valid inheritance");
            return;
        }
    }

    void Create(string id, JObject record)
    {
        if (record.ContainsKey("components")) Attempt($"components of asset {id}", SetupComponents, "components");
        if (id.StartsWith(Base, StringComparison.Ordinal)) return;

        // Merged with its parent as that was loaded: what a grandparent says is not heard.
        if (ParentOf(record) is { } parent && assets[parent] is { Count: > 1 } inherited)
            StopwatchStack.Time(null, "inherits", () => record = JsonUtils.MergeObject(inherited, record)!);
        if (record.ContainsKey("playerSettings")) Attempt($"playerSettings of asset {id}", SetupPlayer);
        if (record.ContainsKey("analyticsSettings")) Attempt($"analyticsSettings of asset {id}", SetupAnalytics);
        if (record.ContainsKey("notifications")) Attempt($"notifications of asset {id}", SetupNotifications);
        if (record.ContainsKey("modelClass")) Attempt($"model data of asset {id}:", SetupModel, "models");

        void Attempt(string what, Action<JObject> setUp, string? category = null)
        {
            try { StopwatchStack.Time(null, category, () => setUp(record)); }
            catch (Exception failure) { throw new InvalidOperationException($"Exception while parsing {what} {failure.Message}", failure); }
        }
    }

    // ---- The parts of a record ----

    public void SetupComponents(JObject record)
    {
        if (record["components"] is not { } components) return;
        var id = IdOf(record);
        foreach (var (kind, value) in (JObject)components)
        {
            var json = ((JObject)value!).ToString(Formatting.None);
            switch (kind)
            {
                case "level": Levelset.AddLevelFromJSON(json, id); break;
                case "ruleset":
                    var rules = MakePrefabForAsset(id, record, allowEmpty: true)!.Add<RuleDataController>();
                    rules.setName(id);
                    rules.ModifyFromJSON(json);
                    break;
                case "tileset":
                    var tileset = MakePrefabForAsset(id, record, allowEmpty: true)!.Add<TilesetController>();
                    tileset.Init(this);
                    tileset.ModifyFromJSON(json);
                    break;
                case "event":
                    var gameEvent = MakePrefabForAsset(id, record, allowEmpty: true)!.Add<EventDataController>();
                    gameEvent.setName(id);
                    gameEvent.ModifyFromJSON(json);
                    break;
            }
        }
    }

    public void SetupPlayer(JObject record)
    {
        var player = JsonUtils.DeserializeFromObject<PlayerData>((JObject)record["playerSettings"]!)!;
        player.ModelId = IdOf(record);
        ModelDatabase.AddModel(player);
    }

    public void SetupAnalytics(JObject record)
    {
        var settings = new AnalyticsJSONSettings();
        FieldJson.Overwrite(settings, record["analyticsSettings"]!.ToString());
        AppManager.data.addSettings(settings);
    }

    public void SetupNotifications(JObject record)
    {
        foreach (var item in (JArray)record["notifications"]!)
        {
            var notification = new KairoNotification();
            FieldJson.Overwrite(notification, item.ToString());
            _appManager.NotificationManager.ScheduleNotification(notification);
        }
    }

    public void SetupModel(JObject record)
    {
        var name = record["modelClass"] is { Type: JTokenType.String } text ? (string?)text : null;
        if (FindModelClass(name) is { } type) ModelDatabase.AddModel((IModel)JsonUtils.DeserializeFromObject(record, type)!);
        else EngineLog.Warning($"Model Class doesn't exist: {name}!");
    }

    // ---- The pool: an object for each entity that needs one ----

    /// <summary>Makes the object of an entity: its template, or an empty one if that is allowed.</summary>
    public SceneObject? MakePrefabForAsset(string assetName, JObject record, bool allowEmpty)
    {
        if (record["prefab"] is { } path)
        {
            var template = Content.Template((string)path!) ?? throw new InvalidOperationException($"{assetName} has no template {path}");
            (template.Tag, template.Name) = ("Entity", assetName);
            objectPool.Add(assetName, new(template, IsResource: true));
            return template;
        }
        if (!allowEmpty) return null;

        var empty = new SceneObject(assetName) { Tag = "Entity" };
        objectPool.Add(assetName, new(empty, IsResource: false));
        if (objHolder.Exists()) empty.Transform.SetParent(objHolder.Transform, keepPlace: false);
        else Scene.Add(empty);
        return empty;
    }

    /// <summary>Templates are the content's, and outlive the pool.</summary>
    public void ClearObjectPool()
    {
        foreach (var (asset, isResource) in objectPool.Values)
            if (!isResource && asset.Exists()) asset.Destroy();
        objectPool = new(StringComparer.Ordinal);
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        Forget();
    }

    void Forget()
    {
        ClearObjectPool();
        if (objHolder.Exists()) objHolder.Transform.DestroyAllChildren();
        GameEventManager.Clear();
        Levelset.Clear();
        Ruleset.Clear();
    }

    static string IdOf(JObject record) => (string?)record["eTID"] ?? throw new KeyNotFoundException("A record has no eTID.");

    static string? ParentOf(JObject record) => (string?)record["inherits"];

    readonly record struct AssetDescription(SceneObject? Asset, bool IsResource);
}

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
/// Loads the game's content, which consists of records that each describe one entity, and passes each part of a record to the class that stores
/// it.
/// </summary>
public class AssetManager : BaseManager, IAssetManager
{
    /// <summary>The prefix of records that only serve as parents of others and create no entity.</summary>
    const string Base = "e_base";

    /// <summary>The classes that a record's "modelClass" can name. Others are refused, because records may be downloaded.</summary>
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

    /// <summary>The loaded records by id, not merged with their parents. A parent comes before its children.</summary>
    OrderedDictionary<string, JObject> assets = new(StringComparer.Ordinal);

    /// <summary>The records whose parents are not in <see cref="assets"/> yet.</summary>
    OrderedDictionary<string, JObject> in_pipe = new(StringComparer.Ordinal);

    Dictionary<string, AssetDescription> objectPool = new(StringComparer.Ordinal);
    SceneObject? objHolder;

    public static Type? FindModelClass(string? name) => modelClasses.GetValueOrDefault(name ?? "");

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        objHolder = Scene.FindByTag("ObjectPool");
    }

    /// <summary>Finds the object in the pool that was made for an entity, usually a template.</summary>
    public bool TryGetOriginalPrefab(string eTID, [NotNullWhen(true)] out SceneObject? template)
    {
        template = objectPool.GetValueOrDefault(eTID).Asset.OrNull();
        return template is not null;
    }

    // ---- Loading ----

    /// <summary>Adds a downloaded record, which replaces the shipped one with the same id. Call it before the records are sorted.</summary>
    public void AddAsset(Dictionary<string, object?> record)
    {
        var asset = (JObject)JsonUtils.SerializeAsObject(record);
        in_pipe[IdOf(asset)] = asset;
    }

    /// <summary>The routine that loads all content. If downloaded records are invalid, it uses only the shipped ones.</summary>
    /// <param name="host">The path of the content service.</param>
    /// <param name="liveUpdate">Whether to download changed content.</param>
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
            yield return new WaitForTask(delivery.GetData(), 0);   // does not throw, but sets DidFailFetch when it fails
            StopwatchStack.StopPopAndLog(false);
        }
        var downloads = in_pipe.Values.Except(shipped.Values).ToList();
        try
        {
            ProcessRecords();
            CheckDownloads(downloads, shipped);
        }
        catch (Exception failure) when (downloads.Count > 0)   // an invalid download would prevent all players from starting the game
        {
            delivery!.MarkInvalid(failure);
            ClearContent();
            ModelDatabase.Shutdown();
            _appManager.NotificationManager.RemoveReminders();
            AppManager.data.RemoveSettings();   // the downloaded settings might filter out the report of this failure
            in_pipe = shipped;
            ProcessRecords();
        }
    }

    /// <summary>Sorts the gathered records by inheritance, and creates the objects and models that they describe.</summary>
    void ProcessRecords()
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

    /// <summary>Throws if a downloaded record is invalid. Faults in shipped records are only logged, because developers notice them.</summary>
    void CheckDownloads(List<JObject> downloads, OrderedDictionary<string, JObject> shipped)
    {
        if (downloads.Count == 0) return;
        if (in_pipe.Count > 0) throw new InvalidDataException($"These records inherit from each other: {string.Join(' ', in_pipe.Keys)}");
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

        // Merged with the parent's own record only: fields of a grandparent are not inherited.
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

    /// <summary>Adds the object of an entity to the pool: its template or, if allowed, an empty object. Returns null if it has neither.</summary>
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

    /// <summary>Empties the pool. Destroys its objects except for templates, which belong to the content.</summary>
    public void ClearObjectPool()
    {
        foreach (var (asset, isResource) in objectPool.Values)
            if (!isResource && asset.Exists()) asset.Destroy();
        objectPool = new(StringComparer.Ordinal);
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        ClearContent();
    }

    void ClearContent()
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

using Newtonsoft.Json.Linq;
using Tallowmere.Board;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Util.Json;
using Vessel;

namespace Tallowmere.App.Assets;

/// <summary>
/// Takes in the game's content: records that each describe one entity, and hands every part of them to whoever owns that
/// kind of thing.
/// </summary>
public class AssetManager : BaseManager
{
    /// <summary>The classes that a record's "modelClass" can name.</summary>
    static readonly Dictionary<string, Type> modelClasses = new()
    {
        ["Model.AudioData"] = typeof(AudioData),
        ["Model.Item"] = typeof(Item),
        ["Model.LocData"] = typeof(LocData),
        ["Model.PowerupItem"] = typeof(PowerupItem),
        ["Model.ScriptableActionData"] = typeof(ScriptableActionData),
        ["Model.TuningData"] = typeof(TuningData),
    };

    readonly Dictionary<string, SceneObject> objectPool = new(StringComparer.Ordinal);

    /// <summary>Takes in all records below a folder of the content.</summary>
    public void LoadAssets(string folder)
    {
        var records = new List<JObject>();
        foreach (var (path, text) in Content.TextsBelow(folder))
        {
            var record = (JObject)JsonUtils.DeserializeAsObject(text);
            if (records.Exists(other => IdOf(other) == IdOf(record))) EngineLog.Error($"Likely duplicate etid: {IdOf(record)} ({path})");
            else records.Add(record);
        }
        // Templates first: tilesets and levels name them.
        foreach (var record in records) MakePrefabForAsset(IdOf(record), record, allowEmpty: false);
        foreach (var record in records)
        {
            SetupComponents(record);
            SetupModel(record);
            SetupPlayer(record);
        }
    }

    /// <summary>The template that stands for an entity, if it has one.</summary>
    public bool TryGetOriginalPrefab(string eTID, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out SceneObject? template) =>
        objectPool.TryGetValue(eTID, out template) && template.Exists();

    public void SetupComponents(JObject record)
    {
        if (record["components"] is not JObject components) return;
        var id = IdOf(record);
        foreach (var (kind, value) in components)
        {
            var json = value!.ToString(Newtonsoft.Json.Formatting.None);
            try
            {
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
                }
            }
            catch (Exception failure) { throw new InvalidOperationException($"Exception while parsing components of asset {id} {failure.Message}", failure); }
        }
    }

    void SetupModel(JObject record)
    {
        if (record["modelClass"]?.Value<string>() is not { } name) return;
        if (!modelClasses.TryGetValue(name, out var type))
        {
            EngineLog.Warning($"Model Class doesn't exist: {name}!");
            return;
        }
        ModelDatabase.AddModel((IModel)JsonUtils.DeserializeFromObject(record, type)!);
    }

    static void SetupPlayer(JObject record)
    {
        if (record["playerSettings"] is not { } settings) return;
        try
        {
            var player = JsonUtils.DeserializeFromObject<PlayerData>((JObject)settings)!;
            player.ModelId = IdOf(record);
            ModelDatabase.AddModel(player);
        }
        catch (Exception failure) { throw new InvalidOperationException($"Exception while parsing playerSettings of asset {IdOf(record)} {failure.Message}", failure); }
    }

    SceneObject? MakePrefabForAsset(string name, JObject record, bool allowEmpty)
    {
        SceneObject? made = null;
        if (record["prefab"]?.Value<string>() is { } path) made = Content.Template(path);
        else if (allowEmpty) Scene.Add(made = new(name) { Tag = "Entity" });
        if (made is not null) objectPool.Add(name, made);
        return made;
    }

    protected override void OnShutdown()
    {
        foreach (var pooled in objectPool.Values)
            if (pooled.Scene is not null) pooled.Destroy();
        objectPool.Clear();
        GameEventManager.Clear();
        Levelset.Clear();
        Ruleset.Clear();
    }

    static string IdOf(JObject record) => record["eTID"]?.Value<string>() ?? throw new InvalidOperationException("A record has no eTID.");
}

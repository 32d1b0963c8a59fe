using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Newtonsoft.Json.Linq;
using Quarro.Core.QLogger;
using Tallowmere.App.Assets;
using Tallowmere.Progress;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>A set of tiles: how letters look in each state, and the special tiles. Levels do not change it, but clone its templates for their cells.</summary>
public sealed class TilesetController : AbstractController, ITileset
{
    public List<string> DefaultTileNames = [.. Enumerable.Range('A', 26).Select(static letter => ((char)letter).ToString())];
    public string? tilesetName;

    // A look consists of a picture, a font and its colour. Missing values of the multiplied look are taken from the default one.
    public string? defaultSpriteLocation;
    public string? defaultFontColor;
    public string? defaultFontAsset;
    public string? multipliedSpriteLocation;
    public string? multipliedFontColor;
    public string? multipliedFontAsset;
    public string? validSpriteLocation;
    public string? validFontColor;
    public string? validFontAsset;
    public string? invalidSpriteLocation;
    public string? invalidFontColor;
    public string? invalidFontAsset;

    /// <summary>The path of the template for letters.</summary>
    public string? tilePrefab;
    /// <summary>Whether the tiles show no points.</summary>
    public bool disableTileLetterPoints;
    /// <summary>Whether tiles that are worth one point show no points.</summary>
    public bool disableOneScoreLetterPoints;

    AssetManager? assets;

    public Dictionary<string, SceneObject> tilePool { get; private set; } = [];

    /// <summary>The entity ids of the effects, by the names that the tileset gives them.</summary>
    public Dictionary<string, string> prefabs { get; private set; } = [];

    /// <summary>Lists of characters by the name of their group. Null if the tileset has no groups.</summary>
    public Dictionary<string, List<object?>>? tileGroups { get; private set; }

    public Dictionary<string, Dictionary<string, object?>> TileSettings { get; } = [];

    public TileLook Default { get; private set; }
    public TileLook Multiplied { get; private set; }
    public TileLook Valid { get; private set; }
    public TileLook Invalid { get; private set; }

    public Sprite? defaultSprite => Default.Sprite;
    public Color defaultFont => Default.Color;
    public Font? defaultFontTMPAsset => Default.Font;

    public Sprite? validSprite => Valid.Sprite;
    public Color validFont => Valid.Color;
    public Font? validFontTMPAsset => Valid.Font;

    public Sprite? invalidSprite => Invalid.Sprite;
    public Color invalidFont => Invalid.Color;
    public Font? invalidFontTMPAsset => Invalid.Font;

    public Sprite? multipliedSprite => Multiplied.Sprite;
    public Color multipliedFont => Multiplied.Color;
    public Font? multipliedFontTMPAsset => Multiplied.Font;

    // ---- Loading ----

    public void Init(AssetManager assets) => this.assets = assets;

    public override void ModifyFromJSON(string jsonBlob)
    {
        base.ModifyFromJSON(jsonBlob);
        Default = Look(defaultSpriteLocation, defaultFontColor, defaultFontAsset);
        Valid = Look(validSpriteLocation, validFontColor, validFontAsset);
        Invalid = Look(invalidSpriteLocation, invalidFontColor, invalidFontAsset);
        Multiplied = new(
            string.IsNullOrEmpty(multipliedSpriteLocation) ? Default.Sprite : Content.Sprite(multipliedSpriteLocation),
            string.IsNullOrEmpty(multipliedFontColor) ? Default.Color : ColorFromHex(multipliedFontColor),
            string.IsNullOrEmpty(multipliedFontAsset) ? Default.Font : Content.Font(multipliedFontAsset));

        var json = JsonUtils.ToDictionary((JObject)JsonUtils.DeserializeAsObject(jsonBlob));
        if (json.TryGetValue("specials", out var specials))
            foreach (var special in specials as List<object?> ?? throw new FormatException("specials is no list")) AddSpecial(special as Dictionary<string, object?>);
        if (json.GetValueOrDefault("prefabs") is Dictionary<string, object?> effects)
            foreach (var (name, id) in effects)
                if (id is string text) prefabs[name] = text;
        if (json.GetValueOrDefault("tileGroups") is Dictionary<string, object?> groups)
        {
            tileGroups = [];
            foreach (var (name, characters) in groups)
                if (characters is List<object?> list) tileGroups[name] = list;
        }
    }

    public override void FinalizeSetup()
    {
        (prefabs, tilePool) = ([], []);
        foreach (var character in DefaultTileNames) AddTemplate(character, tilePrefab);
    }

    void AddSpecial(Dictionary<string, object?>? special)
    {
        if (special?.GetValueOrDefault("symbol") is not string symbol || special.GetValueOrDefault("prefab") is not string path)
            throw new FormatException("A special tile needs a symbol and a prefab.");
        var template = AddTemplate(symbol, path);
        if (special.GetValueOrDefault("settings") is not Dictionary<string, object?> settings) return;
        TileSettings[symbol] = settings;
        template.Broadcast("SetupFromJSON", JsonUtils.SerializeAsString(settings));
    }

    /// <summary>Creates the template of a tile. It is not part of the scene, so it is neither drawn nor updated.</summary>
    SceneObject AddTemplate(string character, string? path)
    {
        var template = (path is null ? null : Content.Template(path))?.CloneDetached()
            ?? throw new FormatException($"There is no template '{path}' for the tile '{character}'.");
        template.Name = character;
        tilePool.Add(character, template);
        return template;
    }

    TileLook Look(string? sprite, string? color, string? font) =>
        new(sprite is null ? null : Content.Sprite(sprite), ColorFromHex(color), font is null ? null : Content.Font(font));

    public Color ColorFromHex(string? text)
    {
        if (Color.TryParse(text, out var color)) return color;
        Log<TilesetController>.Error($"Did not parse color value from hex: {text}");
        return Color.Black;
    }

    // ---- Tiles ----

    /// <summary>The template of a character, or null.</summary>
    public SceneObject? GetObjectByTile(string character) => tilePool.GetValueOrDefault(character);

    public string GetRandomSupportedNonSpecialCharacter() => DefaultTileNames.Random(QRandom.NewRandom())!;

    public bool IsCharacterInTileGroup(string character, string group) => tileGroups?.GetValueOrDefault(group)?.Contains(character) == true;

    public bool TryGetTileSetting<T>(string character, string setting, [MaybeNullWhen(false)] out T value)
    {
        if (TileSettings.GetValueOrDefault(character)?.GetValueOrDefault(setting) is T found)
        {
            value = found;
            return true;
        }
        value = default;
        return false;
    }

    // ---- Effects ----

    public bool TryGetPrefabEntityId(string name, [NotNullWhen(true)] out string? id) => prefabs.TryGetValue(name, out id);

    /// <summary>Finds the template of an effect by its name in this tileset.</summary>
    public bool TryGetPFX(string name, [NotNullWhen(true)] out SceneObject? template)
    {
        template = null;
        return TryGetPrefabEntityId(name, out var id) && assets is not null && assets.TryGetOriginalPrefab(id, out template);
    }

    /// <summary>Creates an effect just in front of an object and returns it; null if the tileset has no such effect.</summary>
    public SceneObject? spawnPFX(string name, SceneObject spawner)
    {
        if (!TryGetPrefabEntityId(name, out var id))
        {
            Log<TilesetController>.Error($"prefab name {name} has no matching entity id in the tileset {tilesetName}");
            return null;
        }
        if (!TryGetPFX(name, out var template))
        {
            Log<TilesetController>.Error($"Prefab {tilesetName}:{name}:{id} has no matching prefab");
            return null;
        }
        var effect = template.CloneDetached();
        effect.Transform.LocalPosition = spawner.Transform.Position - Vector3.UnitZ;
        return Scene.Current.Add(effect);
    }
}

/// <summary>How a tile looks in one of its states.</summary>
public readonly record struct TileLook(Sprite? Sprite, Color Color, Font? Font);

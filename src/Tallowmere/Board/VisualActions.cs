/*
 * Turns the argument list of a rule's visual request into something seen on the board. Visualize
 * reads the kind from the first argument and hands the list to a handler, which picks out its own
 * arguments by position. The handlers look up tiles, their settings and item models, then pass the
 * result to a grid, to tile controllers or to the managers of AppManager.singleton. No state is
 * stored here between calls.
 */
using System.Globalization;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Tooltips;
using Vessel;

namespace Tallowmere.Board;

/// <summary>The animations, texts and tooltips that rules can show on the board. They do not change the state of the game.</summary>
public static class VisualActions
{
    /// <summary>
    /// Visualize parses these names from the rules' text, case included, so renaming one breaks the
    /// rules that use it.
    /// </summary>
    public enum VisualActionTypes { None, PopFx, SparkleFx, ConnectLineTemp, ConnectLinePerm, ClearLine, TileDoober, FlyoutText, TileTooltip, TileVFX }

    /// <summary>
    /// Tiles of one list pop in turn: the first at once, the second after .15 seconds, the third
    /// after .3.
    /// </summary>
    const float SecondsBetweenTiles = .15f;

    public static void Visualize(List<object?> args)
    {
        // The kind may arrive with its quotes, as 'PopFx', which the enum parser would not accept.
        // A missing or non-text argument becomes "" and is reported as unrecognized.
        var kind = (args.ElementAtOrDefault(0) as string ?? "").Replace("'", "");
        if (!Enum.TryParse<VisualActionTypes>(kind, out var type))
        {
            Log<GameState>.Error($"Visualize called for unrecognized type: {args.ElementAtOrDefault(0)}");
            return;
        }
        switch (type)
        {
            // The cast needs a list of tiles at index 1; an argument of another type throws here
            // instead of being logged.
            case VisualActionTypes.PopFx: PlayEffect("popFX", (List<TileObject>)args[1]!); break;
            case VisualActionTypes.ConnectLineTemp or VisualActionTypes.ConnectLinePerm: ConnectLine(type, args); break;
            case VisualActionTypes.ClearLine: ClearLine(args); break;
            case VisualActionTypes.TileDoober: TileDoober(args); break;
            case VisualActionTypes.FlyoutText: ShowFlyoutText(args); break;
            case VisualActionTypes.TileTooltip: TileTooltip(args); break;
            case VisualActionTypes.TileVFX: DoTileVFX(args); break;
        }
    }

    // ---- Lines ----

    static void ConnectLine(VisualActionTypes kind, List<object?> args)
    {
        // Both the tiles and the grid are checked before the old line is cleared, so an incomplete
        // request leaves the board as it was.
        if (args.ElementAtOrDefault(1) is not List<TileObject> tiles || GridAt(args, 2) is not { } grid) { Incomplete(args); return; }
        grid.ClearLine();
        // Joins neighbours from the end of the list to its start: for tiles A, B, C it draws B to
        // C, then A to B. With fewer than two tiles the loop does not run, and the request only
        // clears the line.
        for (var i = tiles.Count - 1; i >= 1; i--)
            grid.LineFromTo(tiles[i - 1].GetSceneObject()!, tiles[i].GetSceneObject()!, GameState.GetGameState().getValid(), kind == VisualActionTypes.ConnectLineTemp);
    }

    static void ClearLine(List<object?> args)
    {
        if (GridAt(args, 1) is { } grid) grid.FadeLine();
        else Incomplete(args);
    }

    /// <summary>
    /// Gives null when the argument is missing or is no SceneObject, so callers can test the result
    /// and report it through Incomplete.
    /// </summary>
    static GameGridController? GridAt(List<object?> args, int index) => (args.ElementAtOrDefault(index) as SceneObject).OrNull()?.Get<GameGridController>();

    /// <summary>
    /// Reading args[0] cannot fail here, because Visualize has already parsed a kind from it.
    /// </summary>
    static void Incomplete(List<object?> args) => EngineLog.Error($"Visualize called for type: {args[0]} has missing or incomplete arguments");

    // ---- Items that pop out of tiles ----

    static void TileDoober(List<object?> args)
    {
        var granularity = 1;
        string? itemName = null;
        // With four arguments the third is the item and the fourth the number of pieces. With
        // three, the type of the third decides below: text names an item, an int is the number of
        // pieces.
        if (args.Count > 3) (granularity, itemName) = (TQLUtils.GetInt(args[3], 1), TQLUtils.GetString(args[2], ""));
        if (args.Count > 2)
        {
            if (args[2] is string name) itemName = name;
            else if (args[2] is int number) granularity = number;
        }
        var item = FindItem(itemName);
        if (args.ElementAtOrDefault(1) is List<TileObject> tiles)
        {
            // Advances only for tiles that still exist, so skipped ones leave no gap in the
            // rhythm.
            var place = 0;
            foreach (var tile in tiles)
            {
                if (!tile.GetSceneObject().Exists()) continue;
                // Without a named item, the first one found in a tile's settings is kept for the
                // tiles after it.
                item ??= ItemOf(tile);
                Pop(tile, item, granularity, SecondsBetweenTiles * place++);
            }
        }
        else if (TileDefinitions.GetTileObject(args.ElementAtOrDefault(1)) is { } tile && tile.GetSceneObject().Exists())
            Pop(tile, item ?? ItemOf(tile), granularity, 0);
    }

    /// <summary>
    /// Accepts a plain model name or a dotted counter path, and gives null for an empty or unknown
    /// name, so that callers fall back to the item in the tile's settings.
    /// </summary>
    static Item? FindItem(string? name)
    {
        if (string.IsNullOrEmpty(name)) return null;
        name = name.Replace("'", "");
        if (name.IndexOf('.') > 0)
        {
            var path = CounterPath.FromString(name);
            // Takes the most specific part that the path has, since that is the one looked up as a
            // model.
            name = path.SubClass ?? path.Class ?? path.NameSpace;
        }
        return ModelDatabase.TryGetModel<Item>(name, out var item) ? item : null;
    }

    /// <summary>
    /// The settings must hold a non-empty text under "itemId" that is also a known item; otherwise
    /// the tile has no item, and Pop does nothing for it.
    /// </summary>
    static Item? ItemOf(TileObject tile) => SettingsOf(tile)?.GetValueOrDefault("itemId") is string { Length: > 0 } id
        && ModelDatabase.TryGetModel<Item>(id, out var item) ? item : null;

    /// <summary>
    /// A "value" in the settings wins over the tile's calculated score, which is used when the
    /// value is absent or null and is also the default handed to GetInt.
    /// </summary>
    static int ValueOf(TileObject tile) => SettingsOf(tile)?.GetValueOrDefault("value") is { } value
        ? TQLUtils.GetInt(value, tile.GetCalculatedScore()) : tile.GetCalculatedScore();

    /// <summary>
    /// Settings are stored by the tile's character, so tiles with the same character share them.
    /// Null when there is no tileset or no entry.
    /// </summary>
    static Dictionary<string, object?>? SettingsOf(TileObject tile) => GameState.GetGameState().Tileset?.TileSettings.GetValueOrDefault(tile.GetCharacter());

    static void Pop(TileObject tile, Item? item, int granularity, float delay)
    {
        // Only letters give points.
        if (item is null || item.Name == "e_item_point" && !tile.IsLettertile) return;
        var value = ValueOf(tile);
        // Never more pieces than the value has units, and at least one, which also keeps the
        // division below from dividing by zero. A value of 2 with granularity 5 gives 2 pieces of
        // 1.
        var pieces = Math.Max(1, Math.Min(value, granularity));
        // The remainder becomes one extra item, so the amounts add up to the value: 10 with
        // granularity 3 gives 3, 3, 3 and 1.
        var (each, rest) = (value / pieces, value % pieces);
        var items = new List<ItemAmount>(pieces + 1);
        for (var i = 0; i < pieces; i++) items.Add(new(item, each));
        if (rest > 0) items.Add(new(item, rest));
        IItemFlyOutStyle style = pieces >= 2 ? CollectableItemFanStyle.NoBounceStyle : CollectableItemNoStyle.DefaultStyle;
        // A single piece from a tile with gravity takes its style from the game screen's
        // PrepareRemoval, and the returned wait is added to the delay so that the tile's place in
        // the sequence is kept.
        if (pieces < 2 && tile.GetTileController() is TileController { gravity: true } view && AppManager.singleton.UIManager.GameScreenController.OrNull()?.PrepareRemoval(view) is { } jump)
            (style, delay) = (jump.Style, delay + jump.After);
        AppManager.singleton.CollectibleManager.PopItems(items, tile.GetSceneObject()!.Transform.Position, delay, style);
    }

    // ---- Texts and tooltips ----

    /// <summary>
    /// Shows a text: "visualize 'FlyoutText' grid 'Well done' 'Unique'". The object at which it appears can be left out, but not the group: a text of the
    /// group 'Unique' replaces the last one, and 'None' stands for no group.
    /// </summary>
    static void ShowFlyoutText(List<object?> args)
    {
        // The optional object shifts the rest by one: with it the text is at index 2 and the group
        // at 3, without it they are at 1 and 2.
        var (at, next) = args[1] is SceneObject anchor ? (anchor.Transform.Position, 2) : (Vector3.Zero, 1);
        var text = args[next] as string ?? "";
        var group = args[next + 1] is string name && name.Replace("'", "") == "Unique" ? FlyoutGroup.Unique : FlyoutGroup.None;
        if (text.Length == 0) throw new ArgumentException("Visualize FlyoutText missing text");
        AppManager.singleton.UIManager.ShowFlyoutText(text, at, group);
    }

    static void TileTooltip(List<object?> args)
    {
        TQLUtils.ValidateArgs(args, "TileTooltip", typeof(string), typeof(object));
        var tile = TileDefinitions.GetTileObject(args[1]) ?? throw new ArgumentException("Visualize:TileTooltip second argument must have be tile-like object");
        // A tile that is gone, or that has no settings or no "value", is passed over silently;
        // only an argument that is no tile at all throws.
        if (!tile.GetSceneObject().Exists() || SettingsOf(tile) is not { } settings || !settings.TryGetValue("value", out var value)) return;
        if (!TQLUtils.TryGetTileSettingItem(settings, out var item)) return;

        var amount = TQLUtils.GetInt(value, 0).ToString(CultureInfo.InvariantCulture);
        // A missing or unknown style falls back to the doober tooltip, whose body is just the
        // amount, such as "x5". Other styles show the item's localized description with the amount
        // filled in.
        if (!Enum.TryParse<TooltipType>(settings.GetValueOrDefault("tooltipStyle") as string, out var style)) style = TooltipType.DooberTooltip;
        AppManager.singleton.TooltipManager.OpenTooltip(style, new()
        {
            HeaderText = item.GetFriendlyName(),
            BodyText = style == TooltipType.DooberTooltip ? $"x{amount}" : AppManager.singleton.LocalizationManager.Localize($"{item.ModelId}_friendly_desc", new Dictionary<string, string> { ["amount"] = amount }),
            IconPath = item.Icon,
            Anchor = tile.GetSceneObject(),
        });
    }

    // ---- Effects on tiles ----

    static void DoTileVFX(List<object?> args)
    {
        TQLUtils.ValidateArgs(args, "TileVFX", typeof(string), typeof(string), typeof(object));
        // Accepts a list or a single tile-like object, which is wrapped in a list so that both
        // take the same path. Anything else shows nothing.
        if (args[2] is List<TileObject> tiles) PlayEffect((string)args[1]!, tiles);
        else if (TileDefinitions.GetTileObject(args[2]) is { } tile) PlayEffect((string)args[1]!, [tile]);
    }

    static void PlayEffect(string name, List<TileObject> tiles)
    {
        // Tiles whose controller is missing or of another type are skipped, and the others still
        // play.
        foreach (var tile in tiles) (tile.GetTileController() as TileController)?.PlayTileVFX(name);
    }
}

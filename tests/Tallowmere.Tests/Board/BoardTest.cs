using System.Numerics;
using Tallowmere.App.Assets;
using Tallowmere.App.Audio;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Progress.Items;
using Tallowmere.Tests.Rules.Runtime;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.Board;

/// <summary>
/// Base for tests of boards with the game's own tiles, in front of a camera. Six columns of cells of 100 units; the frame has room for eight rows.
/// </summary>
public abstract class BoardTest : HeadlessLevel
{
    protected const int Pitch = 100;

    protected BoardTest()
    {
        Templates.AddFrom(typeof(TileController).Assembly);
        TileTemplates.AddPictures();
        Scene.Create("Camera").Add<Camera>();
        Assets = App.AssetManager;
        App.DataDirectories = ["Entities/Effects", "Entities/Items", "Entities/Tilesets"];
        for (var loading = Assets.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
        Tileset = Scene.Find<TilesetController>()!;

        Board.Destroy();   // the board of the base class, which has no views
        Engine.Object.Add<LevelManager>();
        App.AudioManager = AudioCalls;
        App.CollectibleManager = ItemCalls;

        var canvas = Canvas.Make("Canvas").Object;
        var frame = new SceneObject("Frame", canvas);
        var grid = new SceneObject("Grid", frame) { Tag = "Grid" };
        grid.Add<CanvasGroup>();
        var lines = new SceneObject("Lines", grid);
        Grid = grid.Add<GameGridController>(g => (g.xMin, g.xMax, g._lineContainer) = (-300, 300, lines));
        App.UIManager.OverlayViewport = new SceneObject("Overlay", canvas).Transform;
        Scene.Add(canvas);
        Grid.Init(App);
        Grid.Open();
    }

    protected AssetManager Assets { get; }

    protected TilesetController Tileset { get; }

    protected GameGridController Grid { get; }

    protected RecordingAudio AudioCalls { get; } = new();

    protected RecordingCollectibles ItemCalls { get; } = new();

    /// <summary>Starts a level with these rows of letters, which does not end by itself.</summary>
    protected void Lay(string[] rows, params object[] entities) =>
        Start("e_rules_words", rows, new { noHintsDictionary = "plain", initialCounters = new { wordsLeft = 99 }, entities });

    protected void Seconds(double seconds) => Frames((int)Math.Ceiling(seconds * 60) + 1);

    protected TileController ViewOf(int x, int y) => (TileController)State.GetTile(x, y).GetTileController()!;

    /// <summary>The position on the screen of a point of the board.</summary>
    protected Vector2 OnScreen(float x, float y) => Grid.Object.PlaceOnScreen(new(x, y));

    protected Vector2 MiddleOf(int x, int y) => OnScreen(-300 + Pitch * (x + .5f), GameGridController.yMax - Pitch * (y + .5f));

    /// <summary>Records the sounds that the board plays.</summary>
    protected sealed class RecordingAudio : AudioManager
    {
        public List<string> Sounds { get; } = [];

        public List<float> Pitches { get; } = [];

        public override bool PlaySFX(string entityTemplateId, float pitch = 1)
        {
            Sounds.Add(entityTemplateId);
            Pitches.Add(pitch);
            return true;
        }
    }

    /// <summary>Records the items that fly out of the board.</summary>
    protected sealed class RecordingCollectibles : CollectibleItemManager
    {
        public List<string> Items { get; } = [];

        public override void PopItems(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay, IItemFlyOutStyle style) =>
            Items.Add(FormattableString.Invariant($"{delay:0.00}: {string.Join(' ', items!.Select(static i => i.Amount))}{(style is CollectableItemFanStyle ? " fan" : "")}"));
    }
}

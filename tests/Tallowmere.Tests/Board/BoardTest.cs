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

/// <summary>Boards of the game's own tiles before a camera. Six columns of cells of 100 units; the frame has room for eight rows.</summary>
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

        Board.Destroy();   // the one without looks
        Engine.Object.Add<LevelManager>();
        App.AudioManager = Heard;
        App.CollectibleManager = Seen;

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

    protected Speaker Heard { get; } = new();

    protected Sky Seen { get; } = new();

    /// <summary>Starts a level in which nothing ends by itself.</summary>
    protected void Lay(string[] rows, params object[] entities) =>
        Start("e_rules_words", rows, new { noHintsDictionary = "plain", initialCounters = new { wordsLeft = 99 }, entities });

    protected void Seconds(double seconds) => Frames((int)Math.Ceiling(seconds * 60) + 1);

    protected TileController ViewOf(int x, int y) => (TileController)State.GetTile(x, y).GetTileController()!;

    /// <summary>Where a point of the board is seen.</summary>
    protected Vector2 OnScreen(float x, float y) => Grid.Object.PlaceOnScreen(new(x, y));

    protected Vector2 MiddleOf(int x, int y) => OnScreen(-300 + Pitch * (x + .5f), GameGridController.yMax - Pitch * (y + .5f));

    /// <summary>The sounds that the board has asked for.</summary>
    protected sealed class Speaker : AudioManager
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

    /// <summary>The items that have popped out of it.</summary>
    protected sealed class Sky : CollectibleItemManager
    {
        public List<string> Items { get; } = [];

        public override void PopItems(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay, IItemFlyOutStyle style) =>
            Items.Add(FormattableString.Invariant($"{delay:0.00}: {string.Join(' ', items!.Select(static i => i.Amount))}{(style is CollectableItemFanStyle ? " fan" : "")}"));
    }
}

/*
 * Assembles the level screen as a tree of objects and connects its components to each other.
 * GameScreen creates the controller and then calls the helpers, which store what they build in the
 * controller's fields and read there what earlier helpers left. The calls therefore have an order:
 * Board needs the ribbon, BottomBar binds the spell button to the drag selection that Board adds,
 * and Above collects parts of the header, the ribbon and the board for the animations. Board also
 * returns the ground behind the tiles, because the layer it needs is not created until Above runs.
 */
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Levels.Play;

/// <summary>Builds the screen of a level.</summary>
static class GameScreenTemplate
{
    /// <summary>
    /// Height of the tray's lower edge. The tray is 1028 high, so it reaches up to 369, which
    /// leaves 27 below the ribbon, whose lower edge is at 452 - 56 = 396.
    /// </summary>
    const float TrayFoot = -659;

    static readonly Sprite lockDisc = Art.Round(Color.Hex("#8d7ab0"), Color.Hex("#54396f"));

    static readonly Sprite sleepingRow = new(1000, 138, static (canvas, size) =>
        canvas.DrawRect(0, 0, size.Width, size.Height, Brush.Down(0, size.Height, Color.Hex("#1c0f26").WithAlpha(.86f), Color.Hex("#1c0f26").WithAlpha(.5f))));

    [Template("Prefabs/Levels/GameScreen")]
    static SceneObject GameScreen()
    {
        var screen = new SceneObject("GameScreen") { Tag = "GameScreen" };
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        var controller = screen.Add<GameScreenController>(static s => (s.DestroyOnClose, s.OpenType, s.HudVisibility) = (true, OpenTransition.FADE_IN, 0));
        (controller.GameOverController, controller.DebugGameOverPopup) = (Templates.Find(GameOverTemplate.Path), Templates.Find(GameOverTemplate.DebugPath));
        TopBar(screen, controller);
        var lower = screen.Lower("Lower");
        Ribbon(lower, controller);
        var behindTiles = Board(lower, controller);
        BottomBar(lower, controller);
        Above(screen, lower, controller, behindTiles);
        return screen;
    }

    /// <summary>The same screen under its former path.</summary>
    [Template("Prefabs/Levels/LevelScreen")]
    static SceneObject LevelScreen() => GameScreen();

    // ---- Header: the back button, and the counters of the rules ----

    static void TopBar(SceneObject screen, GameScreenController controller)
    {
        var bar = screen.Box("Top", 0, -100, 1080, 120).At(.5f, 1).KeepClear();
        bar.Add<SlidesAway>();
        var face = bar.Box("Back", -456, 0, 108, 112).Show(Art.DuskRound, catches: true);
        face.Box("Arrow", -4, 4, 54, 54).Show(Art.Back, Color.Hex("#ffe2a6"));
        var back = face.Add<BackButtonController>(static b => b.showAds = true);
        face.Press(back, nameof(back.TryQuitToLevelMenu)).Object.Add<AndroidBackButton>();
        face.Add<FocusElement>(static f => f.ElementId = BackButtonController.FocusId);
        HudIconTemplates.SpellbookLiteIcon().Transform.SetParent(bar.Transform, keepPlace: false);

        var row = bar.Box("Panels", 64, 0, 888, 88);
        row.Add<HorizontalLayout>(static l => l.Spacing = new(18, 0));
        controller.ScoreGameModifier = Score(row, controller);
        controller.DepthGameModifier = Depth(row);
        controller.TimerGameModifier = Left(row, controller);
        controller._hudCounters = row.Add<HudCounters>(c => c._counters = [controller.DepthGameModifier.HudCounter!]);
        controller._hudTimerFlyTarget = controller.TimerGameModifier.Transform;

        // A child of the screen and not of the bar, so it does not move with the bar. The
        // controller hides it in OnInit if the debug interface is disabled.
        controller.DebugSkipLevelButton = screen.BigButton("Skip", "Skip", -110, -220, 150, 84, Art.VioletButton).At(1, 1);
        controller.DebugSkipLevelButton.Press(controller, nameof(controller.OnDebugSkipLevelClicked));
    }

    /// <summary>Adds the score and the progress bar for the stars. This panel takes the width that the others leave.</summary>
    static GameModifier Score(SceneObject row, GameScreenController controller)
    {
        var panel = row.Box("Score", 0, 0, 478, 88).Show(Art.Plaque);
        // With both neighbours shown it gets 888 - 194 - 196 - 2 * 18 = 462, not the 478 given
        // above.
        panel.Add<LayoutElement>(static e => e.Stretch = 1);
        var number = panel.Box("Number", 70, 0, 100, 70).At(0, .5f);
        var light = panel.Box("Number's light", 70, 0, 240, 240).At(0, .5f).Show(Art.Glow, Theme.Candle);
        light.Transform.MoveToBack();
        number.ShowText("", 50, Theme.GoldTop);

        // The offsets tie the groove to the panel's edges, 130 from the left to clear the number
        // and 44 from the right, so it grows with the panel. At a width of 462 it is 288 long; its
        // height is 88 - 2 * 30 = 28.
        var groove = panel.Fill("Groove").Show(Art.Groove);
        (groove.Transform.OffsetMin, groove.Transform.OffsetMax) = (new(130, 30), new(-44, -30));
        var filled = groove.Fill("Light").Show(Art.GrooveFill).Get<Picture>()!;
        filled.EndsRound = true;
        // The list is read twice below, for the stars and for the pictures on them. Without ToList
        // the second reading would run the Select again and build three more stars.
        var stars = Enumerable.Range(1, 3).Select(i => groove.Box($"Place {i}", 0, 0, 0, 0).Box($"Star {i}", 0, 0, 60, 60).Show(Things.StoneStar)).ToList();
        controller._stars = groove.Add<StarProgressBar>(way => (way._light, way._stars, way._needs) = (filled,
            [.. stars.Select(static star => star.Get<Picture>()!)], [.. stars.Select(static star => star.Box("Needs", 0, 1, 34, 34).ForPicture())]));
        var counter = Counter(number);
        number.Add<LandingCounter>(score => (score._number, score._stars, score._swelling, score._light) = (counter, controller._stars, number.Transform, light.Get<Picture>()!));
        return panel.Add<GameModifier>(m => (m.Container, m.CounterTextController) = (panel, counter));
    }

    /// <summary>Adds the counter of treasures that were dug out, or of the orb's depth. It is hidden in levels without either.</summary>
    static GameModifier Depth(SceneObject row)
    {
        var panel = row.Box("Depth", 0, 0, 194, 88).Show(Art.Plaque);
        var icon = panel.Box("Icon", 46, 0, 66, 66).At(0, .5f).ForPicture();
        var number = panel.Box("Number", -62, 0, 100, 60).At(1, .5f);
        number.ShowText("", 38, Theme.Cream);
        var light = panel.Box("Light", 0, 0, 300, 300).Show(Art.Glow, Color.Hex("#8ff0dd"));
        light.Transform.MoveToBack();
        // The panel starts hidden, and the controller sets up its modifier just when the ruleset
        // has an entry for Center.
        panel.SetActive(false);
        var counter = Counter(number);
        panel.Add<LandingCounter>(depth => (depth._number, depth._swelling, depth._growth, depth._light) = (counter, panel.Transform, .1f, light.Get<Picture>()!));
        var gems = panel.Add<HudCounter>(c => (c._Id, c._flyTarget) = ("e_item_gem", icon.Transform));   // gems fly here, but the number is a counter of the rules
        return panel.Add<GameModifier>(m => (m.Container, m.Icon, m.CounterTextController, m.HudCounter) = (panel, icon, counter, gems));
    }

    /// <summary>Adds the time or the number of words that are left. Some levels end with a countdown, which replaces the number of words.</summary>
    static GameModifier Left(SceneObject row, GameScreenController controller)
    {
        var panel = row.Box("Left", 0, 0, 196, 88).Show(Art.Plaque);
        var (usual, ending) = (panel.Fill("Usual"), panel.Fill("Last seconds"));
        var (number, unit) = Amount(usual);
        number.Add<TimerPuncher>();
        var (seconds, ofSeconds) = Amount(ending);
        ending.SetActive(false);
        // A second modifier on the same panel. It gets no Container, because the panel as a whole
        // belongs to the modifier that is returned. The controller feeds this one from the entry
        // Ending and the other from Right.
        controller._endingGameModifier = panel.Add<GameModifier>(m => (m.LabelText, m.CounterTextController) = (ofSeconds, Counter(seconds)));
        panel.Add<LastSeconds>(l => (l._words, l._seconds, l._number, l._screen) = (usual, ending, seconds.Transform, controller));
        return panel.Add<GameModifier>(m => (m.Container, m.LabelText, m.CounterTextController) = (panel, unit, Counter(number)));
    }

    static (SceneObject Number, Text Unit) Amount(SceneObject place)
    {
        // Number and unit have fixed positions: a layout would have to measure the number every second.
        var number = place.Box("Number", 84, 0, 78, 70).At(0, .5f);
        // The position now means the right edge, so the number ends at 84. In a panel of 196 the
        // unit starts at 196 - 62 - 41 = 93, which leaves a gap of 9.
        number.Transform.Pivot = new(1, .5f);   // so that it swells away from the unit; the whole panel would swell over the stars
        number.ShowText("", 50, Theme.Cream).Alignment = Alignment.Right;
        var unit = place.Box("Of what", -62, -2, 82, 60).At(1, .5f).ShowText("", 27, Theme.FaintCream, weight: 700);
        unit.Alignment = Alignment.Left;
        return (number, unit);
    }

    /// <summary>
    /// Shared by the score, the depth, the usual number of words or time, and the last seconds. It
    /// sets the colour for a low value but not the threshold itself.
    /// </summary>
    static CounterTextController Counter(SceneObject number) =>
        number.Add<CounterTextController>(static c => (c.LowerThresholdColor, c.BounceOnIncrease, c.IncreaseColor) = (Theme.Ember, false, Theme.Gold));

    // ---- The word ----

    static void Ribbon(SceneObject screen, GameScreenController controller)
    {
        var ribbon = screen.Box("Ribbon", 0, 452, 940, 112).Show(Art.Ribbon, catches: true);
        ribbon.Press(controller, nameof(controller.DropWord)).Dip = 1;
        ribbon.Add<FocusElement>(static f => (f.ElementId, f.PointedEnds) = ("word_ribbon", Art.RibbonPoint));
        // In numbers: the letters end at 240 from the centre, and the points begin at 470 - 140 -
        // 74 = 256.
        const float widest = 480;   // longer words shrink, so that their points do not cover them
        // Three fills lie on the ribbon, one for the default mode and one for each kind of bomb.
        // RefreshForGameMode shows the one whose mode is equal to the current one, so a new mode
        // with no fill of its own would leave the ribbon blank.
        var usual = ribbon.Fill("Word").ShownIn(GameMode.@default);
        var goal = usual.Box("Goal", 0, 0, 800, 90).ShowText("", 46, Theme.FaintBrown, Theme.Serif);
        controller._selectedTray = usual.Box("Letters", 0, 0, widest, 100).ShowText("", 76, Theme.InkBrown, Theme.Serif);
        controller._pointAmount = usual.Box("Worth", -140, 0, 148, 68).At(1, .5f).Show(Art.Pill).ShowText("", 44, Color.White);
        var refused = usual.Box("Refused", 0, 0, widest, 100).ShowText("", 76, Theme.FaintBrown, Theme.Serif);
        controller._ribbon = ribbon.Add<WordRibbon>(r => (r._goal, r._word, r._worth, r._refused) = (goal, controller._selectedTray, controller._pointAmount, refused));

        ShowAdvice("Tap a letter to blow it up", GameMode.bomb);
        ShowAdvice("Tap where it should go off", GameMode.bigbomb);

        void ShowAdvice(string advice, GameMode mode) => ribbon.Fill($"{mode}").ShownIn(mode).Box("Advice", 0, 0, 800, 90).ShowText(advice, 50, Theme.LitBrown, Theme.Serif);
    }

    static SceneObject ShownIn(this SceneObject part, GameMode mode)
    {
        part.Add<GameModeControlledElement>(e => e._gameMode = mode);
        return part;
    }

    // ---- The board ----

    static MomentLayer.Ground Board(SceneObject screen, GameScreenController controller)
    {
        // A box without height that marks the foot. Tray, opening and window have their pivots at
        // the foot, so a change of their height moves just the upper edge.
        var board = screen.Box("Board", 0, TrayFoot, 1024, 0);
        var tray = board.Box("Tray", 0, 0, 1024, 1028).PivotAtFoot().Show(Art.Tray);
        // Leaves an even rim of the tray: (1024 - 1000) / 2 = 12 at the sides, 19 at the foot and
        // 1028 - 19 - 990 = 19 at the top.
        var opening = board.Box("Opening", 0, 19, 1000, 990).PivotAtFoot();
        opening.Add<Mask>(static m => m.Radius = 34);
        var behindTiles = opening.Fill("Behind the tiles").Add<MomentLayer.Ground>(static g => g.CatchesPointer = false);
        var window = opening.Box("Window", 0, 0, 1000, 990).At(.5f, 0).PivotAtFoot();

        var grid = new SceneObject("Grid", window).At(.5f, 0);
        grid.Tag = "Grid";
        var (fading, lines) = (new SceneObject("Fading lines", grid), new SceneObject("Lines", grid));
        // Keeps the two containers out of the grid's layout, which would otherwise place them like
        // its other children.
        foreach (var container in new[] { fading, lines }) container.Add<LayoutElement>(static e => e.IgnoresLayout = true);
        // Hangs from the upper edge and starts with no height, so it is invisible until it is
        // given one. BoardFrame gets it as _shade; the object named Shade is a separate strip, 14
        // high.
        var sleep = opening.Box("Sleep", 0, 0, 1000, 0).At(.5f, 1).Show(sleepingRow);
        sleep.Transform.Pivot = new(.5f, 1);
        opening.Box("Shade", 0, -7, 1000, 14).At(.5f, 1).Show(Art.TrayShade);
        var cells = grid.Add<GameGridController>(g =>
        {
            g.xMin = -483;
            g.xMax = 483;
            g._gridContainer = window;
            g._lineContainer = lines;
            g._fadingLineContainer = fading;
            (g._validColor, g._invalidColor) = (Color.White, Color.Hex("#e8d9c4").WithAlpha(.7f));
        });
        controller._board = board.Add<BoardFrame>(b =>
        {
            b._tray = tray.Transform;
            b._opening = opening.Transform;
            b._window = window.Transform;
            b._shade = sleep.Transform;
            b._ribbon = controller._ribbon.Transform;
            b._grid = cells;
        });
        controller._dragSelection = board.Add<DragSelection>();
        return behindTiles;
    }

    static SceneObject PivotAtFoot(this SceneObject box)
    {
        box.Transform.Pivot = new(.5f, 0);
        return box;
    }

    // ---- Footer: the power-ups, and the button that submits a word ----

    static void BottomBar(SceneObject screen, GameScreenController controller)
    {
        var bar = screen.Box("Bottom", 0, 200, 1080, 240).At(.5f, 0);
        controller._bottomCanvasGroup = bar.Add<CanvasGroup>();
        var row = bar.Box("Power-ups", -224, 0, 576, 180);
        controller._powerupRow = row.Add<PowerupRow>();
        controller._powerupButtonlistController = row.Add<PrefabListController>(static l => l._prefab = Powerup());

        var spell = bar.BigButton("Spell", "Spell", 305, 0, 390, 156);
        controller._spell = spell.Press(controller, nameof(controller.SpellWord));
        // No word is selected at the start. From then on RenderSelectedTileTray sets this whenever
        // the letters, their worth or their validity change.
        controller._spell.Interactable = false;
        controller._spell.Refused.Bind(controller._dragSelection, nameof(DragSelection.ExplainRefusal));
        spell.Add<FocusElement>(static f => (f.ElementId, f.ForwardTouchEvents, f.OverrideSpotlightPadding) = ("spell_button", false, new(16)));
        // Names the same action that SpellWord submits. The two colours are equal, so a valid and
        // an invalid word differ in sound but not in tint.
        spell.Add<GameActionButtonController>(static b =>
        {
            (b.actionName, b.type, b.validColorHex, b.invalidColorHex) = ("spellWord", GameActionButtonController.recolorType.TINT, "ffffff", "ffffff");
            (b.validSfxId, b.invalidSfxId) = ("e_sfx_word", "e_sfx_no_word");
        });
    }

    // ---- In front of everything: animations ----

    static void Above(SceneObject screen, SceneObject lower, GameScreenController controller, MomentLayer.Ground behindTiles)
    {
        var above = screen.Fill("Above");
        var sky = lower.Box("Sky", 0, 630, 0, 0).MoveEdges(80, 80);   // in a tall window there is more room for accepted words
        // Pieces comes before Moments and is therefore drawn behind it. The layer covers the
        // screen, so it must let presses through to the board.
        var pieces = above.Fill("Pieces");
        var layer = above.Fill("Moments").Add<MomentLayer>(static l => l.CatchesPointer = false);
        // The controller and the drag selection share this one instance. Most of its parts come
        // from fields that the earlier helpers filled; the header and the book are looked up below
        // the screen.
        controller._moments = controller._dragSelection._moments = above.Add<LevelMoments>(m =>
        {
            (m._layer, m._pieces, m._sky) = (layer, pieces, sky.Transform);
            (m._ribbon, m._score, m._depth, m._board) = (controller._ribbon, Landing(controller.ScoreGameModifier), Landing(controller.DepthGameModifier), controller._board);
            (m._left, m._header, m._book) = (controller.TimerGameModifier!.CounterTextController!, screen.GetBelow<SlidesAway>()!, screen.GetBelow<SpellbookIcon>()!);
        });
        behindTiles._layer = layer;

        // The search has to begin at the object itself: the depth's counter sits on the panel, the
        // score's on the number inside it.
        static LandingCounter Landing(GameModifier? panel) => panel!.Object.GetBelow<LandingCounter>()!;
    }

    /// <summary>Creates the template of a power-up's button. A locked power-up shows its shape, so that players know what to look forward to.</summary>
    static SceneObject Powerup()
    {
        var button = new SceneObject("Power-up");
        button.Transform.Size = new(152, 158);
        var body = button.Fill("Body");
        // Both views lie on the same spot, and the button's controller gets them as its active and
        // its disabled view. The locked view has an icon label without an amount, since the
        // padlock takes that place, at 54, -52.
        var (active, locked) = (body.Fill("Active"), body.Fill("Locked").Show(Art.Round(Theme.Dim, Theme.DimLow), catches: true));
        active.Add<Picture>();
        var (icon, shape) = (Icon(active), Icon(locked));
        var amount = active.Stock("Amount", 54, -52, 56);
        locked.Box("Lock", 54, -52, 58, 60).Show(lockDisc).Icon("padlock", 0, 2, 32, Theme.Cream);

        var controller = button.Add<PowerupActionButtonController>(p =>
        {
            (p._activeView, p._disabledView, p._body, p._dimColor) = (active, locked, body, Color.Hex("#8f7fa5"));
            p._itemIconLabel = active.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount));
            p._itemIconLabelLocked = locked.Add<ItemIconLabel>(l => l._image = shape);
        });
        button.Press(controller, nameof(controller.OnClick)).Face = active.Get<Picture>();
        controller.FocusElement = button.Add<FocusElement>(static f => (f.ChildAutoOpen, f.ForwardTouchEvents) = (false, false));   // it has no id before it has an item
        return button;
    }

    static Picture Icon(SceneObject view) => view.Box("Icon", 0, 4, 92, 92).ForPicture();
}

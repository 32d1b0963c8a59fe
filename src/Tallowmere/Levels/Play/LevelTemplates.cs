/*
 * Builds the object tree of the play screen in code and hands its parts to the controllers that
 * run them. LevelScreen makes the root and its controller first, because each helper both adds
 * objects and stores them in the controller's fields or ties presses to its methods. Most texts
 * start empty and several sizes and positions are provisional, since the controller sets them once
 * the board is known. The popup for pause and level end is built along with the screen and stays
 * attached to it.
 */
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Levels.Play;

/// <summary>How the level's screen and its popups look.</summary>
static class LevelTemplates
{
    /// <summary>
    /// Height of the board's centre relative to the screen's; negative is lower.
    /// </summary>
    const float TrayY = -145;

    [Template("Prefabs/Levels/LevelScreen")]
    static SceneObject LevelScreen()
    {
        var screen = new SceneObject("LevelScreen") { Tag = "GameScreen" };
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        // DestroyOnClose goes with a screen that is made anew for each level, so its fields need
        // no resetting between levels.
        var controller = screen.Add<LevelScreen>(s => (s.DestroyOnClose, s.OpenType) = (true, OpenTransition.FADE_IN));

        TopBar(screen, controller);
        Ribbon(screen, controller);
        Board(screen, controller);
        BottomBar(screen, controller);
        controller._end = End(screen);
        return screen;
    }

    static void TopBar(SceneObject screen, LevelScreen controller)
    {
        var back = screen.Box("Back", 88, -96, 104, 104).At(0, 1).Show(Art.Glass(52), catches: true);
        back.Icon("pause", 0, 0, 56, Theme.GoldTop);
        // The on-screen button and the Android back key share one object, and so both lead to
        // OnBack, which opens the pause popup.
        back.Press(controller, nameof(controller.OnBack)).Object.Add<AndroidBackButton>();

        var plaque = screen.Box("Progress", -75, -96, 590, 88).At(.5f, 1).Show(Art.Plaque);
        plaque.Box("Groove", 0, 0, 500, 28).Show(Art.Groove);
        var fill = plaque.Box("Fill", 0, 0, 500, 28).Show(Art.GrooveFill);
        controller._progress = fill.Get<Picture>()!;
        // Starts empty; LevelScreen.OnShown raises it with the score.
        controller._progress.FillAmount = 0;
        controller._stars = [.. Enumerable.Range(0, 3).Select(i =>
        {
            // First places at -160, 20 and 200. PlaceStars moves them to the level's thresholds,
            // which works because they are children of the bar and are measured from its middle.
            var place = fill.Box($"Star {i + 1}", -160 + i * 180, 0, 64, 64);
            place.Icon("star", 0, -3, 76, Color.Hex("#2a1740"));
            // Only this front star goes into _stars and is tinted gold when earned. The larger
            // dark one behind it stays as an edge.
            return place.Icon("star", 0, 0, 60, Color.Hex("#6a5287")).Get<Picture>()!;
        })];

        var left = screen.Box("Left", -163, -96, 254, 88).At(1, 1).Show(Art.Plaque);
        controller._left = left.Box("Number", -54, 0, 110, 70).Say("", 50, Theme.Cream);
        controller._leftName = left.Box("Of what", 50, -2, 130, 60).Say("", 30, Theme.FaintCream, weight: 700);
        // The counter's name and lower threshold are left out here, because OnGridSetup picks them
        // by whether the level is timed.
        controller._left.Object.Add<CounterTextController>(c => (c.LowerThresholdColor, c.LowerThresholdSoundETID, c.BounceOnIncrease) = (Theme.Ember, "e_sfx_time_low", false));
        left.Add<TimerPuncher>();
    }

    static void Ribbon(SceneObject screen, LevelScreen controller)
    {
        var ribbon = screen.Box("Ribbon", 0, 452, 940, 112).Show(Art.Ribbon, catches: true);
        // Pressing the ribbon lets go of the whole word.
        ribbon.Press(controller, nameof(controller.DropWord)).Dip = 1;
        // Lies in the same spot as the word. RenderSelectedTileTray shows the goal only while the
        // word is empty, so the two don't overlap.
        controller._goal = ribbon.Box("Goal", 0, 0, 800, 90).Say("", 46, Theme.FaintBrown, Theme.Serif, 600);
        controller._word = ribbon.Box("Word", 0, 0, 600, 100).Say("", 76, Theme.InkBrown, Theme.Serif);
        var pill = ribbon.Box("Worth", -140, 0, 148, 68).At(1, .5f).Show(Art.Pill);
        controller._worth = pill.Fill("Points").Say("", 44, Color.White);
        (controller._worthPill, var hidden) = (pill, false);
        // Hidden until the selected letters form a valid word.
        pill.SetActive(hidden);
    }

    static void Board(SceneObject screen, LevelScreen controller)
    {
        // Tray and opening must stay children of this box: LevelScreen.Shake moves the tray's
        // parent, and the letters have to shake along with the frame.
        var board = screen.Box("Board", 0, TrayY, 1024, 1040);
        controller._tray = board.Box("Tray", 0, 0, 1024, 1028).Show(Art.Tray);
        var opening = board.Box("Opening", 0, 0, 1000, 990);
        // Clips the grid, which matters for boards taller than the seven rows that the opening can
        // show.
        opening.Add<Mask>(m => m.Radius = 34);
        controller._opening = opening;

        var grid = new SceneObject("Grid", opening) { Tag = "Grid" };
        (grid.Transform.AnchorMin, grid.Transform.AnchorMax) = (new(.5f, 1), new(.5f, 1));
        // Hung from the top edge, so the first row keeps its place when OnGridSetup changes the
        // opening's height. The 12 units are half of the 24 that are added there to the height of
        // the rows, which leaves the same margin below.
        grid.Transform.AnchoredPosition = new(0, -GameGridController.yMax - 12);
        var lines = new SceneObject("Lines", grid);
        lines.Add<LayoutElement>().IgnoresLayout = true;
        opening.Box("Shade", 0, -7, 1000, 14).At(.5f, 1).Show(Art.TrayShade);
        // The span from -483 to 483 is 966 units, from which OnGridSetup works out the pitch of
        // the tiles. It leaves 17 units on each side of the opening, which is 1000 wide.
        controller._grid = grid.Add<GameGridController>(g =>
        {
            (g.xMin, g.xMax, g._gridContainer, g._lineContainer) = (-483, 483, opening, lines);
            (g._validColor, g._invalidColor) = (Color.Hex("#fff6cf").WithAlpha(.85f), Color.Hex("#d9903c").WithAlpha(.55f));
        });
    }

    static void BottomBar(SceneObject screen, LevelScreen controller)
    {
        var tray = screen.Box("Power-ups", -210, 215, 560, 180).At(.5f, 0);
        // FillPowerups looks for the buttons below this object, so they have to be added inside
        // it.
        controller._powerups = tray;
        (Color Top, Color Low)[] colors = [(Theme.Violet, Theme.VioletLow), (Theme.Lagoon, Theme.LagoonLow), (Color.Hex("#c77f9b"), Color.Hex("#7b3a57"))];
        // One button per colour pair, at -190, 0 and 190. The number of pairs therefore limits how
        // many power-up items can be shown.
        for (var i = 0; i < colors.Length; i++) Powerup(tray, -190 + i * 190, Art.Round(colors[i].Top, colors[i].Low));

        var spell = screen.BigButton("Spell", "Spell", 314, 215, 372, 146).At(.5f, 0);
        controller._spell = spell.Press(controller, nameof(controller.SpellWord));
        // Not to be pressed until RenderSelectedTileTray finds a valid word.
        controller._spell.Interactable = false;
        spell.Add<FocusElement>(f => (f.ElementId, f.ForwardTouchEvents, f.OverrideSpotlightPadding) = ("spell_button", false, new(16)));
        // The action has the same name as the one SpellWord submits. Both colours are white, so
        // the tint does not tell a valid word from an invalid one; the sounds differ.
        spell.Add<GameActionButtonController>(b =>
        {
            (b.actionName, b.type, b.validColorHex, b.invalidColorHex) = ("spellWord", GameActionButtonController.recolorType.TINT, "ffffff", "ffffff");
            (b.validSfxId, b.invalidSfxId) = ("e_sfx_word", "e_sfx_no_word");
        });
    }

    /// <summary>
    /// Builds one helper button with two faces in the same place, one for use and one with a
    /// padlock. No item is known yet: FillPowerups later calls Setup or SetupLocked on the
    /// controller, which holds both faces.
    /// </summary>
    static void Powerup(SceneObject tray, float x, Sprite face)
    {
        var button = tray.Box("Power-up", x, 0, 152, 158);
        var body = button.Fill("Body");
        var active = body.Fill("Active").Show(face, catches: true);
        var icon = active.Box("Icon", 0, 4, 92, 92);
        // Lets presses through to the face behind it, which catches them.
        icon.Add<Picture>(p => (p.KeepsAspect, p.CatchesPointer) = (true, false));
        var badge = active.Box("Badge", 54, -56, 54, 54).Show(Art.Badge);
        var amount = badge.Fill("Amount").Say("", 34, Theme.InkBrown);
        var locked = body.Fill("Locked").Show(Art.Round(Theme.Dim, Theme.DimLow));
        locked.Icon("padlock", 0, 4, 72, Theme.FaintCream.WithAlpha(.7f));

        var controller = button.Add<PowerupActionButtonController>(p =>
        {
            (p._activeView, p._disabledView, p._body) = (active, locked, body);
            // The picture and the amount are both still empty here and get their content through
            // this label.
            p._itemIconLabel = active.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon.Get<Picture>(), amount));
        });
        button.Press(controller, nameof(controller.OnClick)).Face = active.Get<Picture>();
        controller.FocusElement = button.Add<FocusElement>(f => (f.ChildAutoOpen, f.ForwardTouchEvents) = (false, false));   // it has no id before it has an item
    }

    static EndPopup End(SceneObject screen)
    {
        // The sheet is the surface that holds the popup's parts, while the controller belongs to
        // the whole popup.
        var controller = PopupFrame.Popup<EndPopup>("End", 860, 900, out var sheet);
        // Made a child of the screen and not destroyed on closing, because LevelScreen keeps it in
        // _end and opens the same popup for each pause and again at the end.
        controller.Transform.SetParent(screen.Transform, keepPlace: false);
        (controller.DestroyOnClose, controller.ChildAutoOpen) = (false, false);

        controller._title = sheet.Box("Title", 0, 330, 760, 120).Say("", 78, Theme.InkBrown, Theme.Serif);
        // The middle star stands out: it is 210 in size at height 170, its neighbours 170 at
        // height 140. They lie at -210, 0 and 210.
        controller._stars = [.. Enumerable.Range(0, 3).Select(i =>
            sheet.Icon("star", -210 + i * 210, i == 1 ? 170 : 140, i == 1 ? 210 : 170, Theme.ParchmentEdge.WithAlpha(.3f)).Get<Picture>()!)];
        controller._score = sheet.Box("Score", 0, -25, 760, 120).Say("", 100, Theme.LitBrown, Theme.Serif);
        controller._line = sheet.Box("Line", 0, -125, 740, 60).Say("", 38, Theme.FaintBrown, weight: 700);
        var on = sheet.BigButton("On", "Next", 0, -300, 440, 150);
        // The label is handed over separately from the button, so that the popup can change the
        // word without searching for it.
        controller._onWord = on.GetBelow<Text>()!;
        on.Press(controller, nameof(controller.OnGoOn));
        controller._back = sheet.BigButton("Again", "Start again", 0, -530, 400, 120, Art.VioletButton);
        controller._back.Press(controller, nameof(controller.OnAgain));
        // The back key goes on with the level through this child, while a press on the button
        // itself starts again.
        controller._back.Fill("Resume").Press(controller, nameof(controller.OnGoOn)).Object.Add<AndroidBackButton>();   // for the key alone
        return controller;
    }
}

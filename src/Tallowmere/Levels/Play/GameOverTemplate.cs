/*
 * Builds in code the popup at a level's end, a second popup with which a developer ends a level,
 * and the component that turns a press into a skip. GameOver adds the controller first, and the
 * helpers then build their parts and store them in its fields. Parts that depend on the outcome
 * are returned instead and gathered in a StateSwitch with the states Won and Lost, so that the
 * rest of the layout is shared. Heading has to run before Results, because Results completes the
 * modifier that Heading creates.
 */
using Tallowmere.Leaderboards;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.Levels.Play;

/// <summary>Builds the popup at the end of a level. Its parts have the same places after a win and after a loss.</summary>
static class GameOverTemplate
{
    public const string Path = "Prefabs/Levels/GameOver", DebugPath = "Prefabs/Levels/DebugGameOver";

    static readonly Sprite moonCloth = Art.Cloth(Color.Hex("#6f80c8"), Color.Hex("#38458c")), paleChip = Marks.ChipOf(Color.Hex("#fffaf0"), Color.Hex("#f6e2b8"));
    /// <summary>
    /// Left, middle and right, measured from the centre of the panel. The wisps of smoke derive
    /// their places from the same table, so a moved star takes its smoke along.
    /// </summary>
    static readonly (float X, float Y, float Size, float Turn)[] starPlaces = [(-258, 446, 216, 14), (0, 520, 286, 0), (258, 446, 216, -14)];

    [Template(Path)]
    static SceneObject GameOver()
    {
        var popup = new SceneObject("GameOver");
        popup.Transform.Stretch();
        popup.Add<CanvasGroup>();
        var controller = popup.Add<GameOverController>(p =>
        {
            p.DestroyOnClose = true;
            p.HudVisibility = HudVisibilityOptions.Top;
            p.filled = Things.Star;
            p.winFont = Theme.Serif;
            p.failFont = Theme.Serif;
        });
        var light = popup.Fill("Light");
        controller._light = light.Add<CanvasGroup>(static g => g.Alpha = 0);
        var (candlelight, moonlight) = (Candlelight(light), Moonlight(light));

        // Starts out of view: with its centre at -2000 and a height of 1920 its upper edge is at
        // -1040, below the lower edge at -960 of a view of the same height.
        var panel = popup.Box("Panel", 0, -2000, 1080, 1920);
        panel.Add<CanvasGroup>(static g => g.Interactable = false);   // else the back key would press a button that is not visible yet
        controller.Panel = panel;
        var sheet = panel.Box("Sheet", 0, -30, 960, 940).Show(Art.Sheet, catches: true);
        var smoke = panel.Fill("Smoke");
        // Each wisp stands above its star, the outer two also a little further out. For the left
        // one X is -258 * 1.08 = -278.64 and Y is 446 + 216 * .42 + 80 = 616.72. The phase also
        // comes from X, so that the three do not sway in step.
        foreach (var (x, y, size, _) in starPlaces) smoke.Box("Wisp", x * 1.08f, y + size * .42f + 80, 60, 160).Show(LevelEndArt.Smoke).Add<Sway>(s => (s.Turn, s.Seconds, s.Phase) = (3, 5, x * .01f));

        var (violet, blue) = Heading(panel, controller);
        controller.stars = [.. starPlaces.Select(at =>
        {
            var star = panel.Box("Star", at.X, at.Y, at.Size, at.Size).Show(Things.StoneStar);
            star.Transform.LocalAngle = at.Turn;
            return star;
        })];
        var needed = Results(sheet, controller);
        OkButton(sheet, controller);
        controller._leaderboardShelfController = LeaderboardShelfTemplate.Shelf(panel);
        controller._outcome = popup.Add<StateSwitch>(s => s._states = [new("Won", candlelight, violet), new("Lost", moonlight, blue, smoke, needed)]);
        // Added last, this area lies in front of the panel and receives a press before the button
        // can. Its picture is clear, since it has to be hit but not seen.
        var anywhere = popup.Fill("Anywhere");
        anywhere.Add<Picture>(static p => p.Tint = Color.Clear);
        anywhere.Add<FillsView>();
        anywhere.Add<SkipOnPress>(i => i._sheet = controller);
        controller._skipArea = anywhere;
        return popup;
    }

    // ---- Backgrounds ----

    static SceneObject Candlelight(SceneObject parent)
    {
        var light = parent.Fill("Candlelight");
        Backdrop(light, "Dusk").Show(LevelEndArt.Candlelight, catches: true);
        // The fixed seed gives the same sparks each time. Sizes run through 40, 60, 80 and 100, X
        // lies from -360 to 359 and Y from 430 to 729. The phase is drawn before the position, so
        // another order of the calls would move the sparks.
        var random = new Random(8);
        for (var i = 0; i < 16; i++)
        {
            var (size, phase) = (40 + i % 4 * 20, random.NextSingle());
            light.Box("Spark", -360 + random.Next(720), 430 + random.Next(300), size, size).Show(Art.Spark).Add<Sway>(s => (s.Reach, s.Seconds, s.Phase) = (new(26, 34), 5, phase));
        }
        return light;
    }

    static SceneObject Moonlight(SceneObject parent)
    {
        var light = parent.Fill("Moonlight");
        Backdrop(light, "Night").Show(LevelEndArt.Moonlight, catches: true);
        return light;
    }

    static SceneObject Backdrop(SceneObject parent, string name)
    {
        var backdrop = parent.Fill(name);
        backdrop.Add<FillsView>(static f => f.KeepsPlace = true);
        return backdrop;
    }

    // ---- The sheet ----

    /// <summary>Adds the heading. The ruleset of the level can replace its text.</summary>
    static (SceneObject Violet, SceneObject Blue) Heading(SceneObject panel, GameOverController controller)
    {
        var band = panel.Box("Heading", 0, 280, 780, 128);
        var (violet, blue) = (band.Fill("Violet").Show(Art.Banner), band.Fill("Blue").Show(moonCloth));
        controller.completeText = band.Box("Text", 0, 2, 700, 116).ShowText("The level is over", 72, Theme.Cream, Theme.Serif);
        controller.completeText.Relief = Theme.Shadow.WithAlpha(.4f);
        controller._failureHeaderGameModifier = band.Add<GameModifier>(m => m.LabelText = controller.completeText);
        return (violet, blue);
    }

    /// <summary>Adds the results. Returns the part that is shown only after a loss: what was needed to win.</summary>
    static SceneObject Results(SceneObject sheet, GameOverController controller)
    {
        controller.levelText = sheet.Chip("Level", "", 0, 193, 220, face: paleChip, ink: Theme.InkBrown, height: 62);
        controller.scoreValue = sheet.Box("Score", 0, 62, 700, 250);
        controller.scoreValue.ShowText("", 170, Theme.InkBrown, Theme.Serif);
        // Chip returns its text, and the parent of the text's object is the chip. Turning and
        // hiding the parent therefore takes the paper and the words together.
        var best = sheet.Chip("Best", "New best", 304, 152, 270, "crown", Marks.ChipOf(Theme.Sage, Theme.SageLow), Color.White, 60).Object.Parent!;
        best.Transform.LocalAngle = -6;
        best.SetActive(false);
        controller.personalBest = best;
        var needed = sheet.Chip("Needed", "", 305, 62, 250, face: paleChip, ink: Theme.InkBrown, height: 60);
        controller._failureHeaderGameModifier!.CounterText = needed;

        var row = sheet.Box("Cards", 0, -120, 860, 156);
        // The two cards fill the row exactly: 300 + 24 + 536 = 860.
        row.Add<HorizontalLayout>(static l => (l.Spacing, l.Alignment) = (new(24, 0), Alignment.Center));
        var (time, timeName) = Card(row, "Time", "Time left", 300);
        (controller.timeValue, controller.bestWordValue) = (time.Object, Card(row, "Best word", "Best word", 536).Value.Object);
        controller._timeGameModifier = time.Object.Parent!.Add<GameModifier>(m => (m.Container, m.CounterText, m.LabelText) = (time.Object.Parent, time, timeName));
        return needed.Object.Parent!;
    }

    static (Text Value, Text Name) Card(SceneObject row, string name, string says, float width)
    {
        var card = row.Box(name, 0, 0, width, 156).Show(Cards.Plain);
        var label = card.Box("Name", 0, 38, width - 30, 48).ShowText(says, 32, Theme.FaintBrown, weight: 700);
        return (card.Box("Value", 0, -22, width - 36, 84).ShowText("", 66, Theme.InkBrown, Theme.Serif), label);
    }

    /// <summary>Adds the button that returns to the map.</summary>
    static void OkButton(SceneObject sheet, GameOverController controller)
    {
        var ok = sheet.BigButton("OK", "OK", 0, -332, 580, 184);
        Shine.On(ok);
        // The back key and the enter key act through this same button, so what blocks the button
        // blocks the keys too.
        var back = ok.Add<BackButtonController>(static b => b.showAds = true);
        ok.Press(back, nameof(back.ReturnToLevelMenu)).Object.Add<AndroidBackButton>();
        ok.Add<EnterButton>();
        controller.continueButton = ok;
    }

    // ---- For developers ----

    [Template(DebugPath)]
    static SceneObject DebugGameOver()
    {
        var popup = PopupFrame.Popup<DebugGameOverPopup>("DebugGameOver", 720, 820, out var sheet);
        popup.CloseButton();
        sheet.Ribbon("End the level");
        // The two arrays run in parallel: the label and the method at one index belong together,
        // so a new entry goes into both at the same place. The buttons stand 165 apart, at Y 230,
        // 65, -100 and -265, and the last one, for a loss, is violet.
        string[] operations = [nameof(popup.OnWin3Stars), nameof(popup.OnWin2Stars), nameof(popup.OnWin1Stars), nameof(popup.OnLoss)], words = ["3 stars", "2 stars", "1 star", "Lose"];
        for (var i = 0; i < words.Length; i++)
            sheet.BigButton(words[i], words[i], 0, 230 - i * 165, 480, 136, i < 3 ? Art.PaperButton : Art.VioletButton).Press(popup, operations[i]);
        return popup.Object;
    }
}

/// <summary>
/// Skips the final animation of a won level when the player presses anywhere. Presses in the first moments are ignored, because they may still be meant
/// for the board.
/// </summary>
sealed class SkipOnPress : Component, IPointerDown
{
    const float IgnoredSeconds = .6f;

    [Cloned] internal GameOverController _sheet = null!;
    /// <summary>
    /// Seconds since the component began to update, summed from the frames in OnUpdate. A press at
    /// .5 does nothing; one at .6 or later reaches the controller.
    /// </summary>
    float age;

    public void OnPointerDown(PointerEvent e)
    {
        if (age >= IgnoredSeconds) _sheet.SkipAnimation();
    }

    protected override void OnUpdate() => age += Scene.Clock.Delta;
}

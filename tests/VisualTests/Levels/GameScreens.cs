/*
 * Shows game screens by starting one level after another in the same scene, and plays bombs
 * through to the end of a level. GameScreens and ChapterBackgrounds switch levels with Begin,
 * which closes the running level first; Bombs stays in one level, where each step builds on the
 * board and the selection left by the step before.
 */
namespace VisualTests.Levels;

/// <summary>The game screen of each kind of level.</summary>
public sealed class GameScreens() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        Step("words", () => Drag(lifts: true, Find("TREASON")), 1.2);
        Step("a clock", () => Begin("e_level_104"), 1.6);
        Step("treasures", () => Begin("e_level_105"), 1.6);
        Step("an orb", () => Begin("e_level_107"), 1.6);
        Step("straight lines", () => Begin("e_level_202"), 1.6);
        Step("how a power-up is unlocked", () => PressHelper(0), .5);
        Step("how the last power-up is unlocked", () => PressHelper(4), .5);
    }
}

/// <summary>Both kinds of bombs: selected, and exploding.</summary>
public sealed class Bombs() : LevelScene("e_level_205")
{
    protected override void Furnish()
    {
        base.Furnish();
        // The base method has to run first, as it resets the player and enters the game. This call
        // then restarts the level with three of each power-up, enough for the two bombs and the
        // one big bomb that explode below.
        BeginWith("e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag", "e_item_bomb", "e_item_big_bomb");
    }

    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("bomb selected", () => PressHelper(3), .5);
        // A drag over a single cell is a tap: the pointer is pressed and lifted on the same tile,
        // with a frame after each.
        Step("bomb explodes", () => Drag(lifts: true, (3, 1)), .12);
        Step("smoke", () => { }, .3);
        Step("the orb has fallen", () => { }, 1.5);
        Step("big bomb selected", () => PressHelper(4), .5);
        Step("big bomb explodes", () => Drag(lifts: true, (3, 4)), .12);
        Step("tiles are gone", () => { }, 1.5);
        Step("bomb selected again", () => PressHelper(3), .6);
        // Pressing the button of the selected bomb a second time drops the selection, so no tile
        // is touched.
        Step("bomb cancelled", () => PressHelper(3), .5);
        Step("no words left", () => State.setCounter("level.wordsLeft", 0), 4.2);
        Step("bomb selected in the last seconds", () => PressHelper(3), .5);
        Step("it explodes", () => Drag(lifts: true, (1, 4)), .6);
        Step("level over", () => { }, 11);
    }
}

/// <summary>A level of each chapter with the background of that chapter, in windows of different sizes.</summary>
public sealed class ChapterBackgrounds() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        foreach (var (width, height) in new[] { (1080, 1920), (1080, 2400), (1920, 1080) })
            foreach (var level in new[] { "e_level_102", "e_level_202", "e_level_302" })
                Step($"{level} {width} {height}", () =>
                {
                    // The size is set before the level starts, so the level opens in the window it
                    // is shown in.
                    Scene.ScreenSize = new(width, height);
                    Begin(level);
                }, 1.2);
    }
}

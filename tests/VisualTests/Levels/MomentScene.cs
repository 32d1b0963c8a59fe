using Tallowmere.App;
using Tallowmere.Levels;

namespace VisualTests.Levels;

/// <summary>Base class of the scenes that show a moment of a level (an animated reaction). Each picture shows it at an exact time after its start.</summary>
/// <param name="level">The id of the level.</param>
/// <param name="rows">The letters of its board.</param>
public abstract class MomentScene(string level, params string[] rows) : LevelScene(level)
{
    const float FrameLength = 1000 / 60f;
    float shown;

    /// <summary>The letters of a board that has words of many lengths.</summary>
    protected static readonly string[] Words = ["SPELBOK", "CHANMIT", "OREDALE", "GALLOWE", "FLAMESU", "YNGIWIP", "EMBERCK"];

    protected override void Change(Level record)
    {
        record.gridLayout = new string[rows.Length, rows[0].Length];
        for (var row = 0; row < rows.Length; row++)
            for (var column = 0; column < rows[row].Length; column++) record.gridLayout[row, column] = rows[row][column].ToString();
        foreach (var goal in new[] { "threeStars", "allTreasures" }) record.InitCounters.Remove(goal);   // no word ends the level
        record.InitCounters["levelScore"] = 34;
    }

    /// <summary>Adds a step that starts a moment, and shows it after some milliseconds. The action has to run one frame after it has started the moment.</summary>
    protected void Begin(string name, float milliseconds, Action action)
    {
        Step($"{name} {milliseconds}", action, Wait(0, milliseconds));
        shown = milliseconds;
    }

    /// <summary>Adds a step that shows the same moment later, this number of milliseconds after its start.</summary>
    protected void Then(float milliseconds, Action? action = null)
    {
        Step($"after {milliseconds}", action ?? (static () => { }), Wait(shown, milliseconds));
        shown = milliseconds;
    }

    /// <summary>Taps cells one after the other.</summary>
    protected void Tap(params (int X, int Y)[] cells)
    {
        foreach (var cell in cells) Drag(lifts: true, cell);
    }

    /// <summary>Drags the finger, which is still down, over more cells.</summary>
    protected void DragOn(params (int X, int Y)[] cells)
    {
        foreach (var cell in cells)
        {
            Scene.Input.MovePointer(LevelTouches.ScreenPlace(cell));
            Frame();
        }
    }

    /// <summary>Returns the seconds that a step has to last, so that its picture is taken at a time in milliseconds, if the last one was taken at another.</summary>
    static float Wait(float from, float to)
    {
        var frames = MathF.Round(to / FrameLength) - MathF.Round(from / FrameLength) - (from == 0 ? 1 : 0);
        return Math.Max(0, (frames - 2.5f) * FrameLength / 1000);   // each step lasts two frames longer than its time
    }
}

/// <summary>A word of six letters is accepted: its tiles flash, and it burns above the board until it flies to the score.</summary>
public sealed class AWordIsAccepted() : MomentScene("e_level_102", Words)
{
    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("FLAMES")), 1);
        Begin("spelled", 80, () => Press("Spell"));
        Then(170);
        Then(300);
        Then(520, () => Tap((5, 3)));
        Then(620);
        Then(700);
        Then(1500);
        Step("wide window", () => Scene.ScreenSize = new(1920, 1080), 1);
        Step("word selected in a wide window", () => Drag(lifts: true, Find("FLAME")), 1);
        Begin("spelled in a wide window", 120, () => Press("Spell"));   // sparks fly beyond the board's edge
        Then(200);
        Then(300);
        Then(400);
        Then(500);
    }
}

/// <summary>A word of eight letters is accepted, and the whole board lights up.</summary>
public sealed class ALongWord() : MomentScene("e_level_102", Words)
{
    protected override void Build()
    {
        Step("word selected", () => Tap((0, 1), (1, 1), (2, 1), (3, 1), (3, 2), (3, 3), (2, 2), (1, 2)), 1);
        Begin("spelled", 150, () => Press("Spell"));
        Then(340);
        Then(560);
        Then(700);
        Then(860);
        Then(1000);
        Step("the longest word", () => Tap((0, 0), (1, 0), (2, 0), (3, 0), (5, 2), (4, 0), (5, 0), (0, 2), (6, 0), (5, 4)), 1);
        Begin("spelled again", 40, () => Press("Spell"));
    }
}

/// <summary>Words of four and three letters, in a level whose tiles break.</summary>
public sealed class ShortWords() : MomentScene("e_level_105", "HOMELED", "OLANTGE", "TEASERS", "SUN$GUP", "BWICKHS", "MOOALIT", "CANDLES")
{
    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("WICK")), 1);
        Begin("spelled", 70, () => Press("Spell"));
        Then(120);
        Then(180);
        Then(280);
        Then(480);
        Step("a short word selected", () => Drag(lifts: true, Find("TEA")), 2);
        Begin("spelled again", 60, () => Press("Spell"));
        Then(140);
        Then(230);
        Then(380);
        Then(460);
    }
}

/// <summary>The selected letters are no word.</summary>
public sealed class NoWord() : MomentScene("e_level_102", Words)
{
    protected override void Build()
    {
        Step("letters that are a word", () => Drag(lifts: false, (1, 1), (2, 2), (1, 2)), 1);
        Step("letters that are no word", () => DragOn((2, 3), (3, 3)), 1);
        Begin("let go", 45, () => { Scene.Input.ReleasePointer(Scene.Input.PointerPosition); Frame(); });
        Then(120);
        Then(200);
        Then(330);
        Then(700);
    }
}

/// <summary>A gem falls through three gaps, and leaves its tile at the bottom.</summary>
public sealed class ATreasureFalls() : MomentScene("e_level_105", "OLANTGE", "TEASERS", "SUN$GUP", "BWICKHS", "MOO-LIT", "CAN-LES")
{
    protected override void Change(Level record)
    {
        base.Change(record);
        (record.InitCounters["treasures"], record.InitCounters["allTreasures"]) = (1, 3);
    }

    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("WICK")), 1);
        Begin("spelled", 180, () => Press("Spell"));
        Then(900);
        Then(1700);
        Then(2180);
        Then(2260);
        Then(2500);
        Then(3280);
        Then(3560);
        Then(4000);
    }
}

/// <summary>Two gems that lie side by side are dug out with one word.</summary>
public sealed class TwoTreasuresFall() : MomentScene("e_level_105", "OLANTGE", "TEASERS", "SUN$$UP", "BWICKHS", "MOO--IT", "CAN--ES")
{
    protected override void Change(Level record)
    {
        base.Change(record);
        record.InitCounters["allTreasures"] = 5;
    }

    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("WICK")), 1);
        Begin("spelled", 2500, () => Press("Spell"));
        Then(2800);
        Then(3000);
        Then(3280);
        Then(3400);
    }
}

/// <summary>The word that wins a level: the board lights up, and unused words fly to the score.</summary>
public sealed class TheLastWord() : MomentScene("e_level_102", Words)
{
    protected override void Change(Level record)
    {
        base.Change(record);
        (record.InitCounters["threeStars"], record.InitCounters["wordsLeft"]) = (40, 4);
    }

    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("FLAME")), 1);
        Begin("spelled", 260, () => Press("Spell"));
        Then(400);
        Then(540);
        Then(700);
        Then(800);
        Then(1060);
        Then(1450);
        Then(1800);
        Then(2900);
        Then(4200);
    }
}

/// <summary>The last word of a lost level: it reaches the score before the header slides away.</summary>
public sealed class LastWordOfALostLevel() : MomentScene("e_level_102", Words)
{
    protected override void Change(Level record)
    {
        base.Change(record);
        (record.InitCounters["oneStar"], record.InitCounters["wordsLeft"]) = (500, 1);
    }

    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("FLAME")), 1);
        Begin("spelled", 260, () => Press("Spell"));
        Then(540);
        Then(600);
        Then(700);
        Then(1000);
        Then(1300);
        Then(2600);
    }
}

/// <summary>The orb reaches the bottom, which wins the level.</summary>
public sealed class OrbReachesTheBottom() : MomentScene("e_level_107", "OLANTGE", "TEASERS", "SUN1GUP", "BWICKHS", "MOO-LIT")
{
    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("WICK")), 1);
        Begin("spelled", 900, () => Press("Spell"));
        Then(1500);
        Then(1800);
        Then(2000);
        Then(2200);
        Then(2400);
        Then(2600);
        Then(2800);
        Then(3000);
    }
}

/// <summary>Short texts above the board: a word for the spellbook, a word that was spelled before, and locked power-ups.</summary>
public sealed class ShortTexts() : MomentScene("e_level_102", Words)
{
    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("FLAME")), 1);
        Begin("spelled", 690, () => Press("Spell"));
        Then(740);
        Then(900);
        Then(2300);
        Then(2500);
        Then(2600);
        Then(2700);
        Begin("the same word again", 200, () => Drag(lifts: true, Find("FLAME")));
        Then(800);
        Begin("locked power-up", 60, () => Press("Power-up"));
        Then(800);
        Step("a long text", () => AppManager.singleton.UIManager.ShowFlyoutText("Complete more levels to unlock new powerups!", Helper(2))?.SetIcon("padlock"), .5);
    }
}

/// <summary>A word is accepted while a short text is shown above the board. The text makes room for it.</summary>
public sealed class AWordEndsAText() : MomentScene("e_level_102", Words)
{
    protected override void Build()
    {
        Step("word selected", () => Drag(lifts: true, Find("FLAME")), 1);
        Begin("spelled", 1000, () => Press("Spell"));
        Step("the next word selected", () => Drag(lifts: true, Find("GALL")));
        Begin("spelled", 60, () => Press("Spell"));
        Then(120);
        Then(200);
        Then(300);
    }
}

/// <summary>A word and short texts above a board that has scrolled, where there is less space.</summary>
public sealed class TextsAboveScrolledBoard() : LevelScene("e_level_107")
{
    protected override void Build()
    {
        Step("the orb falls", () => { for (var y = 1; y < 6; y++) State.removeTile(3, y); }, 5);
        Step("word selected", () => Drag(lifts: true, Find("RAT")), 1);
        Step("spelled", () => Press("Spell"), .3);
        Step("a text", () => PressHelper(2), 1);
        Step("about the spellbook", () => AppManager.singleton.WordCollectionManager.ShowWordCompleteFlyoutText(), 1);
    }
}

/// <summary>A hint: its light hops from letter to letter, and stays until a word is spelled.</summary>
public sealed class AHintStays() : MomentScene("e_level_102", Words)
{
    protected override void Furnish()
    {
        base.Furnish();
        BeginWith("e_item_hint", "e_item_tile_score_multiplier");
    }

    protected override void Build()
    {
        Step("start", () => { }, 1);
        Begin("shown", 500, () => { Engine.submitAction("useHint", Helper(0)); Frame(); });
        Then(1760);
        Then(6200);
        Then(9_900);
        Then(60_000, () => Drag(lifts: true, Find("ALE")));
        Then(60_200, () => Press("Spell"));
        Then(61_000);
    }
}

/// <summary>The flask: fireflies leave it, and each makes a letter worth more.</summary>
public sealed class TheFlaskMultiplies() : MomentScene("e_level_102", Words)
{
    protected override void Furnish()
    {
        base.Furnish();
        BeginWith("e_item_hint", "e_item_tile_score_multiplier");
    }

    protected override void Build()
    {
        Step("start", () => { }, 1);
        Begin("used", 90, () => { Multiply(2, (5, 4), (2, 5), (4, 3)); Frame(); });
        Then(560);
        Then(1030);
        Then(1090);
        Then(1160);
        Then(1700);
        Step("the letters of a word", () => { Multiply(3, (1, 4)); Multiply(2, (3, 4)); }, 3);
        Step("word selected again", () => Drag(lifts: true, Find("FLAMES")), 1);
        Begin("spelled", 130, () => Press("Spell"));
        Then(300);
    }

    void Multiply(int factor, params (int X, int Y)[] cells)
    {
        foreach (var (x, y) in cells) State.GetTile(x, y).SetMultiplier(factor, Helper(1));
    }
}

/// <summary>Words of all lengths above a board that has scrolled, where there is less room between the header and the ribbon.</summary>
public sealed class WordsAboveAScrolledBoard() : MomentScene("e_level_107", "HOM1LED", "OLANTGE", "SPELBOK", "CHANMIT", "OREDALE", "GALLOWE", "FLAMESU", "YNGIWIP", "EMBERCK")
{
    protected override void Build()
    {
        Step("the orb falls", () => { for (var y = 1; y < 5; y++) State.removeTile(3, y); }, 5);
        Step("a short word selected", () => Tap((2, 7), (3, 7), (1, 7)), 1);
        Begin("spelled", 300, () => Press("Spell"));
        Step("word selected", () => Tap((0, 6), (1, 6), (2, 6), (3, 6), (4, 6), (5, 6)), 3);
        Begin("spelled", 300, () => Press("Spell"));
        Step("a long word selected", () => Tap((0, 3), (1, 3), (2, 3), (1, 2), (4, 1), (6, 1), (1, 4), (0, 2)), 3);
        Begin("spelled", 340, () => Press("Spell"));
        Then(560);
        Then(700);
        Then(860);
        Then(1000);
    }
}

using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>What a new player sees first: the way to a first word.</summary>
public sealed class FirstWord() : LevelScene("e_level_101", isLed: true)
{
    protected override void Build()
    {
        Step("begin", () => { }, 1);
        Step("a line", () => { }, 1.2);
        Step("press spell", () => Drag(lifts: true, Find("CAN")), 1);
        Step("it counts", () => Press("Spell"), .4);
        Step("the corner", () => { }, 1.5);
        Step("on the way", () => Drag(lifts: false, Find("CAND")), .1);
        Step("on their own", () => Drag(lifts: true, Find("CANDLE")), .6);
    }
}

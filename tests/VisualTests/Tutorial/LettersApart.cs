using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>The tutorial that explains that the letters of a word need not touch each other.</summary>
public sealed class LettersApart() : LevelScene("e_level_102", showsTutorials: true)
{
    protected override void Build()
    {
        Step("begin", () => { }, 1);
        Step("S", () => { }, 1.2);
        Step("a wrong letter", () => Drag(lifts: true, (3, 3)), .1);
        Step("T", () => Drag(lifts: true, (0, 0)), 1);
        Step("A", () => Drag(lifts: true, (1, 2)), 1);
        Step("R", () => Drag(lifts: true, (4, 1)), 1);
        Step("Spell", () => Drag(lifts: true, (2, 4)), 1);
        Step("the word is scored", () => Press("Spell"), .3);
        Step("tutorial over", () => { }, 1);
    }
}

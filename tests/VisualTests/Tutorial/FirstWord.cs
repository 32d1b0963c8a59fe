/*
 * Plays the first tutorial as a new player would, spelling one word and then selecting a second.
 * The steps follow the tutorial's order, with pauses for its explanations.
 */
using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>The first tutorial, in which new players spell a word.</summary>
public sealed class FirstWord() : LevelScene("e_level_101", showsTutorials: true)
{
    protected override void Build()
    {
        Step("begin", () => { }, 1);
        Step("the first word is shown", () => { }, 1.2);
        Step("press spell", () => Drag(lifts: true, Find("CAN")), 1);
        Step("the word is scored", () => Press("Spell"), .4);
        Step("the second word is shown", () => { }, 1.5);
        // The finger stays down here, and the next drag completes the word.
        Step("second word, half selected", () => Drag(lifts: false, Find("CAND")), .1);
        Step("second word selected", () => Drag(lifts: true, Find("CANDLE")), .6);
    }
}

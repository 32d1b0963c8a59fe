using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>How players get to know the wand.</summary>
public sealed class FirstHint() : LevelScene("e_level_103", isLed: true)
{
    protected override void Build()
    {
        var finger = Finger.In(Scene);
        Step("begin", () => { }, 1);
        Step("the wand", () => { }, 2);
        Step("it is waved", () => finger.Tap(Helper(0)), 1.5);
    }
}

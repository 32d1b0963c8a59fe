using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>The tutorial that explains the wand, which gives hints.</summary>
public sealed class FirstHint() : LevelScene("e_level_103", showsTutorials: true)
{
    protected override void Build()
    {
        var finger = Finger.In(Scene);
        Step("begin", () => { }, 1);
        Step("the wand", () => { }, 2);
        Step("the wand is used", () => finger.Tap(Helper(0)), 1.5);
    }
}

using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>The tutorial that explains the firefly flask, which makes letters worth more.</summary>
public sealed class FirstFlask() : LevelScene("e_level_106", showsTutorials: true)
{
    protected override void Build()
    {
        var finger = Finger.In(Scene);
        Step("begin", () => { }, 1);
        Step("the flask", () => { }, 2);
        Step("the fireflies are out", () => finger.Tap(Helper(1)), 1);
        Step("letters are worth more", () => { }, 1.5);
    }
}

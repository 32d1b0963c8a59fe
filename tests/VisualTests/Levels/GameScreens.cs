namespace VisualTests.Levels;

/// <summary>The game screen of each kind of level.</summary>
public sealed class GameScreens() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        Step("words", () => Drag(lifts: true, Find("LANTERN")), 1.2);
        Step("a clock", () => Begin("e_level_104"), 1.6);
        Step("treasures", () => Begin("e_level_105"), 1.6);
        Step("an orb", () => Begin("e_level_107"), 1.6);
    }
}

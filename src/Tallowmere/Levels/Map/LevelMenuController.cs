using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Map;

/// <summary>Where the player chooses the next level of a chapter.</summary>
public class LevelMenuController : Dialog
{
    public void SetupFromEvent(GameEvent gameEvent) => throw new NotImplementedException();

    protected override bool OnInit() => true;
}

using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;

namespace Tallowmere.HUD;

/// <summary>A button of the head-up display. It is seen once the player has earned it.</summary>
public abstract class HudElement : UIElement
{
    /// <summary>The id of the entity from whose template it was made.</summary>
    protected internal string? _id;

    protected override bool OnInit() => true;

    public virtual bool GetVisibility() => GameState.GetGameState().getCounterBool($"system.{_id}_hud_element_unlocked");
}

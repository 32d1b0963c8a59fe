using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>A button of the head-up display, which is visible once the player has unlocked it.</summary>
public abstract class HudElement : UIElement
{
    /// <summary>The id of the entity from whose template the button was created.</summary>
    protected internal string? _id;

    protected override bool OnInit() => true;

    public virtual bool GetVisibility() => IsEarned(_id);

    /// <summary>Whether the player has unlocked the button of an entity.</summary>
    internal static bool IsEarned(string? id) => GameState.GetGameState().getCounterBool(UnlockCounter(id));

    /// <summary>Returns the name of the counter that is set when the button of an entity is unlocked.</summary>
    internal static string UnlockCounter(string? id) => $"system.{id}_hud_element_unlocked";

    // ---- Helpers for derived classes ----

    /// <summary>Returns whether the template of the screen that the button opens is set, and logs an error if not.</summary>
    protected bool HasPrefab(SceneObject? dialogPrefab)
    {
        if (dialogPrefab is null) Log<HudElement>.Error($"No dialog prefab reference set in {GetType().Name}");
        return dialogPrefab is not null;
    }

    protected void Listen(SystemEventType what, SystemEventListener listener)
    {
        StopListening(what, listener);
        _appManager.SystemEventManager.Subscribe(what, listener);
    }

    protected void StopListening(SystemEventType what, SystemEventListener listener) => _appManager.SystemEventManager.Unsubscribe(what, listener);

    /// <summary>Calls an action at once if a player is loaded, or else when one is. The action has to unsubscribe itself from the event.</summary>
    protected void WhenPlayerIsLoaded(Action then)
    {
        _appManager.PlayerLoaded -= then;
        if (_appManager.Context.IsLoaded) then();
        else _appManager.PlayerLoaded += then;
    }
}

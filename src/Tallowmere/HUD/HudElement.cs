using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>A button of the head-up display. It is seen once the player has earned it.</summary>
public abstract class HudElement : UIElement
{
    /// <summary>The id of the entity from whose template it was made.</summary>
    protected internal string? _id;

    protected override bool OnInit() => true;

    public virtual bool GetVisibility() => IsEarned(_id);

    /// <summary>Whether the player has earned the button of an entity.</summary>
    internal static bool IsEarned(string? id) => GameState.GetGameState().getCounterBool(UnlockCounter(id));

    /// <summary>The counter that remembers it.</summary>
    internal static string UnlockCounter(string? id) => $"system.{id}_hud_element_unlocked";

    // ---- What several of them need ----

    /// <summary>Whether there is a template of what the button opens. Without it, it cannot be used.</summary>
    protected bool Needs(SceneObject? dialogPrefab)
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

    /// <summary>Calls back at once or as soon as there is a player. Whoever is called leaves the event.</summary>
    protected void WhenPlayerIsLoaded(Action then)
    {
        _appManager.PlayerLoaded -= then;
        if (_appManager.Context.IsLoaded) then();
        else _appManager.PlayerLoaded += then;
    }
}

using Tallowmere.App.Events;

namespace Tallowmere.App.Tutorial;

/// <summary>Decides when a script begins that leads the player by the hand.</summary>
public class ScriptableActionManager : BaseManager
{
    /// <summary>Whether the letter grid takes touches while a script runs.</summary>
    public bool GridEnabled { get; set; }

    public void PopulateScriptableActions(SystemEvent systemEvent) => throw new NotImplementedException();

    public bool IsScriptActive() => false;

    public void InterruptAndCleanup() => throw new NotImplementedException();
}

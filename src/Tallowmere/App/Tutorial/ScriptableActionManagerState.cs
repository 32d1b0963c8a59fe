namespace Tallowmere.App.Tutorial;

/// <summary>Remembers which scripts the player has been through.</summary>
public sealed class ScriptableActionManagerState;

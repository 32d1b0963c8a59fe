namespace Tallowmere.Progress.Quests;

/// <summary>The day's quests, and how far the player has come with them.</summary>
public abstract class PlayerQuestSystem : PlayerSystem
{
    /// <summary>Looks how far each has come. Asked to refresh, or on a new day, there are new ones.</summary>
    public abstract void UpdateQuests(bool refresh);
}

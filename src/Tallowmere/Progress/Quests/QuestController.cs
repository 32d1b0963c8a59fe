using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.Quests;

/// <summary>The quests of the day.</summary>
public abstract class QuestController : Popup
{
    public abstract void Open();
}

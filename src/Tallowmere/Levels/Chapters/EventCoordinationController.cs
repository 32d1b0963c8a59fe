using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Chapters;

/// <summary>The chapters, a page each.</summary>
public abstract class EventCoordinationController : Dialog
{
    /// <summary>Puts events in the order of their pages.</summary>
    public abstract void SortEvents(List<GameEvent> events);

    public abstract void CreateEventPages();

    /// <summary>Shows the pages as they are now.</summary>
    public abstract void Refresh();
}

using Tallowmere.App;

namespace Tallowmere.Levels;

/// <summary>All events of the game, by their ids.</summary>
public class GameEventManager : BaseManager
{
    public static readonly Dictionary<string, GameEvent> events = [];

    public static void AddEvent(string eTID, GameEvent gameEvent) => events.Add(eTID, gameEvent);

    public static GameEvent? GetEventByETID(string? eTID) => string.IsNullOrEmpty(eTID) ? null : events.GetValueOrDefault(eTID);

    public static void Clear() => events.Clear();
}

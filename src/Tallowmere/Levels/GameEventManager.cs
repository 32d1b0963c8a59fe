using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Levels;

/// <summary>Holds all chapters of the game by their ids.</summary>
public class GameEventManager : BaseManager
{
    static readonly OrderedDictionary<string, GameEvent> events = new(StringComparer.Ordinal);

    public static void AddEventFromJSON(string eTID, string json)
    {
        var gameEvent = CreateEventFromJSON(json);
        gameEvent.eTID = eTID;
        AddEvent(eTID, gameEvent);
    }

    /// <summary>Reads a chapter from JSON. The entries of "levels" are added after those of "levelList", with the conditions that unlock them.</summary>
    public static GameEvent CreateEventFromJSON(string json)
    {
        var record = (JObject)JsonUtils.DeserializeAsObject(json);
        var gameEvent = JsonUtils.DeserializeFromObject<GameEvent>(record)!;
        foreach (var entry in (JArray?)record["levels"] ?? [])
        {
            var level = (string?)entry["eTID"] ?? throw new JsonException("A level of an event needs an eTID.");
            gameEvent.addLevel(level);
            foreach (var requirement in (JArray?)entry["requirements"] ?? [])
                if (requirement is JObject known && known["counterCheck"] is { } values)
                {
                    var check = new CounterCheck();
                    FieldJson.Overwrite(check, values.ToString());
                    gameEvent.addRequirement(level, check);
                }
        }
        return gameEvent;
    }

    /// <summary>Registers a chapter. Throws if its id is registered already.</summary>
    public static void AddEvent(string eTID, GameEvent gameEvent) => events.Add(eTID, gameEvent);

    public static GameEvent? GetEventByETID(string? eTID) => string.IsNullOrEmpty(eTID) ? null : events.GetValueOrDefault(eTID);

    /// <summary>Returns a new list of all chapters, in the order in which they were registered.</summary>
    public static List<GameEvent> GetEventList() => [.. events.Values];

    /// <summary>Returns the chapter that follows another one; null if the player cannot see and play it yet.</summary>
    internal static GameEvent? FindNext(GameEvent chapter)
    {
        var seen = AppManager.GetEvents(GetEventList(), RequirementSetType.Visible);
        seen.Sort();
        var place = seen.IndexOf(chapter);
        return place < 0 || place == seen.Count - 1 ? null : AppManager.GetEvents([seen[place + 1]], RequirementSetType.Unlock).FirstOrDefault();
    }

    public static IReadOnlyDictionary<string, GameEvent> GetEventDictionary() => events;

    /// <summary>
    /// Repeats all unlocks that the player has earned: those of a new game, of the chapters that they have begun and of the levels that they have won. A
    /// newer version of the game may unlock more than the one in which they did that.
    /// </summary>
    internal static void RepeatEarnedUnlocks()
    {
        var counters = GameState.GetGameState();
        if (ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var player)) Open(player.InitialItems.Where(static given => given.Key.StartsWith("system.", StringComparison.Ordinal)));
        foreach (var chapter in events.Values)
        {
            chapter.RepeatStartUnlocks();
            foreach (var id in chapter.levelList ?? [])
                if (Levelset.GetLevelByName(id) is { } level && level.GetBestStars() != 0) Open(level.CompletionCounters);
        }

        void Open(IEnumerable<KeyValuePair<string, int>> unlocks)
        {
            foreach (var (counter, value) in unlocks)
                if (counters.getCounter(counter) == 0) counters.setCounter(counter, value);
        }
    }

    public static void Clear() => events.Clear();
}

using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// The counters: named numbers that rules, screens and quests share. The first part of a name is its namespace: "level" counters last as long as the
/// level, "tick" counters until no engine rule fires any more; "system" and "day" counters are saved with the player, the latter for a day; "player"
/// counters are amounts in the inventory.
/// </summary>
public partial class GameState : ICounterProvider
{
    static readonly Dictionary<string, CounterPath> counterPathCache = new(StringComparer.Ordinal);

    readonly Dictionary<string, int> levelCounters = new(StringComparer.Ordinal);
    readonly Dictionary<string, int> tickCounters = new(StringComparer.Ordinal);

    // The boxed data of raised events, with the frame of each. Boxes are reused after delivery, as levels with a clock write counters in every tick.
    readonly Queue<(int Frame, object Data)> eventBoxes = [];

    static PlayerState? Player => AppManager.singleton.Context is { IsLoaded: true, Player: var player } ? player : null;

    public int getCounter(string counterName)
    {
        var path = _getCounterParts(counterName);
        return path.NameSpace switch
        {
            "level" => _getLevelCounter(path),
            "tick" => _getTickCounter(path),
            "system" => _getSystemCounter(path),
            "day" => _getDayCounter(path),
            "player" => _getPlayerCounter(path),
            _ => throw Unsupported(path, counterName),
        };
    }

    public bool getCounterBool(string counter) => getCounter(counter) != 0;

    public void incrementCounter(string counterName, int changeValue) =>
        setCounter(counterName, unchecked(getCounter(counterName) + changeValue));

    public bool checkCounter(string counterName, string checkType, int checkValue)
    {
        if (Comparison.Holds(getCounter(counterName), checkType, checkValue) is { } holds) return holds;
        Log<GameState>.Error($"Unsupported counter comparison type: {checkType}");
        return false;
    }

    /// <summary>Sets a counter and raises OnCounterSet, even if the value stays the same.</summary>
    public void setCounter(string counterName, int newValue)
    {
        var path = _getCounterParts(counterName);
        var previous = getCounter(counterName);   // throws for counters that cannot be written, before anything changes
        switch (path.NameSpace)
        {
            case "level": SetLevelCounter(path.Class!, newValue); break;
            case "tick": tickCounters[path.Class!] = newValue; break;
            case "system": _setSystemCounter(path, newValue); break;
            case "day": _setDayCounter(path, newValue); break;
            default: _setPlayerCounter(path, previous, newValue); break;
        }
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, Box(new(path, previous, newValue)));
    }

    public void deleteCounter(string counterName)
    {
        var path = _getCounterParts(counterName);
        switch (path.NameSpace)
        {
            case "level": _deleteLevelCounter(path); break;
            case "tick": _deleteTickCounter(path); break;
            case "system": _deleteSystemCounter(path); break;
            case "day": _deleteDayCounter(path); break;
            default: throw Unsupported(path, counterName);
        }
    }

    /// <summary>Removes the "tick" counters. Called when no engine rule fires any more.</summary>
    public void wipeTickCounters() => tickCounters.Clear();

    /// <summary>Returns the level's counters as JSON that a rule's text can contain: with escaped quotes, and with "|" in place of commas.</summary>
    public string getAllCountersAsJSON()
    {
        var text = new StringBuilder("{");
        foreach (var (name, value) in levelCounters)
        {
            if (text.Length > 1) text.Append('|');
            text.Append(JsonConvert.ToString(name).Replace("\"", "\\\"").Replace(',', '|')).Append(CultureInfo.InvariantCulture, $":{value}");
        }
        return text.Append('}').ToString();
    }

    internal static CounterPath _getCounterParts(string counterName)
    {
        if (!counterPathCache.TryGetValue(counterName, out var path))
            counterPathCache[counterName] = path = CounterPath.FromString(counterName);
        return path;
    }

    // ---- The namespaces ----

    int _getLevelCounter(CounterPath path) => levelCounters.GetValueOrDefault(path.Class!);

    int _getTickCounter(CounterPath path) => tickCounters.GetValueOrDefault(path.Class!);

    static int _getSystemCounter(CounterPath path) =>
        Loaded("cannot get system counter", path.Class).Counters.GetValueOrDefault(path.Class!);

    static int _getDayCounter(CounterPath path) =>
        Loaded("cannot get day counter", path.Class).DayCounters.GetValueOrDefault(path.Class!);

    static int _getPlayerCounter(CounterPath path)
    {
        var player = Loaded("cannot retrieve counter", path);
        return path.Class == "inventory" ? player.Inventory.GetAmount(path.SubClass!) : throw UnsupportedClass(path);
    }

    void SetLevelCounter(string name, int value)
    {
        levelCounters[name] = value;
        if (name == "gameMode") EnterGameMode((GameMode)value);
        else if (name == "windowMin") hintsDirty = true;
    }

    static void _setSystemCounter(CounterPath path, int value) => Player!.SetCounter(path.Class!, value);

    static void _setDayCounter(CounterPath path, int value) => Player!.SetDayCounter(path.Class!, value);

    static void _setPlayerCounter(CounterPath path, int held, int value)
    {
        if (!ModelDatabase.TryGetModel<Item>(path.SubClass, out var item))
            throw new ArgumentException($"Invalid item to change in player inventory: {path.SubClass}");
        if (value < held) Player!.Inventory.RemoveItem(item, held - value, "effect_remove", null, null, null, null);
        else if (value > held) Player!.Inventory.AddItem(item, value - held, "effect_add", null, null, null, null);
    }

    void _deleteLevelCounter(CounterPath path) => levelCounters.Remove(path.Class!);

    void _deleteTickCounter(CounterPath path) => tickCounters.Remove(path.Class!);

    static void _deleteSystemCounter(CounterPath path) => Loaded("cannot delete system counter", path.Class).DeleteCounter(path.Class!);

    static void _deleteDayCounter(CounterPath path) => Loaded("cannot delete day counter", path.Class).DeleteDayCounter(path.Class!);

    /// <summary>Boxes the data of an event. Reuses the oldest box if the event bus has delivered it, which takes until the next frame.</summary>
    object Box(CounterChangedEvent change)
    {
        var frame = Scene.Current.Clock.Frame;
        var data = eventBoxes.TryPeek(out var oldest) && oldest.Frame < frame - 1 ? eventBoxes.Dequeue().Data : change;
        Unsafe.Unbox<CounterChangedEvent>(data) = change;
        eventBoxes.Enqueue((frame, data));
        return data;
    }

    static PlayerState Loaded<T>(string problem, T counter) =>
        Player ?? throw new InvalidOperationException($"App has not yet loaded, {problem} {counter}");

    static NotImplementedException Unsupported(CounterPath path, string name) => new($"Unsupported namespace {path.NameSpace} in counter name: {name}");

    static NotImplementedException UnsupportedClass(CounterPath path) => new($"Unsupported class {path.Class} in counter {path}");
}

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
/// The counters: named numbers that rules, screens and quests share. The first part of a name says where the number
/// lives: with the level, until the rules have settled ("tick"), with the player for good ("system") or for the day, or
/// in the player's inventory.
/// </summary>
public partial class GameState : ICounterProvider
{
    static readonly Dictionary<string, CounterPath> counterPathCache = new(StringComparer.Ordinal);

    readonly Dictionary<string, int> levelCounters = new(StringComparer.Ordinal);
    readonly Dictionary<string, int> tickCounters = new(StringComparer.Ordinal);

    // Clocks write their counters in every tick: a message that all have heard is used again.
    readonly Queue<(int Frame, object Message)> told = [];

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

    /// <summary>Writes a counter and tells the game's listeners, also when the value stays the same.</summary>
    public void setCounter(string counterName, int newValue)
    {
        var path = _getCounterParts(counterName);
        var previous = getCounter(counterName);   // fails for what cannot be written, before anything is
        switch (path.NameSpace)
        {
            case "level": SetLevelCounter(path.Class!, newValue); break;
            case "tick": tickCounters[path.Class!] = newValue; break;
            case "system": _setSystemCounter(path, newValue); break;
            case "day": _setDayCounter(path, newValue); break;
            default: _setPlayerCounter(path, previous, newValue); break;
        }
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, Tell(new(path, previous, newValue)));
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

    /// <summary>Forgets the counters that last only until the rules have settled.</summary>
    public void wipeTickCounters() => tickCounters.Clear();

    /// <summary>The level's counters as one text that fits into a rule's text: quotes escaped, commas as "|".</summary>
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

    // ---- Where they live ----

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

    /// <summary>Puts a change into a message for the bus, which delivers it in the next frame at the latest.</summary>
    object Tell(CounterChangedEvent change)
    {
        var frame = Scene.Current.Clock.Frame;
        var message = told.TryPeek(out var oldest) && oldest.Frame < frame - 1 ? told.Dequeue().Message : change;
        Unsafe.Unbox<CounterChangedEvent>(message) = change;
        told.Enqueue((frame, message));
        return message;
    }

    static PlayerState Loaded<T>(string otherwise, T counter) =>
        Player ?? throw new InvalidOperationException($"App has not yet loaded, {otherwise} {counter}");

    static NotImplementedException Unsupported(CounterPath path, string name) => new($"Unsupported namespace {path.NameSpace} in counter name: {name}");

    static NotImplementedException UnsupportedClass(CounterPath path) => new($"Unsupported class {path.Class} in counter {path}");
}

using Newtonsoft.Json;
using Tallowmere.Progress;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>The rules by which levels are played, with the settings of their tiles and of the counters on their screens.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class Ruleset
{
    static readonly Dictionary<string, Ruleset> rulesets = new(StringComparer.Ordinal);

    Dictionary<string, Rule>? rulesMap;

    [JsonProperty("rules", Required = Required.Always)] public List<Rule> Rules { get; private set; } = [];

    [JsonProperty("tileSettings", Required = Required.Always)] public TileSettings TileSettings { get; private set; } = new();

    [JsonProperty("gameModifiers")] public GameModifiers? GameModifiers { get; private set; }

    public static void AddRuleset(string ETID, Ruleset rules)
    {
        if (rulesets.ContainsKey(ETID)) EngineLog.Warning($"Potential ruleset naming clash - did you mean to override: {ETID}");
        rulesets[ETID] = rules;
    }

    public static Ruleset? GetRulesetByETID(string? ETID)
    {
        if (ETID is not null && rulesets.TryGetValue(ETID, out var found)) return found;
        EngineLog.Error("Ruleset not found");
        return null;
    }

    public static void Clear() => rulesets.Clear();

    /// <summary>Returns the rule with a name, or null. If several rules share the name, it is the first.</summary>
    public Rule? getRuleByName(string? name)
    {
        if (rulesMap is null)
        {
            rulesMap = new(StringComparer.Ordinal);
            foreach (var rule in Rules)
                if (rule.name is not null) rulesMap.TryAdd(rule.name, rule);
        }
        return name is null ? null : rulesMap.GetValueOrDefault(name);
    }

    /// <summary>Parses a ruleset and the texts of its rules.</summary>
    /// <exception cref="ArgumentException">The ruleset is empty, or the text of a rule cannot be parsed.</exception>
    public static Ruleset Read(string json)
    {
        var rules = ReadTexts(json);
        foreach (var rule in rules.Rules) rule.ParseStringProperties();
        return rules;
    }

    /// <summary>Parses a ruleset, but not the texts of its rules.</summary>
    internal static Ruleset ReadTexts(string json)
    {
        var rules = JsonUtils.DeserializeFromString<Ruleset>(json) ?? throw new ArgumentException("The ruleset is empty.", nameof(json));
        if (rules.TileSettings is { actionName.Length: > 0, actionType.Length: > 0 } settings)
            settings.Actions.Add(new() { ActionName = settings.actionName, ActionType = settings.actionType });
        return rules;
    }

    /// <summary>Describes rules without a name, and names that several rules share: <see cref="getRuleByName"/> finds only the first of them.</summary>
    public IEnumerable<string> FindNamingMistakes() =>
        Rules.Where(static rule => string.IsNullOrEmpty(rule.name)).Select(static rule => $"a rule has no name (effects: {rule.effects})")
            .Concat(Rules.Where(static rule => !string.IsNullOrEmpty(rule.name)).GroupBy(static rule => rule.name).Where(static group => group.Count() > 1)
                .Select(static group => $"{group.Count()} rules are named '{group.Key}'"));
}

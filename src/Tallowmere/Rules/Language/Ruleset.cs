using Newtonsoft.Json;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>The rules of a kind of level, with what ties them to the board and the screens.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class Ruleset
{
    static readonly Dictionary<string, Ruleset> rulesets = new(StringComparer.Ordinal);

    Dictionary<string, Rule>? _rulesMap;

    [JsonProperty("rules", Required = Required.Always)] public List<Rule> Rules { get; private set; } = [];

    [JsonProperty("tileSettings", Required = Required.Always)] public TileSettings TileSettings { get; private set; } = new();

    [JsonProperty("gameModifiers")] public GameModifiers? GameModifiers { get; private set; }

    public static void AddRuleset(string ETID, Ruleset rules)
    {
        if (rulesets.ContainsKey(ETID)) EngineLog.Warning($"Potential ruleset naming clash - did you mean to override: {ETID}");
        rulesets[ETID] = rules;
    }

    public static Ruleset? GetRulesetByETID(string ETID)
    {
        if (rulesets.TryGetValue(ETID, out var found)) return found;
        EngineLog.Error("Ruleset not found");
        return null;
    }

    public static void Clear() => rulesets.Clear();

    /// <summary>The rule of a name; the first, where two share one.</summary>
    public Rule? getRuleByName(string name)
    {
        if (_rulesMap is null)
        {
            _rulesMap = new(StringComparer.Ordinal);
            foreach (var rule in Rules)
                if (rule.name is not null) _rulesMap.TryAdd(rule.name, rule);
        }
        return _rulesMap.GetValueOrDefault(name);
    }
}

using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>A named rule: definitions of variables, preconditions, and the effects that follow when these hold or fail.</summary>
public class Rule
{
    public string? name;

    /// <summary>"UserAction" for rules that the player's touches submit, "EngineAction" for rules that the engine checks by itself.</summary>
    public string? type;

    public string? description;
    public string? definitions;
    public string? preconditions;
    public string? effects;
    public string? failEffects;

    [JsonIgnore] public ParsedObject? def;
    [JsonIgnore] public ParsedObject? pre;
    [JsonIgnore] public ParsedObject? effect;
    [JsonIgnore] public ParsedObject? failEffect;

    /// <summary>
    /// Whether the rule contains "blob", the variable that holds all the level's counters as text. That text is costly,
    /// so other rules run without it.
    /// </summary>
    [JsonIgnore] public bool UsesBlob { get; private set; }

    /// <summary>Parses a rule from JSON, including its texts.</summary>
    public static Rule CreateFromString(string ruleString)
    {
        var rule = new Rule();
        FieldJson.Overwrite(rule, ruleString);
        return rule.ParseStringProperties();
    }

    /// <summary>Parses the rule's texts. If one is invalid, the message of the <see cref="ArgumentException"/> names the rule and the text.</summary>
    public Rule ParseStringProperties()
    {
        pre = Parse(preconditions, parseTypes.PRECONDITION, "preconditions");
        def = Parse(definitions, parseTypes.DEFINITION, "definitions");
        effect = Parse(effects, parseTypes.EFFECT, "effects");
        failEffect = string.IsNullOrEmpty(failEffects) ? new(tree: null, parseTypes.EFFECT) : Parse(failEffects, parseTypes.EFFECT, "failEffects");
        UsesBlob = $"{definitions}{preconditions}{effects}{failEffects}".Contains("blob");
        return this;
    }

    ParsedObject Parse(string? text, parseTypes language, string what)
    {
        var reports = new List<string>();
        try { return ParsedObject.parseFromString(text, language, reports)!; }
        catch (ArgumentException failure)
        {
            throw new ArgumentException($"{failure.Message}\nwhile parsing {what} for rule: {name}", failure);
        }
        finally
        {
            // The parser also reports parts that it skipped in a text that it accepted.
            foreach (var report in reports) EngineLog.Warning($"Rule '{name}', {what}: '{text}' {report}");
        }
    }
}

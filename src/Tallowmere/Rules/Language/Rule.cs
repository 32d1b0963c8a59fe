using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>A named rule: what must hold, and what happens when it does and when it doesn't.</summary>
public class Rule
{
    public string? name;

    /// <summary>"UserAction" for what players do, "EngineAction" for what follows by itself.</summary>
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

    /// <summary>Whether the rule asks for "blob", the text of all the level's counters, which is costly to make.</summary>
    [JsonIgnore] public bool NamesBlob { get; private set; }

    /// <summary>Reads a rule from JSON, ready to be used.</summary>
    public static Rule CreateFromString(string ruleString)
    {
        var rule = new Rule();
        FieldJson.Overwrite(rule, ruleString);
        return rule.ParseStringProperties();
    }

    /// <summary>Reads the texts into statements. What is refused is named with the rule and the text.</summary>
    public Rule ParseStringProperties()
    {
        pre = Parse(preconditions, parseTypes.PRECONDITION, "preconditions");
        def = Parse(definitions, parseTypes.DEFINITION, "definitions");
        effect = Parse(effects, parseTypes.EFFECT, "effects");
        failEffect = string.IsNullOrEmpty(failEffects) ? new(tree: null, parseTypes.EFFECT) : Parse(failEffects, parseTypes.EFFECT, "failEffects");
        NamesBlob = $"{definitions}{preconditions}{effects}{failEffects}".Contains("blob");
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
            // Even an accepted text may have lost a part that the parser could not read.
            foreach (var report in reports) EngineLog.Warning($"Rule '{name}', {what}: '{text}' {report}");
        }
    }
}

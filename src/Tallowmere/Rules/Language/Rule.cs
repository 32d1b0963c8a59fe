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

    [Newtonsoft.Json.JsonIgnore] public ParsedObject? def;
    [Newtonsoft.Json.JsonIgnore] public ParsedObject? pre;
    [Newtonsoft.Json.JsonIgnore] public ParsedObject? effect;
    [Newtonsoft.Json.JsonIgnore] public ParsedObject? failEffect;
}

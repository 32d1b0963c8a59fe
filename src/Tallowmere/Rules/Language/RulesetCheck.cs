/*
 * Checks the JSON of a ruleset for its designers and gathers the complaints as lines of text.
 * FindMistakes reads the JSON but leaves the rules' texts unparsed, so that Check can parse each
 * text by itself and a refused one does not hide mistakes in the others. Within Check the
 * definitions must come first, because they fill the set of bound variables against which
 * preconditions and effects are then tested. The local functions share that set, the flag
 * allNamesAreKnown and the caller's list of mistakes.
 */
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Rules.Language;

/// <summary>
/// Finds mistakes in a ruleset for its designers: texts that cannot be parsed completely, and unknown names of
/// statements, variables and rules. Each message names the rule and the text.
/// </summary>
public static class RulesetCheck
{
    static readonly string[] predefinedVariables = ["this", "selected", "dragSelected", "grid", "blob"];

    public static List<string> FindMistakes(string json)
    {
        Ruleset ruleset;
        try { ruleset = Ruleset.ReadTexts(json); }
        catch (Exception failure) { return [$"not a ruleset: {failure.Message}"]; }

        var mistakes = ruleset.FindNamingMistakes().ToList();
        foreach (var rule in ruleset.Rules) Check(rule, ruleset, mistakes);
        // ReadTexts has already added the settings' own actionName and actionType, if both are
        // filled, so that pair is checked here too. An EngineAction of the same name does not
        // count.
        foreach (var action in ruleset.TileSettings.Actions.Concat(ruleset.TileSettings.GameModes.Values.SelectMany(static mode => mode.Actions)))
            if (!ruleset.Rules.Exists(rule => rule.name == action.ActionName && rule.type == "UserAction"))
                mistakes.Add($"tileSettings: '{action.ActionName}' is no UserAction");
        return mistakes;
    }

    static void Check(Rule rule, Ruleset ruleset, List<string> mistakes)
    {
        if (rule.type is not ("UserAction" or "EngineAction")) Add("type", rule.type, "is neither UserAction nor EngineAction");
        // A fresh set for each rule: variables that one rule defines are unknown to the others.
        var bound = new HashSet<string>(predefinedVariables);
        var allNamesAreKnown = true;
        foreach (var definition in Parse<ParsedObject.Definition>("definitions", rule.definitions, parseTypes.DEFINITION))
        {
            if (definition.command is { } command && !StatementTables.Definitions.ContainsKey(command.method)) Add("definitions", command.method, "is no definition");
            // Runs before the definition's own variable is added. If x refers to y and y is
            // defined only after it, y "is never bound".
            foreach (var parameter in definition.command?.parameters ?? [definition.literal!]) CheckBound("definitions", parameter);
            // Add also returns false for a predefined name, so a rule that defines "grid" gets
            // this complaint as well.
            if (!bound.Add(definition.var)) Add("definitions", definition.var, "is defined twice");
        }
        foreach (var precondition in Parse<ParsedObject.Precondition>("preconditions", rule.preconditions, parseTypes.PRECONDITION))
            CheckCommand("preconditions", precondition.com, StatementTables.Preconditions.ContainsKey(precondition.com.method));
        CheckEffects("effects", rule.effects);
        // A rule may leave out failEffects: null becomes an empty text here and so avoids the "is
        // missing" complaint.
        CheckEffects("failEffects", rule.failEffects ?? "");

        void CheckEffects(string what, string? text)
        {
            foreach (var effect in Parse<ParsedObject.Effect>(what, text, parseTypes.EFFECT))
            {
                if (effect.type != ParsedObject.Effect.Type.DEFER) CheckCommand(what, effect.command, StatementTables.Effects.ContainsKey(effect.command.method));
                else if (!ruleset.Rules.Exists(other => other.name == effect.deferredRule)) Add(what, effect.deferredRule, "is no rule");
            }
        }

        void CheckCommand(string what, ParsedObject.Command command, bool isKnown)
        {
            if (!isKnown) Add(what, command.method, "is no statement");
            foreach (var parameter in command.parameters) CheckBound(what, parameter);
        }

        void CheckBound(string what, ParsedObject.Parameter parameter)
        {
            if (allNamesAreKnown && parameter.type == ParsedObject.Parameter.Type.REF && !bound.Contains($"{parameter.value}"))
                Add(what, $"{parameter.value}", "is never bound");
        }

        // Parses at once, not lazily, so allNamesAreKnown is settled before the next text is
        // checked. T must be the statement class that belongs to the language, or the cast fails.
        IEnumerable<T> Parse<T>(string what, string? text, parseTypes language) where T : ParsedObject.Statement
        {
            var reports = new List<string>();
            try
            {
                var parsed = ParsedObject.parseFromString(text, language, reports)!;
                if (!string.IsNullOrWhiteSpace(text)) reports.ForEach(report => Add(what, text, report));
                return parsed.statements.Cast<T>();
            }
            catch (ArgumentException failure)
            {
                // The rule's variables are now unknown. The flag silences CheckBound, which would
                // otherwise complain about references to them in the later texts.
                if (language == parseTypes.DEFINITION) allNamesAreKnown = false;
                Add(what, text, text is null ? "is missing" : $"is refused: {(reports.Count > 0 ? string.Join("; ", reports) : failure.InnerException?.Message)}");
                return [];
            }
        }

        void Add(string what, string? text, string complaint) => mistakes.Add($"rule '{rule.name}', {what}: '{text}' {complaint}");
    }
}

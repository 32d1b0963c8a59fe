using System.Globalization;
using Tallowmere.Rules.Language;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>How one rule is evaluated: definitions bind names, preconditions decide, effects or fail-effects follow.</summary>
public partial class IngameManager
{
    /// <summary>The arguments are valid only during the call: the list is used again for the next statement.</summary>
    public delegate object? definitionStatement(List<object?> arguments);
    public delegate bool preconditionStatement(List<object?> arguments);
    public delegate void effectStatement(List<object?> arguments);

    Dictionary<string, definitionStatement> definitions = [];
    Dictionary<string, preconditionStatement> preconditions = [];
    Dictionary<string, effectStatement> effects = [];

    readonly Dictionary<Rule, bool> usesBlob = [];
    readonly Stack<Scope> idleScopes = new();

    /// <summary>What "isAction" answers.</summary>
    public bool playerAction;

    /// <summary>The names and arguments of one evaluation.</summary>
    sealed class Scope
    {
        public readonly Dictionary<string, object?> Variables = new(StringComparer.Ordinal);
        public readonly List<object?> Arguments = [];
    }

    public bool checkPreconditionsSatisfied(Rule rule, object? caller) => executeAction(rule, caller, checkPreconditionOnly: true);

    /// <summary>Evaluates a rule with the caller as "this". Tells whether its preconditions held.</summary>
    public bool executeAction(Rule rule, object? caller, bool checkPreconditionOnly)
    {
        var scope = idleScopes.TryPop(out var idle) ? idle : new();
        try
        {
            Seed(scope.Variables, rule, caller);
            foreach (var statement in rule.def!.statements) Define(scope, (ParsedObject.Definition)statement, rule);
            var passed = Passes(scope, rule);
            if (checkPreconditionOnly) return passed;

            foreach (var statement in (passed ? rule.effect : rule.failEffect)!.statements)
                Run(scope, (ParsedObject.Effect)statement, rule, caller);
            updateRenderState();
            return passed;
        }
        finally
        {
            scope.Variables.Clear();
            scope.Arguments.Clear();
            idleScopes.Push(scope);
        }
    }

    public bool isPlayerAction(List<object?> arguments) =>
        arguments.Count == 0 ? playerAction : throw new ArgumentException("isAction takes no paramters");

    /// <summary>Whether one of the rule's effects switches the game mode.</summary>
    public bool GetDoesRuleChangeGameMode(string ruleName)
    {
        if (currentRules?.getRuleByName(ruleName) is not { } rule) return false;
        foreach (var statement in rule.effect!.statements)
            if (statement is ParsedObject.Effect { type: not ParsedObject.Effect.Type.DEFER, command.method: "setCounter" } effect
                && effect.command.parameters.Exists(static p => p.type == ParsedObject.Parameter.Type.LITERAL && p.value is "level.gameMode" or "gameMode"))
                return true;
        return false;
    }

    void Seed(Dictionary<string, object?> variables, Rule rule, object? caller)
    {
        variables.Add("this", caller);
        variables.Add("selected", gameState!.selected);
        variables.Add("dragSelected", gameState.DragSelectedTiles);
        variables.Add("grid", LevelManager?.Grid);
        // The text of all counters is costly, and few rules ask for it.
        variables.Add("blob", UsesBlob(rule) ? gameState.getAllCountersAsJSON() : null);
    }

    void Define(Scope scope, ParsedObject.Definition definition, Rule rule)
    {
        switch (definition.type)
        {
            case ParsedObject.Definition.Type.LITERAL:
                scope.Variables.Add(definition.var, Resolve(scope, definition.literal!));
                break;
            case ParsedObject.Definition.Type.COMMAND when definitions.TryGetValue(definition.command!.method, out var function):
                try { scope.Variables.Add(definition.var, function(Resolve(scope, definition.command))); }
                catch (Exception failure) when (Name(failure, rule, definition)) { }
                break;
        }
    }

    bool Passes(Scope scope, Rule rule)
    {
        foreach (var statement in rule.pre!.statements)
        {
            var precondition = (ParsedObject.Precondition)statement;
            if (!preconditions.TryGetValue(precondition.com.method, out var function)) throw Unknown(precondition.com.method);
            try { if (function(Resolve(scope, precondition.com)) == precondition.negated) return false; }
            catch (Exception failure) when (Name(failure, rule, precondition)) { }
        }
        return true;
    }

    void Run(Scope scope, ParsedObject.Effect effect, Rule rule, object? caller)
    {
        if (effect.type == ParsedObject.Effect.Type.DEFER)
        {
            Defer(effect.command.parameters, caller);
            return;
        }
        if (!effects.TryGetValue(effect.command.method, out var function)) throw Unknown(effect.command.method);
        try { function(Resolve(scope, effect.command)); }
        catch (Exception failure) when (Name(failure, rule, effect)) { }
    }

    void Defer(List<ParsedObject.Parameter> parameters, object? caller)
    {
        var delayText = $"{parameters[0].value}";
        if (!int.TryParse(delayText, NumberStyles.Integer, CultureInfo.InvariantCulture, out var delay))
            throw new ArgumentException($"Expected a int-parseable first argument in defered execution. Instead: {delayText}");
        var name = $"{parameters[1].value}".Replace("'", "");
        if (currentRules!.getRuleByName(name) is null)
            throw new ArgumentException($"Expected a known rule name in second argument to deferred execution. Instead: {name}");
        deferredQueue.Add(new(name, delay, caller));
    }

    static List<object?> Resolve(Scope scope, ParsedObject.Command command)
    {
        scope.Arguments.Clear();
        foreach (var parameter in command.parameters) scope.Arguments.Add(Resolve(scope, parameter));
        return scope.Arguments;
    }

    static object? Resolve(Scope scope, ParsedObject.Parameter parameter)
    {
        if (parameter.type == ParsedObject.Parameter.Type.LITERAL) return parameter.value;
        var name = (string)parameter.value!;
        if (scope.Variables.TryGetValue(name, out var bound)) return bound;
        EngineLog.Error($"Unknown variable {name}");
        throw new KeyNotFoundException($"Unknown variable {name}");
    }

    static NotImplementedException Unknown(string method)
    {
        EngineLog.Error($"Failed to call: {method}");
        return new(method);
    }

    /// <summary>Says in the log which rule and statement a failure came from, and lets the failure pass.</summary>
    static bool Name(Exception failure, Rule rule, ParsedObject.Statement statement)
    {
        EngineLog.Error($"Rule '{rule.name}' failed at '{statement}': {failure.Message}");
        return false;
    }

    bool UsesBlob(Rule rule)
    {
        if (usesBlob.TryGetValue(rule, out var uses)) return uses;
        return usesBlob[rule] = Names(rule.def) || Names(rule.pre) || Names(rule.effect) || Names(rule.failEffect);

        static bool Names(ParsedObject? text) => text is not null && text.statements.Exists(static statement => statement switch
        {
            ParsedObject.Definition d => IsBlob(d.literal) || d.command?.parameters.Exists(IsBlob) == true,
            ParsedObject.Precondition p => p.com.parameters.Exists(IsBlob),
            ParsedObject.Effect e => e.command.parameters.Exists(IsBlob),
            _ => false,
        });

        static bool IsBlob(ParsedObject.Parameter? parameter) => parameter is { type: ParsedObject.Parameter.Type.REF, value: "blob" };
    }
}

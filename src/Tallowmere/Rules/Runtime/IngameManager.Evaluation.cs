/*
 * Runs a rule's statements by looking up each method name in one of three delegate tables, which
 * Initialize fills. executeAction takes a Scope from a pool, seeds it with built-in variables, and
 * passes it through Define, Passes and Run, which turn parameters into values with Resolve.
 * Deferred effects are not run here but join deferredQueue by rule name. The scope goes back to
 * the pool whether the rule succeeds or throws.
 */
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime.Statements;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>Evaluates a single rule: definitions set variables, then preconditions decide between effects and fail effects.</summary>
public partial class IngameManager
{
    /// <summary>Arguments are valid only during the call: the list is reused for the next statement.</summary>
    public delegate object? definitionStatement(List<object?> arguments);
    public delegate bool preconditionStatement(List<object?> arguments);
    public delegate void effectStatement(List<object?> arguments);

    Dictionary<string, definitionStatement> definitions = [];
    Dictionary<string, preconditionStatement> preconditions = [];
    Dictionary<string, effectStatement> effects = [];

    /// <summary>
    /// A scope is off this stack while in use, so an executeAction call nested inside a statement
    /// gets its own variables and arguments.
    /// </summary>
    readonly Stack<Scope> idleScopes = new();

    /// <summary>The value that the precondition "isAction" returns. The game never sets it.</summary>
    public bool playerAction;

    /// <summary>The variables and arguments of a rule that is being evaluated.</summary>
    sealed class Scope
    {
        /// <summary>
        /// Names are case-sensitive, and values are bound with Add, so a definition that reuses a
        /// name, including a seeded one such as "this", throws.
        /// </summary>
        public readonly Dictionary<string, object?> Variables = new(StringComparer.Ordinal);
        public readonly List<object?> Arguments = [];

        /// <summary>The current statement, which error messages name.</summary>
        public ParsedObject.Statement? Statement;
    }

    /// <summary>
    /// Definitions still run here, because preconditions may read their variables; effects and
    /// updateRenderState do not.
    /// </summary>
    public bool checkPreconditionsSatisfied(Rule rule, object? caller) => executeAction(rule, caller, checkPreconditionOnly: true);

    /// <summary>Evaluates a rule with the caller as "this", or only checks its preconditions. Returns whether these held.</summary>
    public bool executeAction(Rule rule, object? caller, bool checkPreconditionOnly)
    {
        var scope = idleScopes.TryPop(out var idle) ? idle : new();
        try
        {
            Seed(scope.Variables, rule, caller);
            // Order matters: a definition can use variables bound by those before it, but not by
            // later ones.
            foreach (var statement in rule.def!.statements) Define(scope, (ParsedObject.Definition)statement);
            var passed = Passes(scope, rule.pre!);
            if (checkPreconditionOnly) return passed;

            // The branch is fixed by now, so counters changed by an effect cannot switch the rule
            // to the other list.
            foreach (var statement in (passed ? rule.effect : rule.failEffect)!.statements) Run(scope, (ParsedObject.Effect)statement, caller);
            updateRenderState();
            return passed;
        }
        catch (Exception failure)
        {
            // The finally block has not run yet, so the scope still holds the statement that was
            // current at the failure.
            EngineLog.Error($"Rule '{rule.name}' failed at '{scope.Statement}': {failure.Message}");
            throw;
        }
        finally
        {
            scope.Statement = null;
            // Must happen before reuse: a leftover "this" would make the next Seed throw on its
            // first Add.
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
        // Looks only at the success effects, and at literal parameters in any position. A counter
        // name passed through a variable is not detected.
        foreach (var statement in rule.effect!.statements)
            if (statement is ParsedObject.Effect { type: not ParsedObject.Effect.Type.DEFER, command.method: "setCounter" } effect
                && effect.command.parameters.Exists(static p => p.type == ParsedObject.Parameter.Type.LITERAL && p.value is "level.gameMode" or "gameMode"))
                return true;
        return false;
    }

    void Seed(Dictionary<string, object?> variables, Rule rule, object? caller)
    {
        variables.Add("this", caller);
        variables.Add("selected", GameState.selected);
        variables.Add("dragSelected", GameState.DragSelectedTiles);
        variables.Add("grid", LevelManager.Grid);
        // The text of all counters is costly, and few rules use it.
        variables.Add("blob", rule.UsesBlob ? GameState.getAllCountersAsJSON() : null);
    }

    void Define(Scope scope, ParsedObject.Definition definition)
    {
        scope.Statement = definition;
        switch (definition.type)
        {
            case ParsedObject.Definition.Type.LITERAL:
                scope.Variables.Add(definition.var, Resolve(scope, definition.literal!));
                break;
            case ParsedObject.Definition.Type.COMMAND when definitions.TryGetValue(definition.command!.method, out var function):
                scope.Variables.Add(definition.var, function(Resolve(scope, definition.command)));
                break;
        }
    }

    bool Passes(Scope scope, ParsedObject statements)
    {
        foreach (var statement in statements.statements)
        {
            scope.Statement = statement;
            var precondition = (ParsedObject.Precondition)statement;
            if (!preconditions.TryGetValue(precondition.com.method, out var function)) throw Unknown(precondition.com.method);
            // Fails when the result equals the negated flag: true with negated set fails, false
            // with negated set passes. The first failure skips the remaining preconditions.
            if (function(Resolve(scope, precondition.com)) == precondition.negated) return false;
        }
        // An empty list also ends here, so a rule without preconditions passes.
        return true;
    }

    void Run(Scope scope, ParsedObject.Effect effect, object? caller)
    {
        scope.Statement = effect;
        if (effect.type == ParsedObject.Effect.Type.DEFER)
        {
            Defer(effect, caller);
            return;
        }
        if (!effects.TryGetValue(effect.command.method, out var function)) throw Unknown(effect.command.method);
        function(Resolve(scope, effect.command));
    }

    void Defer(ParsedObject.Effect effect, object? caller)
    {
        // Read without Resolve, so the delay must be literal text; for a variable, its name would
        // be parsed instead.
        var delayText = effect.command.parameters[0].value as string;
        if (!TQLUtils.TryGetInt(delayText, out var delay))
            throw new ArgumentException($"Expected a int-parseable first argument in defered execution. Instead: {delayText}");
        var name = effect.deferredRule!;
        // Checked before queueing, so an unknown name fails while this effect is still the current
        // statement.
        if (currentRules!.getRuleByName(name) is null)
            throw new ArgumentException($"Expected a known rule name in second argument to deferred execution. Instead: {name}");
        // Only the caller is carried along; this rule's variables are cleared when its evaluation
        // ends.
        deferredQueue.Add(new(name, delay, caller));
    }

    static List<object?> Resolve(Scope scope, ParsedObject.Command command)
    {
        // Each call overwrites the list returned by the previous one for this scope.
        scope.Arguments.Clear();
        foreach (var parameter in command.parameters) scope.Arguments.Add(Resolve(scope, parameter));
        return scope.Arguments;
    }

    static object? Resolve(Scope scope, ParsedObject.Parameter parameter)
    {
        if (parameter.type == ParsedObject.Parameter.Type.LITERAL) return parameter.value;
        var name = (string)parameter.value!;
        // A variable bound to null is returned as null; only an unbound name is an error.
        if (scope.Variables.TryGetValue(name, out var bound)) return bound;
        EngineLog.Error($"Unknown variable {name}");
        throw new KeyNotFoundException($"Unknown variable {name}");
    }

    /// <summary>
    /// Returns the exception instead of throwing it, so that the compiler sees the caller's throw
    /// and accepts the looked-up function as assigned afterwards.
    /// </summary>
    static NotImplementedException Unknown(string method)
    {
        EngineLog.Error($"Failed to call: {method}");
        return new(method);
    }
}

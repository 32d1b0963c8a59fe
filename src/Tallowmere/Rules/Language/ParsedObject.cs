using Antlr4.Runtime.Tree;

namespace Tallowmere.Rules.Language;

public enum parseTypes { DEFINITION, PRECONDITION, EFFECT }

/// <summary>A parsed text of a rule (its definitions, preconditions or effects), as a list of statements.</summary>
public partial class ParsedObject(IParseTree? tree, parseTypes type)
{
    /// <summary>The parse tree of the text; null for an empty text.</summary>
    public readonly IParseTree? _tree = tree;

    public readonly parseTypes type = type;
    public readonly List<Statement> statements = [];

    public void addStatement(Statement s) => statements.Add(s);

    public override string ToString() => string.Concat(statements.Select(static s => s + "\n"));

    public interface Statement;

    /// <summary>An argument: a literal, or a reference to a variable, which is resolved when the rule runs.</summary>
    public class Parameter(object? value, Parameter.Type type)
    {
        public enum Type { REF, LITERAL }

        public readonly Type type = type;
        public readonly object? value = value;

        public override string ToString() => $"{value}";
    }

    /// <summary>A call of a statement: its name and its arguments.</summary>
    public class Command(string method, List<Parameter> parameters)
    {
        public readonly string method = method;
        public readonly List<Parameter> parameters = parameters;

        public override string ToString() => method + string.Concat(parameters.Select(static p => " " + p));
    }

    /// <summary>Assigns to a variable: the result of a command, a literal, or the value of another variable.</summary>
    public class Definition : Statement
    {
        public enum Type { COMMAND, LITERAL, COUNTER }

        public readonly Type type;
        public readonly string var;
        public readonly Command? command;
        public readonly Parameter? literal;

        public Definition(string varName, string method, List<Parameter> parameters) =>
            (type, var, command) = (Type.COMMAND, varName, new(method, parameters));

        public Definition(string varName, Parameter literal) => (type, var, this.literal) = (Type.LITERAL, varName, literal);

        public override string ToString() => $"{var} = {(type == Type.COMMAND ? command : literal)}";
    }

    /// <summary>A command that returns whether the rule may fire, or the opposite if it is negated.</summary>
    public class Precondition : Statement
    {
        public enum Type { NONE, COMMAND, COUNTER }

        public readonly Type type;
        public readonly Command com;

        public Precondition(bool negated, Command com, Type type)
        {
            (this.negated, this.com, this.type) = (negated, com, type);
            if (type == Type.NONE) throw new ArgumentException("Error occurred - creating a precondition object with None type");
        }

        public bool negated { get; private set; }

        public void setNegated() => negated = true;

        public override string ToString() => (negated ? "NOT " : "") + com;
    }

    /// <summary>A command that changes something, or a rule that is deferred by some ticks.</summary>
    public class Effect(Command com, Effect.Type type) : Statement
    {
        public enum Type { NONE, DEFER, COUNTER, COMMAND }

        public readonly Type type = type;
        public readonly Command command = com;

        /// <summary>The name of the deferred rule, without the quotes of the text; null for a command.</summary>
        public readonly string? deferredRule = type == Type.DEFER ? $"{com.parameters.ElementAtOrDefault(1)}".Replace("'", "") : null;

        public override string ToString() => $"{command}";
    }
}

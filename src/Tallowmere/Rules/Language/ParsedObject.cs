using Antlr4.Runtime.Tree;

namespace Tallowmere.Rules.Language;

public enum parseTypes { DEFINITION, PRECONDITION, EFFECT }

/// <summary>One of a rule's texts as statements, in the order of the text.</summary>
public partial class ParsedObject(IParseTree? tree, parseTypes type)
{
    /// <summary>What the statements were read from; null for a text that says nothing.</summary>
    public readonly IParseTree? _tree = tree;

    public readonly parseTypes type = type;
    public readonly List<Statement> statements = [];

    public void addStatement(Statement s) => statements.Add(s);

    public override string ToString() => string.Concat(statements.Select(static s => s + "\n"));

    public interface Statement;

    /// <summary>An argument: a text as written, or a name that has a value only when the rule runs.</summary>
    public class Parameter(object? value, Parameter.Type type)
    {
        public enum Type { REF, LITERAL }

        public readonly Type type = type;
        public readonly object? value = value;

        public override string ToString() => $"{value}";
    }

    /// <summary>The name of a statement and its arguments.</summary>
    public class Command(string method, List<Parameter> parameters)
    {
        public readonly string method = method;
        public readonly List<Parameter> parameters = parameters;

        public override string ToString() => method + string.Concat(parameters.Select(static p => " " + p));
    }

    /// <summary>Binds a name to what a command gives, or to a literal or another name.</summary>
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

    /// <summary>A command whose answer decides whether the rule fires.</summary>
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

    /// <summary>A command that changes something, or a rule put off for some ticks.</summary>
    public class Effect(Command com, Effect.Type type) : Statement
    {
        public enum Type { NONE, DEFER, COUNTER, COMMAND }

        public readonly Type type = type;
        public readonly Command command = com;

        /// <summary>The name of the rule that is put off, which the text quotes; null for a command.</summary>
        public readonly string? deferredRule = type == Type.DEFER ? $"{com.parameters.ElementAtOrDefault(1)}".Replace("'", "") : null;

        public override string ToString() => $"{command}";
    }
}

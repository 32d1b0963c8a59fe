/*
 * Turns the tree of a definitions text into Definition statements while a tree walker calls the
 * Enter, Visit and Exit methods in the order of the text. For each definition, the terminals up to
 * the equals sign give the variable's name, then a command or a single value fills the definition
 * field, and ExitDefinition hands the result to the ParsedObject. The field currentContext tells
 * which part is being read, and so where a value belongs.
 */
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;
using static Tallowmere.Rules.Language.ParsedObject;

namespace Tallowmere.Rules.Language;

/// <summary>Collects the statements in the parse tree of a definitions text.</summary>
public class definitionsRuleListener(ParsedObject parsedObject) : definitionsBaseListener, IRuleListener
{
    enum Context { LHS, COMMAND, STATEMENT, COUNTER, NONE }

    readonly ParsedObject parsedObject = parsedObject;
    Context currentContext = Context.LHS;
    string varName = "";
    string method = "";
    List<Parameter> parameters = [];
    /// <summary>
    /// Null from EnterDefinition until a command ends or a plain value is read. If it is still null
    /// in ExitDefinition, the variable was given no value.
    /// </summary>
    Definition? definition;

    public ParsedObject GetParsedObject() => this.parsedObject;

    public override void EnterDefinition(definitionsParser.DefinitionContext context) => (definition, currentContext) = (null, Context.LHS);

    public override void VisitTerminal(ITerminalNode node)
    {
        // Past the equals sign the context is no longer LHS, so later terminals cannot overwrite
        // the name.
        if (currentContext != Context.LHS) return;
        if (node.GetText() == "=") currentContext = Context.NONE;
        else varName = node.GetText();
    }

    public override void EnterStatement(definitionsParser.StatementContext context) => currentContext = Context.STATEMENT;

    public override void EnterCommand(definitionsParser.CommandContext context) => (currentContext, method) = (Context.COMMAND, "");

    /// <summary>
    /// Makes a new list instead of clearing the old one, which the Command of an earlier definition
    /// still holds.
    /// </summary>
    public override void EnterMethod(definitionsParser.MethodContext context) => (method, parameters) = (context.GetText(), []);

    public override void EnterCountercommand(definitionsParser.CountercommandContext context) => currentContext = Context.COUNTER;

    public override void EnterCountermethod(definitionsParser.CountermethodContext context) => (method, parameters) = (context.GetText(), []);

    public override void EnterWord(definitionsParser.WordContext context)
    {
        if (currentContext == Context.COUNTER) parameters.Add(new(context.GetText(), Parameter.Type.LITERAL));
    }

    public override void EnterLiteral(definitionsParser.LiteralContext context) => AddValue(new(Quotes.Strip(context.GetText()), Parameter.Type.LITERAL));

    public override void EnterReference(definitionsParser.ReferenceContext context) => AddValue(new(context.GetText(), Parameter.Type.REF));

    /// <summary>
    /// For example, the terminals x and =, the method f and the references a and b give a
    /// definition that prints as "x = f a b".
    /// </summary>
    public override void ExitCommand(definitionsParser.CommandContext context) =>
        (currentContext, definition) = (Context.NONE, new(varName, method, parameters));

    public override void ExitDefinition(definitionsParser.DefinitionContext context) =>
        this.parsedObject.addStatement(definition ?? throw new ArgumentException($"'{varName}' is given no value"));

    public override void VisitErrorNode(IErrorNode node) => throw new ArgumentException(node.GetText());

    /// <summary>
    /// Inside a command a value is one more argument; directly in a statement it is the whole right
    /// side. In other contexts it is dropped.
    /// </summary>
    void AddValue(Parameter value)
    {
        if (currentContext == Context.COMMAND) parameters.Add(value);
        else if (currentContext == Context.STATEMENT) definition = new(varName, value);
    }
}

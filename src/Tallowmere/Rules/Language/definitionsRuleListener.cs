using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;
using static Tallowmere.Rules.Language.ParsedObject;

namespace Tallowmere.Rules.Language;

/// <summary>Gathers the statements of a definitions text.</summary>
public class definitionsRuleListener(ParsedObject parsedObject) : definitionsBaseListener, IRuleListener
{
    enum Context { LHS, COMMAND, STATEMENT, COUNTER, NONE }

    readonly ParsedObject _parsedObject = parsedObject;
    Context _currentContext = Context.LHS;
    string _varName = "";
    string _method = "";
    List<Parameter> _params = [];
    Definition? _definition;

    public ParsedObject GetParsedObject() => _parsedObject;

    public override void EnterDefinition(definitionsParser.DefinitionContext context) => (_definition, _currentContext) = (null, Context.LHS);

    public override void VisitTerminal(ITerminalNode node)
    {
        if (_currentContext != Context.LHS) return;
        if (node.GetText() == "=") _currentContext = Context.NONE;
        else _varName = node.GetText();
    }

    public override void EnterStatement(definitionsParser.StatementContext context) => _currentContext = Context.STATEMENT;

    public override void EnterCommand(definitionsParser.CommandContext context) => (_currentContext, _method) = (Context.COMMAND, "");

    public override void EnterMethod(definitionsParser.MethodContext context) => (_method, _params) = (context.GetText(), []);

    public override void EnterCountercommand(definitionsParser.CountercommandContext context) => _currentContext = Context.COUNTER;

    public override void EnterCountermethod(definitionsParser.CountermethodContext context) => (_method, _params) = (context.GetText(), []);

    public override void EnterWord(definitionsParser.WordContext context)
    {
        if (_currentContext == Context.COUNTER) _params.Add(new(context.GetText(), Parameter.Type.LITERAL));
    }

    public override void EnterLiteral(definitionsParser.LiteralContext context) => Take(new(Quotes.Strip(context.GetText()), Parameter.Type.LITERAL));

    public override void EnterReference(definitionsParser.ReferenceContext context) => Take(new(context.GetText(), Parameter.Type.REF));

    public override void ExitCommand(definitionsParser.CommandContext context) =>
        (_currentContext, _definition) = (Context.NONE, new(_varName, _method, _params));

    public override void ExitDefinition(definitionsParser.DefinitionContext context) =>
        _parsedObject.addStatement(_definition ?? throw new ArgumentException($"'{_varName}' is given no value"));

    public override void VisitErrorNode(IErrorNode node) => throw new ArgumentException(node.GetText());

    void Take(Parameter value)
    {
        if (_currentContext == Context.COMMAND) _params.Add(value);
        else if (_currentContext == Context.STATEMENT) _definition = new(_varName, value);
    }
}

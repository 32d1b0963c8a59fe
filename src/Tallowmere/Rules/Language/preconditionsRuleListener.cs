using Antlr4.Runtime;
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;
using static Tallowmere.Rules.Language.ParsedObject;

namespace Tallowmere.Rules.Language;

/// <summary>Gathers the statements of a preconditions text.</summary>
public class preconditionsRuleListener(ParsedObject parsedObject) : preconditionsBaseListener, IRuleListener
{
    enum Context { METHOD, COUNTER, NONE }

    readonly ParsedObject _parsedObject = parsedObject;
    Context _currentContext = Context.NONE;
    bool _negated;
    string _method = "";
    List<Parameter> _params = [];

    public ParsedObject GetParsedObject() => _parsedObject;

    public override void EnterStatement(preconditionsParser.StatementContext context) =>
        (_method, _params, _negated, _currentContext) = ("", [], false, Context.NONE);

    public override void EnterNegation(preconditionsParser.NegationContext context) => _negated = true;

    public override void EnterMethod(preconditionsParser.MethodContext context) => (_currentContext, _method) = (Context.METHOD, context.GetText());

    public override void EnterCounterCheck(preconditionsParser.CounterCheckContext context) => _currentContext = Context.COUNTER;

    public override void EnterCountercommand(preconditionsParser.CountercommandContext context) => _method = context.GetText();

    public override void EnterWord(preconditionsParser.WordContext context) => TakeOperand(context);

    public override void EnterOperator(preconditionsParser.OperatorContext context) => TakeOperand(context);

    public override void EnterNumber(preconditionsParser.NumberContext context) => TakeOperand(context);

    public override void EnterLiteral(preconditionsParser.LiteralContext context) =>
        _params.Add(new(Quotes.Strip(context.GetText()), Parameter.Type.LITERAL));

    public override void EnterReference(preconditionsParser.ReferenceContext context) => _params.Add(new(context.GetText(), Parameter.Type.REF));

    public override void ExitCommand(preconditionsParser.CommandContext context) =>
        _parsedObject.addStatement(new Precondition(_negated, new(_method, _params), _currentContext switch
        {
            Context.COUNTER => Precondition.Type.COUNTER,
            Context.METHOD => Precondition.Type.COMMAND,
            _ => Precondition.Type.NONE,
        }));

    public override void VisitErrorNode(IErrorNode node) => throw new ArgumentException(node.GetText());

    void TakeOperand(ParserRuleContext context)
    {
        if (_currentContext == Context.COUNTER) _params.Add(new(context.GetText(), Parameter.Type.LITERAL));
    }
}

/*
 * Builds a Precondition from each command in a preconditions text as a tree walker reports its
 * parts. EnterStatement clears what the statement before left behind, the following calls record
 * negation, kind, name and arguments, and ExitCommand adds the finished condition to the
 * ParsedObject. A negation counts only if it is entered before that exit.
 */
using Antlr4.Runtime;
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;
using static Tallowmere.Rules.Language.ParsedObject;

namespace Tallowmere.Rules.Language;

/// <summary>Collects the statements in the parse tree of a preconditions text.</summary>
public class preconditionsRuleListener(ParsedObject parsedObject) : preconditionsBaseListener, IRuleListener
{
    enum Context { METHOD, COUNTER, NONE }

    readonly ParsedObject parsedObject = parsedObject;
    Context currentContext = Context.NONE;
    bool negated;
    string method = "";
    List<Parameter> parameters = [];

    public ParsedObject GetParsedObject() => this.parsedObject;

    /// <summary>
    /// Without this reset a single negation would also turn round the statements after it. The list
    /// is replaced, not cleared, since the previous Command still holds it.
    /// </summary>
    public override void EnterStatement(preconditionsParser.StatementContext context) =>
        (method, parameters, negated, currentContext) = ("", [], false, Context.NONE);

    public override void EnterNegation(preconditionsParser.NegationContext context) => negated = true;

    public override void EnterMethod(preconditionsParser.MethodContext context) => (currentContext, method) = (Context.METHOD, context.GetText());

    public override void EnterCounterCheck(preconditionsParser.CounterCheckContext context) => currentContext = Context.COUNTER;

    public override void EnterCountercommand(preconditionsParser.CountercommandContext context) => method = context.GetText();

    public override void EnterWord(preconditionsParser.WordContext context) => AddOperand(context);

    public override void EnterOperator(preconditionsParser.OperatorContext context) => AddOperand(context);

    public override void EnterNumber(preconditionsParser.NumberContext context) => AddOperand(context);

    public override void EnterLiteral(preconditionsParser.LiteralContext context) =>
        parameters.Add(new(Quotes.Strip(context.GetText()), Parameter.Type.LITERAL));

    public override void EnterReference(preconditionsParser.ReferenceContext context) => parameters.Add(new(context.GetText(), Parameter.Type.REF));

    /// <summary>
    /// If neither a method nor a counter check was entered, the type is NONE and the constructor of
    /// Precondition throws, so no such statement reaches the list.
    /// </summary>
    public override void ExitCommand(preconditionsParser.CommandContext context) =>
        this.parsedObject.addStatement(new Precondition(negated, new(method, parameters), currentContext switch
        {
            Context.COUNTER => Precondition.Type.COUNTER,
            Context.METHOD => Precondition.Type.COMMAND,
            _ => Precondition.Type.NONE,
        }));

    public override void VisitErrorNode(IErrorNode node) => throw new ArgumentException(node.GetText());

    /// <summary>
    /// Takes operands for counter checks only, as text and in their order: the word score, the
    /// operator &gt;= and the number 10 become three literals. Being literals, they are not looked
    /// up as variables by RulesetCheck.
    /// </summary>
    void AddOperand(ParserRuleContext context)
    {
        if (currentContext == Context.COUNTER) parameters.Add(new(context.GetText(), Parameter.Type.LITERAL));
    }
}

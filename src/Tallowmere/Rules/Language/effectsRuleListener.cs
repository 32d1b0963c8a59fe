/*
 * Builds an Effect from each statement of an effects text, driven by the calls of a tree walker. A
 * method, a counter or a deferred rule opens with Begin, which sets the kind and empties the
 * collected name and arguments; later calls fill these in, and ExitStatement packs them into the
 * ParsedObject. Begin must therefore run before the name and arguments of its statement are read.
 */
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;
using static Tallowmere.Rules.Language.ParsedObject;

namespace Tallowmere.Rules.Language;

/// <summary>Collects the statements in the parse tree of an effects text.</summary>
public class effectsRuleListener(ParsedObject parsedObject) : effectsBaseListener, IRuleListener
{
    enum Context { DEFERED_RULE, METHOD, COUNTER, NONE }

    readonly ParsedObject parsedObject = parsedObject;
    string method = "";
    List<Parameter> parameters = [];
    Context currentContext = Context.NONE;

    public ParsedObject GetParsedObject() => this.parsedObject;

    public override void EnterMethod(effectsParser.MethodContext context) => Begin(Context.METHOD);

    public override void EnterMethodname(effectsParser.MethodnameContext context) => method = context.GetText();

    public override void EnterCounter(effectsParser.CounterContext context) => Begin(Context.COUNTER);

    public override void EnterCountercommand(effectsParser.CountercommandContext context) => method = context.GetText();

    /// <summary>
    /// Effect takes the second parameter as the rule's name, so exactly one value has to be added
    /// before EnterRulename runs. With the number 3 and then the name 'drop', the parameters are 3
    /// and 'drop', and deferredRule becomes drop.
    /// </summary>
    public override void EnterDeferedrule(effectsParser.DeferedruleContext context) => Begin(Context.DEFERED_RULE);

    public override void EnterLiteral(effectsParser.LiteralContext context)
    {
        // Literals count only in a method, whereas strings, numbers and words are added in any
        // context.
        if (currentContext == Context.METHOD) AddLiteral(Quotes.Strip(context.GetText()));
    }

    public override void EnterReference(effectsParser.ReferenceContext context)
    {
        if (currentContext is Context.METHOD or Context.COUNTER) parameters.Add(new(context.GetText(), Parameter.Type.REF));
    }

    public override void EnterString(effectsParser.StringContext context) => AddLiteral(Quotes.Strip(context.GetText()));

    public override void EnterNumber(effectsParser.NumberContext context) => AddLiteral(context.GetText());

    public override void EnterWord(effectsParser.WordContext context) => AddLiteral(context.GetText());

    /// <summary>Adds the name with its quotes, which <see cref="Effect.deferredRule"/> removes.</summary>
    public override void EnterRulename(effectsParser.RulenameContext context) => AddLiteral(context.GetText());

    public override void ExitStatement(effectsParser.StatementContext context)
    {
        // The type is NONE if the statement opened none of the three kinds. Effect accepts that,
        // while Precondition throws for its own NONE.
        this.parsedObject.addStatement(new Effect(new(method, parameters), currentContext switch
        {
            Context.DEFERED_RULE => Effect.Type.DEFER,
            Context.COUNTER => Effect.Type.COUNTER,
            Context.METHOD => Effect.Type.COMMAND,
            _ => Effect.Type.NONE,
        }));
        // Keeps this statement's kind from passing to the next one.
        currentContext = Context.NONE;
    }

    public override void VisitErrorNode(IErrorNode node) => throw new ArgumentException(node.GetText());

    /// <summary>
    /// The list is new because the Command of the previous effect still holds the old one.
    /// </summary>
    void Begin(Context context) => (currentContext, parameters, method) = (context, [], "");

    void AddLiteral(string text) => parameters.Add(new(text, Parameter.Type.LITERAL));
}

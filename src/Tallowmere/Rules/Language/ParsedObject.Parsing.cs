using Antlr4.Runtime;
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;

namespace Tallowmere.Rules.Language;

public partial class ParsedObject
{
    /// <summary>Reads a text in one of the rule languages.</summary>
    /// <exception cref="ArgumentException">The text is refused; the message ends with the text.</exception>
    public static ParsedObject? parseFromString(string? command, parseTypes type) => parseFromString(command, type, reports: null);

    /// <param name="command">The text.</param>
    /// <param name="type">Its language.</param>
    /// <param name="reports">Takes what lexer and parser complain of, which can be more than what makes them refuse a text.</param>
    internal static ParsedObject? parseFromString(string? command, parseTypes type, List<string>? reports)
    {
        // A parser finds fault with a text that says nothing, though it is allowed.
        if (command is not null && command.AsSpan().Trim(" \t").IsEmpty && Enum.IsDefined(type)) return new(tree: null, type);
        try
        {
            var text = CharStreams.fromString(command ?? throw new ArgumentException("There is no text."));
            return type switch
            {
                parseTypes.DEFINITION => Walk(Report(new definitionsParser(Tokens(new definitionsLexer(text), reports)), reports).ruleDef(),
                    type, static parsed => new definitionsRuleListener(parsed)),
                parseTypes.PRECONDITION => Walk(Report(new preconditionsParser(Tokens(new preconditionsLexer(text), reports)), reports).ruleDef(),
                    type, static parsed => new preconditionsRuleListener(parsed)),
                parseTypes.EFFECT => Walk(Report(new effectsParser(Tokens(new effectsLexer(text), reports)), reports).ruleDef(),
                    type, static parsed => new effectsRuleListener(parsed)),
                _ => null,
            };
        }
        catch (Exception failure)
        {
            throw new ArgumentException($"{failure.StackTrace}{failure.Message}\nwhile parsing: {command}", failure);
        }
    }

    static ParsedObject Walk(IParseTree tree, parseTypes type, Func<ParsedObject, IRuleListener> listenTo)
    {
        var listener = listenTo(new(tree, type));
        ParseTreeWalker.Default.Walk(listener, tree);
        return listener.GetParsedObject();
    }

    static CommonTokenStream Tokens(Lexer lexer, List<string>? reports)
    {
        if (reports is not null)
        {
            lexer.RemoveErrorListeners();
            lexer.AddErrorListener(new Reporter(reports));
        }
        return new(lexer);
    }

    static T Report<T>(T parser, List<string>? reports) where T : Parser
    {
        parser.BuildParseTree = true;
        if (reports is null) return parser;
        parser.RemoveErrorListeners();
        parser.AddErrorListener(new Reporter(reports));
        return parser;
    }

    sealed class Reporter(List<string> reports) : IAntlrErrorListener<int>, IAntlrErrorListener<IToken>
    {
        public void SyntaxError(TextWriter output, IRecognizer recognizer, int offendingSymbol, int line, int charPositionInLine, string msg, RecognitionException e) =>
            reports.Add($"column {charPositionInLine}: {msg}");

        public void SyntaxError(TextWriter output, IRecognizer recognizer, IToken offendingSymbol, int line, int charPositionInLine, string msg, RecognitionException e) =>
            reports.Add($"column {charPositionInLine}: {msg}");
    }
}

/// <summary>Turns the parse tree of a text into statements while it is walked.</summary>
interface IRuleListener : IParseTreeListener
{
    ParsedObject GetParsedObject();
}

static class Quotes
{
    /// <summary>A quoted text without its quotes; any other text as it is.</summary>
    public static string Strip(string text) => text.StartsWith('\'') ? text.Replace("'", "") : text;
}

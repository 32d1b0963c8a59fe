using Antlr4.Runtime;
using Antlr4.Runtime.Tree;
using Tallowmere.Rules.Language.Generated;

namespace Tallowmere.Rules.Language;

public partial class ParsedObject
{
    /// <summary>Parses a text of a rule. Returns null if <paramref name="type"/> is not a defined value.</summary>
    /// <exception cref="ArgumentException">The text is null or cannot be parsed; the message ends with the text.</exception>
    public static ParsedObject? parseFromString(string? command, parseTypes type) => parseFromString(command, type, reports: null);

    /// <param name="command">The text, with statements that end with semicolons.</param>
    /// <param name="type">The language of the text.</param>
    /// <param name="reports">
    /// Receives the errors that lexer and parser report, including those from which they recover; null leaves them on the
    /// console.
    /// </param>
    internal static ParsedObject? parseFromString(string? command, parseTypes type, List<string>? reports)
    {
        // An empty text is allowed, but the grammars of preconditions and effects demand at least one statement.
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

    static ParsedObject Walk(IParseTree tree, parseTypes type, Func<ParsedObject, IRuleListener> createListener)
    {
        var listener = createListener(new(tree, type));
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

/// <summary>Builds a <see cref="ParsedObject"/> while ANTLR walks the parse tree of a text.</summary>
interface IRuleListener : IParseTreeListener
{
    ParsedObject GetParsedObject();
}

static class Quotes
{
    /// <summary>Removes the quotes of a quoted text; returns any other text unchanged.</summary>
    public static string Strip(string text) => text.StartsWith('\'') ? text.Replace("'", "") : text;
}

/*
 * Tests how the texts of rules become statements. The same entry point, parseFromString, reads
 * definitions, preconditions and effects, each with its own grammar, and the result is compared as
 * text or, in the last test, by the types of its parts. A further test compares the words of the
 * generated parsers with StatementTables, so the two have to be changed together.
 */
using Antlr4.Runtime;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Language.Generated;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Rules.Language;

public class RuleTextTests
{
    /// <summary>
    /// The expected text is the parsed form written out again: one statement a line, "!" as NOT,
    /// quotes removed and spaces evened out, so "a.b&lt;&gt;this" becomes "a.b &lt;&gt; this". The
    /// "#" effect differs, as it loses its sign and keeps its quotes. An empty or blank text gives
    /// no statements and is no error.
    /// </summary>
    [Theory]
    [InlineData(parseTypes.DEFINITION, "x = tileX this;", "x = tileX this\n")]
    [InlineData(parseTypes.DEFINITION, "n = getCounter level.moves; a = b; c = 'two words'; d = -4;", "n = getCounter level.moves\na = b\nc = two words\nd = -4\n")]
    [InlineData(parseTypes.DEFINITION, "x=-5;\ny = selected;", "x = -5\ny = selected\n")]   // a line break is dropped
    [InlineData(parseTypes.DEFINITION, "", "")]
    [InlineData(parseTypes.PRECONDITION, "!isTile this 'Wall'; isValid this;", "NOT isTile this Wall\nisValid this\n")]
    [InlineData(parseTypes.PRECONDITION, "checkCounter level.moves >= 10;", "checkCounter level.moves >= 10\n")]
    [InlineData(parseTypes.PRECONDITION, "! checkCounter a.b<>this;", "NOT checkCounter a.b <> this\n")]
    [InlineData(parseTypes.PRECONDITION, "checkCounter level.moves =5;", "checkCounter level.moves \n")]   // "=5" is lost
    [InlineData(parseTypes.PRECONDITION, " ", "")]
    [InlineData(parseTypes.EFFECT, "score 5; incrementCounter 'level.moves' 1; setCounter total bonus;", "score 5\nincrementCounter level.moves 1\nsetCounter total bonus\n")]
    [InlineData(parseTypes.EFFECT, "# 3 'refill';", " 3 'refill'\n")]
    [InlineData(parseTypes.EFFECT, "incrementCounter;", "incrementCounter\n")]   // accepted, because the parser repairs it without skipping a token
    public void Rule_texts_are_parsed_into_statements(parseTypes language, string text, string statements) =>
        Assert.Equal(statements, ParsedObject.parseFromString(text, language)!.ToString());

    /// <summary>
    /// The final semicolon is required, even after a single statement, and an empty statement as in
    /// "score 10;;" is refused. A missing parameter is refused in "n = getCounter;", unlike in
    /// "incrementCounter;" above. The message must end with the text exactly as it was passed in.
    /// </summary>
    [Theory]
    [InlineData(parseTypes.DEFINITION, "x = 5")]
    [InlineData(parseTypes.DEFINITION, "left = 5;")]
    [InlineData(parseTypes.DEFINITION, "tileX5 = 1;")]
    [InlineData(parseTypes.DEFINITION, "x = 'level.moves';")]   // only effects quote a full stop
    [InlineData(parseTypes.DEFINITION, "x = ;")]
    [InlineData(parseTypes.DEFINITION, "n = getCounter;")]
    [InlineData(parseTypes.PRECONDITION, "isTile this")]
    [InlineData(parseTypes.PRECONDITION, "!;")]
    [InlineData(parseTypes.PRECONDITION, "!!isTile this;")]
    [InlineData(parseTypes.PRECONDITION, "checkCounter 'moves' > 3;")]
    [InlineData(parseTypes.EFFECT, "score 10;;")]
    [InlineData(parseTypes.EFFECT, "# 2 refill;")]
    [InlineData(parseTypes.EFFECT, "setCounter score 5;")]
    [InlineData(parseTypes.EFFECT, "setCounter level.moves 'a';")]
    public void Invalid_texts_throw_an_exception_that_quotes_them(parseTypes language, string text) =>
        Assert.EndsWith($"\nwhile parsing: {text}", Assert.Throws<ArgumentException>(() => ParsedObject.parseFromString(text, language)).Message);

    [Fact]
    public void The_grammars_contain_exactly_the_statements_of_the_tables()
    {
        // Fails in both directions: for a statement that only the table knows and for a word that
        // only the grammar knows.
        Assert.Equal(StatementTables.Definitions.Keys.Order(), Words(definitionsParser.DefaultVocabulary));
        Assert.Equal(StatementTables.Preconditions.Keys.Order(), Words(preconditionsParser.DefaultVocabulary));
        Assert.Equal(StatementTables.Effects.Keys.Order(), Words(effectsParser.DefaultVocabulary));

        // Goes through the token types from 0 to the highest. Types without a fixed spelling give
        // null and are dropped by OfType; literal names come in quotes, which Trim removes, and
        // signs such as ";" fail the letter test.
        static IEnumerable<string> Words(IVocabulary vocabulary) => Enumerable.Range(0, ((Vocabulary)vocabulary).getMaxTokenType() + 1)
            .Select(token => vocabulary.GetLiteralName(token)?.Trim('\'')).OfType<string>().Where(static word => char.IsLetter(word[0])).Order();
    }

    [Fact]
    public void Literals_and_names_have_different_types_and_comparisons_are_counter_checks()
    {
        var definition = Assert.IsType<ParsedObject.Definition>(ParsedObject.parseFromString("a = b;", parseTypes.DEFINITION)!.statements[0]);
        // The statement is of type LITERAL, but its value b is a REF, since a bare name may stand
        // for something bound elsewhere.
        Assert.Equal((ParsedObject.Definition.Type.LITERAL, ParsedObject.Parameter.Type.REF), (definition.type, definition.literal!.type));
        var check = Assert.IsType<ParsedObject.Precondition>(ParsedObject.parseFromString("checkCounter a < b;", parseTypes.PRECONDITION)!.statements[0]);
        Assert.Equal(ParsedObject.Precondition.Type.COUNTER, check.type);
        // In a comparison both sides are literals, even though a and b are written like the name
        // above.
        Assert.All(check.com.parameters, parameter => Assert.Equal(ParsedObject.Parameter.Type.LITERAL, parameter.type));
    }
}

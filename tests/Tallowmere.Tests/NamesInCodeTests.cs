/*
 * Compiles the game's source in memory and compares the names written in it with the content.
 * Sounds and templates are found as plain literals by their prefix. Texts need more: starting from
 * the key parameter of Localize, FindArguments goes to its calls, Read follows each argument back
 * through parameters, variables and joined strings, and the result is a pattern that some text in
 * the right table must match.
 */
using System.Text.RegularExpressions;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Operations;
using Tallowmere.Board;
using Tallowmere.Progress;
using Tallowmere.UI.Localization;
using Vessel;

namespace Tallowmere.Tests;

/// <summary>Checks that the sounds, templates and texts exist whose names are written in the code. The compiler's model shows to which parameters the names are passed.</summary>
public class NamesInCodeTests : GameTest
{
    const string unknown = ".+";   // a pattern for the parts of a key that are known only at run time

    /// <summary>
    /// The static fields depend on each other in this order, folder, code, calls, and initializers
    /// run from top to bottom, so they must not be rearranged.
    /// </summary>
    static readonly string folder = Path.Combine(Repository.Root!, "src", "Tallowmere");

    /// <summary>
    /// References the assemblies of the running test except the game's own, whose types come from
    /// the source here. Each tree gets its path, because Place reports it.
    /// </summary>
    static readonly CSharpCompilation code = CSharpCompilation.Create("Code",
        Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories).Select(static path => CSharpSyntaxTree.ParseText(File.ReadAllText(path), path: path)),
        ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator)
            .Where(static path => path != typeof(TileController).Assembly.Location).Select(static path => MetadataReference.CreateFromFile(path)));

    /// <summary>
    /// Groups calls by the last name in the called expression, so texts.Localize(key) is found
    /// under "Localize". This only narrows the search: FindArguments then compares the symbols,
    /// since different methods can share a name.
    /// </summary>
    static readonly ILookup<string, InvocationExpressionSyntax> calls = Find<InvocationExpressionSyntax>()
        .ToLookup(static call => call.Expression.DescendantNodesAndSelf().OfType<SimpleNameSyntax>().Last().Identifier.Text);

    [Theory, InlineData("e_sfx_"), InlineData("e_music_"), InlineData("Prefabs/")]
    public void Sounds_and_templates_that_the_code_names_exist(string prefix)
    {
        Templates.AddFrom(typeof(TileController).Assembly);
        var sounds = Content.Ids("Sounds").ToHashSet();
        // Interpolated strings are not literal expressions, so names put together that way are not
        // checked here.
        var names = Find<LiteralExpressionSyntax>().Where(literal => literal.Token.Value is string text && text.StartsWith(prefix, StringComparison.Ordinal))
            .Select(static literal => (Text: literal.Token.ValueText, Place: Place(literal))).ToList();
        // Without this, a search that finds nothing would pass the test.
        Assert.NotEmpty(names);
        var missing = names.FindAll(name => !sounds.Contains(name.Text) && Vessel.Content.Template(name.Text) is null);
        Assert.Empty(missing);
    }

    [Fact]
    public void Texts_for_players_that_the_code_names_exist()
    {
        // The tables go into the database before the assets are announced as loaded, and the check
        // below reads them from the manager's Data.
        foreach (var table in Content.Ids("Texts")) ModelDatabase.AddModel(JsonUtils.DeserializeFromObject<LocData>(Content.Entity("Texts", table))!);
        var texts = App.LocalizationManager;
        App.RaiseAssetsLoaded();
        var localize = code.GetTypeByMetadataName(typeof(LocalizationManager).FullName!)!.GetMembers(nameof(texts.Localize)).Cast<IMethodSymbol>().First();
        // Drops keys of which nothing is known, since ".+" would match any text. Partly known keys
        // such as "tab_.+" stay.
        var keys = FindArguments(localize.Parameters[0], null).Where(static key => key.Key is not (unknown or "")).ToList();
        Assert.NotEmpty(keys);
        // The anchors demand a match of the whole key. For a pattern with an unknown part, one
        // fitting text in the table is enough.
        var missing = keys.FindAll(key => !texts.Data![key.Table!.Value].Loc!.Keys.Any(text => Regex.IsMatch(text, $"^{key.Key}$")));
        Assert.Empty(missing);
    }

    // ---- Tracing texts through the code ----

    /// <summary>Returns the keys that calls pass to a parameter, also through other parameters and variables. If several calls on the way name a table, the last one counts.</summary>
    static IEnumerable<(string Key, LocPackage? Table, string Place)> FindArguments(IParameterSymbol parameter, LocPackage? table) =>
        from syntax in calls[parameter.ContainingSymbol.Name]
        let call = OperationOf(syntax) as IInvocationOperation
        where SymbolEqualityComparer.Default.Equals(call?.TargetMethod, parameter.ContainingSymbol)
        from found in Read(call.Arguments.First(argument => argument.Parameter!.Ordinal == parameter.Ordinal).Value, table ?? TableOf(call))
        select found;

    /// <summary>
    /// The constant value of an enum is its underlying number, hence the int and the cast. Gives
    /// null when the call has no such argument or its value is not constant.
    /// </summary>
    static LocPackage? TableOf(IInvocationOperation call) =>
        call.Arguments.FirstOrDefault(static argument => argument.Parameter!.Type.Name == nameof(LocPackage))?.Value.ConstantValue is { HasValue: true, Value: int table } ? (LocPackage)table : null;

    /// <summary>
    /// Constants come first, so text that the compiler can join itself is read in one piece. It is
    /// escaped because keys are used as patterns. Both sides of a choice are followed, a variable
    /// counts with its initial value only, and anything else becomes the unknown pattern.
    /// </summary>
    static IEnumerable<(string Key, LocPackage? Table, string Place)> Read(IOperation value, LocPackage? table) => value switch
    {
        { ConstantValue: { HasValue: true, Value: string text } } => [(Regex.Escape(text), table, Place(value.Syntax))],
        IConditionalOperation { WhenFalse: { } other } either => [.. Read(either.WhenTrue, table), .. Read(other, table)],
        ICoalesceOperation either => [.. Read(either.Value, table), .. Read(either.WhenNull, table)],
        IParameterReferenceOperation { Parameter: var from } => FindArguments(from, table),
        ILocalReferenceOperation { Local.DeclaringSyntaxReferences: [var declaration] } when declaration.GetSyntax() is VariableDeclaratorSyntax { Initializer.Value: var first } => Read(OperationOf(first), table),
        IBinaryOperation sum => Join([sum.LeftOperand, sum.RightOperand], table),
        IInterpolatedStringOperation text => Join(text.Parts.Select(static part => part is IInterpolationOperation hole ? hole.Expression : ((IInterpolatedStringTextOperation)part).Text), table),
        _ => [(unknown, table, Place(value.Syntax))],
    };

    /// <summary>
    /// Combines each reading of one part with each of the next: "tab_" followed by a choice of "a"
    /// or "b" gives "tab_a" and "tab_b". Table and place are those of the first part. There must be
    /// at least one part, as Aggregate has no seed.
    /// </summary>
    static IEnumerable<(string Key, LocPackage? Table, string Place)> Join(IEnumerable<IOperation> parts, LocPackage? table) =>
        parts.Select(part => Read(part, table)).Aggregate(static (all, next) => from first in all from second in next select first with { Key = first.Key + second.Key });

    // ---- The code ----

    static IEnumerable<T> Find<T>() where T : SyntaxNode => code.SyntaxTrees.SelectMany(static tree => tree.GetRoot().DescendantNodes().OfType<T>());

    /// <summary>
    /// Can be null despite the sign, which FindArguments allows for with its "as" and "?.".
    /// </summary>
    static IOperation OperationOf(SyntaxNode node) => code.GetSemanticModel(node.SyntaxTree).GetOperation(node)!;

    /// <summary>
    /// The compiler counts lines from 0 and editors from 1, hence the addition.
    /// </summary>
    static string Place(SyntaxNode node) => FormattableString.Invariant($"{Path.GetRelativePath(folder, node.SyntaxTree.FilePath)}:{node.GetLocation().GetLineSpan().StartLinePosition.Line + 1}");
}

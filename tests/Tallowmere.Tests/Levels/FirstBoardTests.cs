using Newtonsoft.Json.Linq;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

/// <summary>The boards as players see them when a level opens.</summary>
public class FirstBoardTests
{
    const int ShortestWord = 3, RowsInView = 7;
    const string Orb = "1";

    static readonly string[] rude =
        [.. File.ReadLines(Path.Combine(AppContext.BaseDirectory, "offensive.txt")).Where(static line => !line.StartsWith('#')).SelectMany(static line => line.Split(' ', StringSplitOptions.RemoveEmptyEntries))];

    /// <summary>Rude texts that are in no word list, in the same notation as offensive.txt. They are noticed only in a straight line.</summary>
    static readonly string[] rudeInLines = [.. rude, "wtf", "nig*"];

    /// <summary>The rude words that the game accepts, in capital letters.</summary>
    static readonly Lazy<HashSet<string>> rudeWords = new(static () =>
        [.. CommonWords.Words("dictionary_default_en").Where(static word => word.Length >= ShortestWord && IsRude(word, rude)).Select(static word => word.ToUpperInvariant())]);

    static readonly Lazy<HashSet<string>> rudeBeginnings = new(static () => [.. rudeWords.Value.SelectMany(static word => Enumerable.Range(1, word.Length).Select(length => word[..length]))]);

    static readonly Lazy<WordDictionary> words = new(static () => WordDictionary.IngestDictionary("dictionary_default_en"));

    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void No_row_column_or_diagonal_contains_a_rude_word(string id) => Assert.Empty(Lines(Board(id)).SelectMany(FindRude));

    /// <summary>A drag may bend, but not in levels whose words lie in straight lines.</summary>
    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void No_drag_spells_a_rude_word(string id)
    {
        if ((string?)Level(id)["ruleSet"] != "e_rules_lines") Assert.DoesNotContain(Drags(Board(id)), rudeWords.Value.Contains);
    }

    /// <summary>Only an orb that falls makes a board scroll.</summary>
    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void A_board_that_never_scrolls_has_no_rows_out_of_view(string id) =>
        Assert.True(Board(id) is var board && (board.Length <= RowsInView || board.Any(static row => row.Contains(Orb))), $"{board.Length} rows");

    [Theory]
    [InlineData("XTURDL", "turd")]
    [InlineData("GRASS", "")]   // a part of an ordinary word
    [InlineData("GRASXASS", "ass")]
    [InlineData("AS$S", "")]
    [InlineData("QPORNQ", "porn qporn pornq qpornq")]
    public void Rude_words_are_found_outside_of_ordinary_words(string line, string found) =>
        Assert.Equal(found.Split(' ', StringSplitOptions.RemoveEmptyEntries).Order(), FindRude(line.ToLowerInvariant()).Order());

    static JToken Level(string id) => Content.Entity("Levels", id)["components"]!["level"]!;

    static string[][] Board(string id) => Level(id)["gridLayout"]!.ToObject<string[][]>()!;

    /// <summary>The texts of all rows, columns and diagonals, in both directions.</summary>
    static IEnumerable<string> Lines(string[][] board)
    {
        int rows = board.Length, columns = board[0].Length;
        for (var y = 0; y < rows; y++)
            for (var x = 0; x < columns; x++)
                for (var dx = -1; dx <= 1; dx++)
                    for (var dy = -1; dy <= 1; dy++)
                        if ((dx, dy) != (0, 0) && !IsInside(x - dx, y - dy)) yield return Read(x, y, dx, dy);

        bool IsInside(int x, int y) => x >= 0 && x < columns && y >= 0 && y < rows;

        string Read(int x, int y, int dx, int dy)
        {
            var line = "";
            for (; IsInside(x, y); (x, y) = (x + dx, y + dy)) line += board[y][x].ToLowerInvariant();
            return line;
        }
    }

    /// <summary>The texts that a drag over neighbouring letters can spell, as far as a rude word begins with them.</summary>
    static IEnumerable<string> Drags(string[][] board)
    {
        return Enumerable.Range(0, board.Length).SelectMany(y => Enumerable.Range(0, board[y].Length).SelectMany(x => Follow([(x, y)], "")));

        IEnumerable<string> Follow((int X, int Y)[] path, string beginning)
        {
            var (x, y) = path[^1];
            var text = beginning + board[y][x];
            if (!rudeBeginnings.Value.Contains(text)) yield break;
            yield return text;
            for (var nextY = Math.Max(0, y - 1); nextY <= Math.Min(board.Length - 1, y + 1); nextY++)
                for (var nextX = Math.Max(0, x - 1); nextX <= Math.Min(board[y].Length - 1, x + 1); nextX++)
                    if (!path.Contains((nextX, nextY)))
                        foreach (var longer in Follow([.. path, (nextX, nextY)], text)) yield return longer;
        }
    }

    /// <summary>The rude words in a line, without those that are a part of an ordinary word there, as in "grass".</summary>
    static List<string> FindRude(string line)
    {
        var found = new List<Range>();
        var ordinary = new List<Range>();
        for (var start = 0; start < line.Length; start++)
            for (var end = start + ShortestWord; end <= line.Length && line[end - 1] is >= 'a' and <= 'z'; end++)
            {
                var word = line[start..end];
                if (IsRude(word, rudeInLines)) found.Add(start..end);
                else if (words.Value.isWord(word)) ordinary.Add(start..end);
            }
        found.RemoveAll(bad => ordinary.Exists(good => good.Start.Value <= bad.Start.Value && bad.End.Value <= good.End.Value));
        return found.ConvertAll(part => line[part]);
    }

    static bool IsRude(string word, string[] patterns) => patterns.Any(line => (line[0], line[^1]) switch
    {
        ('*', '*') => word.Contains(line[1..^1], StringComparison.Ordinal),
        (_, '*') => word.StartsWith(line[..^1], StringComparison.Ordinal),
        _ => word == line,
    });
}

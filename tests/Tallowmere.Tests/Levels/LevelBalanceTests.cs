using System.Diagnostics;
using System.Globalization;
using System.Text;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>
/// Bots that play like ordinary people play every level 20 times. They notice 2, 3 or 6 words at a time, and tap letters anywhere or only drag. The table of their
/// wins and stars is written to artifacts/balance.md. This takes minutes, so it runs only on request:
/// dotnet test --project tests/Tallowmere.Tests --explicit only --filter-class '*LevelBalanceTests'
/// </summary>
[Collection(nameof(GameCollection))]
public sealed class LevelBalanceTests(ITestOutputHelper output) : IDisposable
{
    const int Plays = 20, Processes = 4, FewestWinsTapping = 14, FewestWinsDragging = 6;

    /// <summary>The share of the work that a process does, as "its index/the number of processes". A scene needs the whole process, so several play at once.</summary>
    const string ShareVariable = "BALANCE_SHARE";

    /// <summary>Ids of levels, separated by commas, if only those are to be played.</summary>
    const string LevelsVariable = "BALANCE_LEVELS";

    static readonly (int WordsInSight, bool IsDragging)[] players = [(2, false), (3, false), (6, false), (2, true), (3, true), (6, true)];

    /// <summary>The players with three words in sight, as indexes of <see cref="players"/>.</summary>
    const int Tapping = 1, Dragging = 4;

    public void Dispose()
    {
        TimeStamp.Clock = TimeProvider.System;
        SharedRandom.Generator = new();
    }

    [Fact(Explicit = true)]
    public async Task Players_who_notice_three_words_win_every_level_often_by_tapping_and_sometimes_by_dragging()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Repository.Root ?? Environment.CurrentDirectory, "artifacts")).FullName;
        if (Environment.GetEnvironmentVariable(ShareVariable) is { } share)
        {
            PlayShare(folder, share);
            return;
        }
        await Task.WhenAll(Enumerable.Range(0, Processes).Select(static index => RunShare($"{index}/{Processes}")));
        var plays = Enumerable.Range(0, Processes).SelectMany(index => File.ReadLines(PartFile(folder, index))).Select(Entry.Parse).ToLookup(static entry => (entry.Level, entry.Player));
        var levels = plays.Select(static group => group.Key.Level).Distinct().Order().ToList();
        var table = Describe(levels, plays);
        File.WriteAllText(Path.Combine(folder, "balance.md"), table);
        output.WriteLine(table);
        Assert.DoesNotContain(levels, level => Wins(level, Tapping) < FewestWinsTapping || Wins(level, Dragging) < FewestWinsDragging);

        int Wins(string level, int player) => plays[(level, player)].Count(static entry => entry.Stars > 0);
    }

    static string PartFile(string folder, int index) => Path.Combine(folder, $"balance-{index}.txt");

    /// <summary>Plays every level of a share, and writes a line for each play.</summary>
    static void PlayShare(string folder, string share)
    {
        var parts = share.Split('/').Select(static number => int.Parse(number, CultureInfo.InvariantCulture)).ToArray();
        var levels = Environment.GetEnvironmentVariable(LevelsVariable) is { Length: > 0 } chosen ? chosen.Split(',') : Content.Ids("Levels");
        var work = from level in levels from player in Enumerable.Range(0, players.Length) select (level, player);
        File.WriteAllLines(PartFile(folder, parts[0]), work.Where((_, index) => index % parts[1] == parts[0])
            .SelectMany(static part => Enumerable.Range(1, Plays).Select(seed => Play(part.level, part.player, seed).ToString())));
    }

    static Entry Play(string level, int player, int seed)
    {
        SharedRandom.Generator = new(seed);
        var (wordsInSight, isDragging) = players[player];
        var result = Playthrough.Play(level, (scene, clock) => new OrdinaryPlayer(scene, clock, new(seed), wordsInSight, isDragging)).Result;
        return new(level, player, result.IsWon ? result.Stars : result.IsSafe ? 1 : 0, result.Score);   // a player who is safe, but sees no word to drag, can tap any to end the level
    }

    static string Describe(List<string> levels, ILookup<(string Level, int Player), Entry> plays)
    {
        var table = new StringBuilder($"Of {Plays} plays: won (with two stars, with three), average score\n\n| level |");
        foreach (var (wordsInSight, isDragging) in players) table.Append(CultureInfo.InvariantCulture, $" {(isDragging ? "dragging" : "tapping")}, {wordsInSight} words |");
        table.Append("\n|---|").Insert(table.Length, "---|", players.Length).Append('\n');
        foreach (var level in levels)
        {
            table.Append(CultureInfo.InvariantCulture, $"| {level} |");
            for (var player = 0; player < players.Length; player++)
            {
                var entries = plays[(level, player)].ToList();
                table.Append(CultureInfo.InvariantCulture, $" {WithStars(1)} ({WithStars(2)}, {WithStars(3)}) {entries.Average(static entry => entry.Score):0} |");

                int WithStars(int stars) => entries.Count(entry => entry.Stars >= stars);
            }
            table.Append('\n');
        }
        return table.ToString();
    }

    static async Task RunShare(string share)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!, ["-explicit", "only", "-class", typeof(LevelBalanceTests).FullName!]) { RedirectStandardOutput = true, RedirectStandardError = true };
        start.Environment[ShareVariable] = share;
        using var process = Process.Start(start)!;
        var outputs = await Task.WhenAll(process.StandardOutput.ReadToEndAsync(), process.StandardError.ReadToEndAsync());
        await process.WaitForExitAsync();
        Assert.True(process.ExitCode == 0, outputs[0]);
    }

    /// <summary>The result of one play.</summary>
    /// <param name="Player">An index of <see cref="players"/>.</param>
    /// <param name="Stars">0 if the level was lost.</param>
    sealed record Entry(string Level, int Player, int Stars, int Score)
    {
        public static Entry Parse(string line)
        {
            var parts = line.Split(' ');
            return new(parts[0], Number(1), Number(2), Number(3));

            int Number(int index) => int.Parse(parts[index], CultureInfo.InvariantCulture);
        }

        public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{Level} {Player} {Stars} {Score}");
    }
}

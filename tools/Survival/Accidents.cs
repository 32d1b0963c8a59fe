using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Survival;

/// <summary>
/// Deletes and damages each file of the game's data folder in turn. After each damage it starts the real game twice at once, kills both processes,
/// repeats that, and expects one running game with all coins each time. Needs no screen.
/// </summary>
public static partial class Accidents
{
    const int Coins = 12_345;

    /// <summary>How long the games may take to load the player.</summary>
    static readonly TimeSpan loadingTimeout = TimeSpan.FromMinutes(2);

    /// <summary>The kinds of damage, each with the action that does it to a file.</summary>
    static readonly (string Name, Action<string> Apply)[] damages =
    [
        ("deleted", File.Delete),
        ("emptied", static file => File.WriteAllBytes(file, [])),
        ("cut in half", static file => File.WriteAllBytes(file, File.ReadAllBytes(file)[..(int)(new FileInfo(file).Length / 2)])),
        ("overwritten", static file => File.WriteAllBytes(file, Encoding.ASCII.GetBytes(new string('?', (int)new FileInfo(file).Length)))),
    ];

    /// <summary>Returns a line of text for each damage that the game has survived. Throws an exception if coins are missing or two games run at once.</summary>
    /// <param name="isSelected">Selects the files to damage by their path in the data folder; null for all.</param>
    public static async IAsyncEnumerable<string> Run(Predicate<string>? isSelected = null)
    {
        if (!OperatingSystem.IsLinux()) throw new PlatformNotSupportedException("This works only on Linux, where the game can use another data folder.");

        var home = Directory.CreateTempSubdirectory("accidents").FullName;
        try
        {
            var original = Path.Combine(home, "original");
            var folder = Directory.CreateDirectory(Path.Combine(original, nameof(Tallowmere))).FullName;
            using (var creator = Process.Start("dotnet", [typeof(Accidents).Assembly.Location, "settle", folder, $"{Coins}"]))
            {
                await creator.WaitForExitAsync();
                if (creator.ExitCode != 0) throw new InvalidOperationException("The data folder with a saved player could not be created.");
            }
            await Play(original);   // adds the files that only a killed game leaves behind

            string[] files = [.. Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(folder, file)).Where(file => isSelected?.Invoke(file) ?? true).Order()];
            var number = 0;
            foreach (var file in files)
                foreach (var (name, apply) in damages)
                {
                    var copy = Path.Combine(home, $"{++number}");
                    Copy(original, copy);
                    apply(Path.Combine(copy, nameof(Tallowmere), file));
                    try
                    {
                        await Play(copy);
                        await Play(copy);
                    }
                    catch (Exception failure) { throw new InvalidOperationException($"{file} was {name}: {failure.Message}", failure); }
                    Directory.Delete(copy, recursive: true);
                    yield return $"{file} was {name}: nothing is lost";
                }
        }
        finally { Directory.Delete(home, recursive: true); }
    }

    /// <summary>Starts two games at once, checks that exactly one of them loads the player with all coins, and kills them.</summary>
    static async Task Play(string home)
    {
        using Process one = Start(home), other = Start(home);
        try
        {
            var found = await Task.WhenAll(FindCoins(one), FindCoins(other)).WaitAsync(loadingTimeout);
            if (found is not ([Coins, null] or [null, Coins])) throw new InvalidOperationException($"The two games have loaded {found[0]?.ToString(CultureInfo.InvariantCulture) ?? "no"} and {found[1]?.ToString(CultureInfo.InvariantCulture) ?? "no"} coins.");
        }
        finally
        {
            one.Kill();
            other.Kill();
            await Task.WhenAll(one.WaitForExitAsync(), other.WaitForExitAsync());
        }
    }

    static Process Start(string home) => Process.Start(new ProcessStartInfo("dotnet", [typeof(Tallowmere.Program).Assembly.Location])
    {
        RedirectStandardError = true,
        Environment = { ["XDG_DATA_HOME"] = home, ["SDL_VIDEO_DRIVER"] = "dummy", ["SDL_AUDIO_DRIVER"] = "dummy", ["VESSEL_SOFTWARE"] = "1" },
    })!;

    /// <summary>Returns the number of coins that a game logs; null if it exits before, as the second of two games does.</summary>
    static async Task<int?> FindCoins(Process game)
    {
        while (await game.StandardError.ReadLineAsync() is { } line)
            if (CoinsLine().Match(line) is { Success: true } match)
            {
                _ = game.StandardError.ReadToEndAsync();   // empties the pipe, since the game would block when it is full
                return int.Parse(match.Groups[1].Value, CultureInfo.InvariantCulture);
            }
        return null;
    }

    [GeneratedRegex(@"^Player \d+ has (\d+) coins$")]
    private static partial Regex CoinsLine();

    static void Copy(string from, string to)
    {
        foreach (var file in Directory.GetFiles(from, "*", SearchOption.AllDirectories))
        {
            var place = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.Copy(file, place);
        }
    }
}

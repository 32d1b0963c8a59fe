using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Survival;

/// <summary>
/// Deletes and damages each file of the game's data folder in turn. After each accident it starts the real game, twice at once, kills it, starts
/// it again, and expects the same coins every time. The games need no screen.
/// </summary>
public static partial class Accidents
{
    const int Coins = 12_345;

    static readonly TimeSpan patience = TimeSpan.FromMinutes(2);

    static readonly (string Name, Action<string> Happens)[] kinds =
    [
        ("deleted", File.Delete),
        ("emptied", static file => File.WriteAllBytes(file, [])),
        ("cut in half", static file => File.WriteAllBytes(file, File.ReadAllBytes(file)[..(int)(new FileInfo(file).Length / 2)])),
        ("overwritten", static file => File.WriteAllBytes(file, Encoding.ASCII.GetBytes(new string('?', (int)new FileInfo(file).Length)))),
    ];

    /// <summary>Reports each accident, and throws an exception when coins are missing or two games run at once.</summary>
    /// <param name="isTried">Which files to try, by their path in the data folder; null for all.</param>
    public static async IAsyncEnumerable<string> Run(Predicate<string>? isTried = null)
    {
        if (!OperatingSystem.IsLinux()) throw new PlatformNotSupportedException("Only on Linux can the game be given another data folder.");

        var home = Directory.CreateTempSubdirectory("accidents").FullName;
        try
        {
            var original = Path.Combine(home, "original");
            var folder = Directory.CreateDirectory(Path.Combine(original, nameof(Tallowmere))).FullName;
            using (var settler = Process.Start("dotnet", [typeof(Accidents).Assembly.Location, "settle", folder, $"{Coins}"]))
            {
                await settler.WaitForExitAsync();
                if (settler.ExitCode != 0) throw new InvalidOperationException("Nobody has begun to play.");
            }
            await Play(original);   // so that the folder has all the files that a killed game leaves

            string[] files = [.. Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(folder, file)).Where(file => isTried?.Invoke(file) ?? true).Order()];
            var number = 0;
            foreach (var file in files)
                foreach (var (name, happens) in kinds)
                {
                    var copy = Path.Combine(home, $"{++number}");
                    Copy(original, copy);
                    happens(Path.Combine(copy, nameof(Tallowmere), file));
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

    /// <summary>Starts two games at once, and kills the one that runs as soon as its player has loaded.</summary>
    static async Task Play(string home)
    {
        using Process one = Start(home), other = Start(home);
        try
        {
            var found = await Task.WhenAll(FindCoins(one), FindCoins(other)).WaitAsync(patience);
            if (found is not ([Coins, null] or [null, Coins])) throw new InvalidOperationException($"The games have found {found[0]?.ToString(CultureInfo.InvariantCulture) ?? "no"} and {found[1]?.ToString(CultureInfo.InvariantCulture) ?? "no"} coins.");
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

    /// <summary>Returns how many coins a game logs; null if it ends before, as a second one does.</summary>
    static async Task<int?> FindCoins(Process game)
    {
        while (await game.StandardError.ReadLineAsync() is { } line)
            if (CoinsLine().Match(line) is { Success: true } match)
            {
                _ = game.StandardError.ReadToEndAsync();   // or the game would wait once the pipe is full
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

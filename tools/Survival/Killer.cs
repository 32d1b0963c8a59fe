using System.Diagnostics;
using System.Globalization;
using Tallowmere.Backend;

namespace Survival;

/// <summary>
/// Starts the game repeatedly for the same player (see <see cref="Life"/>), kills it at random moments, lets calls to the services fail, and checks that
/// nothing is lost.
/// </summary>
/// <param name="seed">The seed of the random numbers; null for a new one each time.</param>
public sealed class Killer(int? seed = null)
{
    /// <summary>In every third life, the local copy of the player is deleted, so that the game has to continue with the uploaded one.</summary>
    const int LivesPerCopy = 3;

    /// <summary>The failures of service calls.</summary>
    static readonly Fault[] faultKinds = [Fault.NotProcessed, Fault.NoAnswer, Fault.CutOff, Fault.Garbage, Fault.Status(500), Fault.Status(503)];

    readonly Random random = seed is { } known ? new(known) : new();

    /// <summary>The holdings that the game has reported last.</summary>
    public Holdings Saved { get; private set; }

    /// <summary>The holdings at the last successful upload; the default value if there was none.</summary>
    public Holdings Uploaded { get; private set; }

    /// <summary>Returns a line of text for each life. Throws an exception if something is lost.</summary>
    public IEnumerable<string> Run(int lives)
    {
        var folder = Directory.CreateTempSubdirectory("survival");
        try
        {
            using var server = BackendServer.Start(new() { Folder = Path.Combine(folder.FullName, "backend") }).GetAwaiter().GetResult();
            string[] arguments = [typeof(Killer).Assembly.Location, "live", folder.FullName, $"{server.Address}", DateTimeOffset.UtcNow.ToString("O", CultureInfo.InvariantCulture)];
            for (var life = 1; life <= lives; life++)
            {
                var isCopyDeleted = life % LivesPerCopy == 0;
                if (isCopyDeleted) Saved = Uploaded;
                using var process = Process.Start(new ProcessStartInfo("dotnet", [.. arguments, $"{isCopyDeleted}"]) { RedirectStandardOutput = true, RedirectStandardError = true })!;
                string end;
                try { end = Watch(process, server.Faults); }
                finally { process.Kill(); }
                yield return $"Life {life}: {end}";
            }
        }
        finally { folder.Delete(recursive: true); }
    }

    /// <summary>Reads the reports of one life until it ends, and checks each against the one before. Kills the game after a random number of saves.</summary>
    string Watch(Process process, FaultInjector faults)
    {
        var errors = process.StandardError.ReadToEndAsync();
        var (last, saves) = (random.Next(1, 60), 0);
        while (process.StandardOutput.ReadLine() is { } line)
        {
            if (line.Split(' ', 2) is not [var what, var holdings] || what == "stopped") throw new InvalidOperationException($"The game reported: {line}");
            var now = Holdings.Parse(holdings);
            if (!now.Follows(Saved)) throw new InvalidOperationException($"Something was lost. Last saved: {Saved}. Now the game reports: {line}");
            Saved = now;
            if (what == "uploaded") Uploaded = now;
            if (random.Next(8) == 0) faults.Plan(faultKinds[random.Next(faultKinds.Length)], "blob");
            if (what != "found" && ++saves == last) _ = Kill(process);
        }
        process.WaitForExit();
        return saves >= last ? $"{saves} saves; {Saved}" : throw new InvalidOperationException($"The game has exited by itself: {errors.Result}");
    }

    /// <summary>Kills the game after up to 30 ms, so that it can happen in the middle of any action.</summary>
    async Task Kill(Process process)
    {
        await Task.Delay(TimeSpan.FromMilliseconds(random.NextDouble() * 30));
        process.Kill();
    }
}

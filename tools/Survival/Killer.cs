using System.Diagnostics;
using System.Globalization;
using Tallowmere.Backend;

namespace Survival;

/// <summary>Lets a player live again and again with one computer and one account, kills them at any moment, and lets calls to the services go wrong.</summary>
public sealed class Killer(int? seed = null)
{
    /// <summary>Every third life begins without the computer's copy of the player, so it has to go on from the uploaded one.</summary>
    const int LivesPerCopy = 3;

    static readonly Fault[] kinds = [Fault.Unheard, Fault.NoAnswer, Fault.CutOff, Fault.Garbage, Fault.Status(500), Fault.Status(503)];

    readonly Random random = seed is { } known ? new(known) : new();

    /// <summary>What the player had when they were last seen.</summary>
    public Holdings Saved { get; private set; }

    /// <summary>What the player had at the last upload that succeeded.</summary>
    public Holdings Uploaded { get; private set; }

    /// <summary>Tells of each life, and fails when something is lost.</summary>
    public IEnumerable<string> Run(int lives)
    {
        var folder = Directory.CreateTempSubdirectory("survival");
        try
        {
            using var server = BackendServer.Start(new() { Folder = Path.Combine(folder.FullName, "backend") }).GetAwaiter().GetResult();
            string[] arguments = [typeof(Killer).Assembly.Location, "live", folder.FullName, $"{server.Address}", DateTimeOffset.UtcNow.ToString("O", CultureInfo.InvariantCulture)];
            for (var life = 1; life <= lives; life++)
            {
                var isCopyLost = life % LivesPerCopy == 0;
                if (isCopyLost) Saved = Uploaded;
                using var process = Process.Start(new ProcessStartInfo("dotnet", [.. arguments, $"{isCopyLost}"]) { RedirectStandardOutput = true, RedirectStandardError = true })!;
                string end;
                try { end = Watch(process, server.Faults); }
                finally { process.Kill(); }
                yield return $"Life {life}: {end}";
            }
        }
        finally { folder.Delete(recursive: true); }
    }

    /// <summary>Looks at one life until it ends: what it finds, saves and uploads has to follow what was saved last.</summary>
    string Watch(Process process, FaultSwitch faults)
    {
        var complaints = process.StandardError.ReadToEndAsync();
        var (last, saves) = (random.Next(1, 60), 0);
        while (process.StandardOutput.ReadLine() is { } line)
        {
            if (line.Split(' ', 2) is not [var what, var holdings] || what == "stopped") throw new InvalidOperationException($"The game has {line}");
            var now = Holdings.Parse(holdings);
            if (!now.Follows(Saved)) throw new InvalidOperationException($"Something is lost. Saved was {Saved}, and now it has {line}");
            Saved = now;
            if (what == "uploaded") Uploaded = now;
            if (random.Next(8) == 0) faults.Plan(kinds[random.Next(kinds.Length)], "blob");
            if (what != "found" && ++saves == last) _ = Kill(process);
        }
        process.WaitForExit();
        return saves >= last ? $"{saves} saves; {Saved}" : throw new InvalidOperationException($"The game has ended by itself: {complaints.Result}");
    }

    /// <summary>In the middle of whatever comes next.</summary>
    async Task Kill(Process process)
    {
        await Task.Delay(TimeSpan.FromMilliseconds(random.NextDouble() * 30));
        process.Kill();
    }
}

using System.Globalization;
using Survival;

// Shows that what was won stays won, however the game ends: dotnet run --project tools/Survival -- [LIVES]
// and whichever file is lost or damaged: dotnet run --project tools/Survival -- files
switch (args)
{
    case ["live", var folder, var services, var since, var isCopyLost]:
        using (var life = new Life(folder, new(services), DateTimeOffset.Parse(since, CultureInfo.InvariantCulture), bool.Parse(isCopyLost))) life.Live();
        break;
    case ["settle", var folder, var coins]:
        Settler.Settle(folder, int.Parse(coins, CultureInfo.InvariantCulture));
        break;
    case ["files"]:
        await foreach (var line in Accidents.Run()) Console.WriteLine(line);
        break;
    default:
        var lives = args is [var number] ? int.Parse(number, CultureInfo.InvariantCulture) : 20;
        var killer = new Killer();
        foreach (var line in killer.Run(lives)) Console.WriteLine(line);
        if (killer.Uploaded == default) throw new InvalidOperationException("In all these lives, no upload has succeeded.");
        break;
}

using System.Globalization;
using Survival;

// Checks that players keep what they have won:
//   dotnet run --project tools/Survival -- [LIVES]   when the game is killed, that many times (20 by default)
//   dotnet run --project tools/Survival -- files     when files of the data folder are deleted or damaged
// The other arguments are used by this program to start itself.
switch (args)
{
    case ["live", var folder, var services, var since, var isCopyDeleted]:
        using (var life = new Life(folder, new(services), DateTimeOffset.Parse(since, CultureInfo.InvariantCulture), bool.Parse(isCopyDeleted))) life.Run();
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
        if (killer.Uploaded == default) throw new InvalidOperationException("No upload has succeeded, so the uploaded state was never tested.");
        break;
}

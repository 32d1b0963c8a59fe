using System.Globalization;
using Survival;

// Shows that what was won stays won, however the game ends: dotnet run --project tools/Survival -- [LIVES]
if (args is ["live", var folder, var services, var since])
{
    using var life = new Life(folder, new(services), DateTimeOffset.Parse(since, CultureInfo.InvariantCulture));
    life.Live();
    return;
}

var lives = args is [var number] ? int.Parse(number, CultureInfo.InvariantCulture) : 20;
foreach (var line in new Killer().Run(lives)) Console.WriteLine(line);

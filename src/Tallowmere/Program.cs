using Quarro.Core.VesselUtil;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Vessel;
using Vessel.Desktop;

namespace Tallowmere;

/// <summary>Starts the game.</summary>
public static class Program
{
    public static int Main()
    {
        using var local = new LocalServices();
        Func<ServicesAddress> findServices = ServicesAddress.Configured is { } named ? () => named : local.Start;
        Task.Run(findServices);
        var preparations = Preparations.Begin();
        Preferences.Current = new(Path.Combine(Device.DataPath, "preferences.json"));
        try
        {
            GameWindow.Run(new("Tallowmere"), scene =>
            {
                VesselCore.Start();
                var app = GameScene.Begin(scene, findServices, preparations);
                app.LoadingComplete += static () => Rehearsal.Compile(typeof(Program).Assembly, typeof(Rehearsal).Assembly);   // while the player looks at the title
            });
        }
        catch (NoWindowException missing)
        {
            Console.Error.WriteLine(missing.Message);
            return 1;
        }
        return 0;
    }
}

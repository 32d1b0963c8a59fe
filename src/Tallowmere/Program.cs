using Quarro.Core.VesselUtil;
using Tallowmere.App.Kit;
using Tallowmere.Levels.Play;
using Vessel.Desktop;

namespace Tallowmere;

/// <summary>Starts the game.</summary>
public static class Program
{
    public static int Main()
    {
        GameFlow.Prepare();
        GameWindow.Run(new("Tallowmere"), static scene =>
        {
            VesselCore.Start();
            var services = OnlineServices.Begin(scene);   // opens what earlier starts have saved
            var game = GameFlow.Begin(scene);
            game.Follow(services);
            game.StartFirst();
        });
        return 0;
    }
}

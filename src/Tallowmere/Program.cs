using Quarro.Core.VesselUtil;
using Tallowmere.App.Kit;
using Tallowmere.Levels.Play;
using Vessel;
using Vessel.Desktop;
using Vessel.Motion;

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
            Tweens.Later(game, .5f, static () => Rehearsal.Compile(typeof(Program).Assembly, typeof(Rehearsal).Assembly));   // while the player looks at the first board
        });
        return 0;
    }
}

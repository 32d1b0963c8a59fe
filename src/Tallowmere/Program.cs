using Quarro.Core.VesselUtil;
using Tallowmere.App;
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
        GameScene.Prepare();
        GameWindow.Run(new("Tallowmere"), static scene =>
        {
            VesselCore.Start();
            var services = OnlineServices.Begin(scene);   // opens what earlier starts have saved
            var game = GameScene.Begin(scene).Object.Get<GameFlow>()!;
            game.Follow(services);
            game.StartFirst();
            Tweens.Later(game, .5f, static () => Rehearsal.Compile(typeof(Program).Assembly, typeof(Rehearsal).Assembly));   // while the player looks at the first board
        });
        return 0;
    }
}

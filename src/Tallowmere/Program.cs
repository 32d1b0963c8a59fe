using Tallowmere.Levels.Play;
using Vessel.Desktop;

namespace Tallowmere;

/// <summary>Starts the game.</summary>
public static class Program
{
    public static int Main()
    {
        GameWindow.Run(new("Tallowmere"), static scene => GameFlow.Begin(scene).StartFirst());
        return 0;
    }
}

using Tallowmere.UI;
using Vessel;
using Vessel.Desktop;
using Vessel.Drawing;

namespace Tallowmere;

/// <summary>Starts the game.</summary>
public static class Program
{
    public static int Main()
    {
        GameWindow.Run(new("Tallowmere"), static scene =>
        {
            scene.Create("Camera").Add<Camera>();
            var canvas = Canvas.Make("Canvas").Object;
            var ground = new SceneObject("Town", canvas);
            ground.Add<Picture>(p => p.Sprite = Town.High);
            ground.Add<FillsView>();
            scene.Add(canvas);
        });
        return 0;
    }
}

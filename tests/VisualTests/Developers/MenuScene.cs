using System.Numerics;
using Tallowmere.DebugMenu;
using VisualTests.Shell;

namespace VisualTests.Developers;

/// <summary>The game of somebody who develops it, in a window of any shape.</summary>
public abstract class MenuScene : ShellScene
{
    protected virtual Vector2 Size => new(1080, 1920);

    protected override void Furnish()
    {
        AppConfig.IsForDevelopers = true;
        base.Furnish();
        AppConfig.IsForDevelopers = false;   // the menus have their pages now
        Scene.ScreenSize = Size;
    }
}

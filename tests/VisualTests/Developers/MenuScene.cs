using System.Numerics;
using Tallowmere.DebugMenu;
using VisualTests.Shell;

namespace VisualTests.Developers;

/// <summary>Base class of the scenes with developers' menus. Starts the game in developer mode.</summary>
public abstract class MenuScene : ShellScene
{
    protected virtual Vector2 Size => new(1080, 1920);

    protected override void Furnish()
    {
        AppConfig.HasDebugMenu = true;
        base.Furnish();
        AppConfig.HasDebugMenu = false;   // needed only while the menus are created
        Scene.ScreenSize = Size;
    }
}

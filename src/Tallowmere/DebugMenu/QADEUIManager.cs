using Vessel;

namespace Tallowmere.DebugMenu;

/// <summary>The menu in which developers try out the ad engine.</summary>
public abstract class QADEUIManager : Component
{
    public abstract void ShowMenu();
}

using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Play;

/// <summary>Lets a developer end the level as they like.</summary>
public sealed class DebugGameOverPopup : Popup
{
    protected override bool OnInit() => true;

    public void OnWin3Stars() => Win(3);

    public void OnWin2Stars() => Win(2);

    public void OnWin1Stars() => Win(1);

    public void OnLoss()
    {
        _appManager.InGameManager.DebugGameOverLoss();
        Close();
    }

    void Win(int stars)
    {
        _appManager.InGameManager.DebugGameOverWin(stars);
        Close();
    }
}

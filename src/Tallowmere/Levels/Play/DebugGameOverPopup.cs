using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Play;

/// <summary>A popup for developers, which ends the level with a chosen result.</summary>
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

using Tallowmere.Levels;
using Tallowmere.UI.Elements;

namespace Tallowmere.App.Tutorial;

/// <summary>Tells a player something before a level begins, and remembers that they have read it.</summary>
public class FTUEController : Dialog
{
    Level? _level;
    string _FTUECounter = "";
    Action? _onCloseCallback;
    UIElementParams? _params;

    /// <param name="level">Opened when the player goes on.</param>
    /// <param name="FTUECounter">The player's counter that is set to 1 then.</param>
    /// <param name="onCloseCallback">Called when the level's screen is open.</param>
    /// <param name="levelPrefabParams">What that screen is told.</param>
    public void Init(Level level, string FTUECounter, Action? onCloseCallback, UIElementParams? levelPrefabParams) =>
        (_level, _FTUECounter, _onCloseCallback, _params) = (level, FTUECounter, onCloseCallback, levelPrefabParams);

    public void OnClick()
    {
        _appManager?.Context?.Player?.SetCounter(_FTUECounter, 1);
        Close();
    }

    protected override bool OnInit() => true;

    protected override void OnAfterClose()
    {
        if (_level?.levelPrefab is { } path) UI?.OpenDialogPrefab<Dialog>(path, _params);
        _onCloseCallback?.Invoke();
        base.OnAfterClose();
    }
}

using Tallowmere.Levels;
using Tallowmere.UI.Elements;

namespace Tallowmere.App.Tutorial;

/// <summary>Tells a player something before a level begins, and remembers that they have read it.</summary>
public class FTUEController : Dialog
{
    Level? level;
    string fTUECounter = "";
    Action? onCloseCallback;
    UIElementParams? parameters;

    /// <param name="level">Opened when the player goes on.</param>
    /// <param name="FTUECounter">The player's counter that is set to 1 then.</param>
    /// <param name="onCloseCallback">Called when the level's screen is open.</param>
    /// <param name="levelPrefabParams">What that screen is told.</param>
    public void Init(Level level, string FTUECounter, Action? onCloseCallback, UIElementParams? levelPrefabParams) =>
        (this.level, fTUECounter, this.onCloseCallback, parameters) = (level, FTUECounter, onCloseCallback, levelPrefabParams);

    public void OnClick()
    {
        _appManager.Context.Player?.SetCounter(fTUECounter, 1);
        Close();
    }

    protected override bool OnInit() => true;

    protected override void OnAfterClose()
    {
        if (level?.levelPrefab is { } path) UI.OpenDialogPrefab<Dialog>(path, parameters);
        onCloseCallback?.Invoke();
        base.OnAfterClose();
    }
}

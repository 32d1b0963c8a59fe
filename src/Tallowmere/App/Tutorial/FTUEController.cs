using Tallowmere.Levels;
using Tallowmere.UI.Elements;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// A dialog that explains something before a level begins. Its button sets a counter, so that the dialog is not shown again, and closes it. Then the
/// level's screen opens.
/// </summary>
public class FTUEController : Dialog
{
    Level? level;
    string counter = "";
    Action? onCloseCallback;
    UIElementParams? parameters;

    /// <param name="level">The level that is opened when the dialog is closed.</param>
    /// <param name="FTUECounter">The player's counter that is set to 1 when the player continues.</param>
    /// <param name="onCloseCallback">Called when the level's screen is open.</param>
    /// <param name="levelPrefabParams">The parameters for the level's screen.</param>
    public void Init(Level level, string FTUECounter, Action? onCloseCallback, UIElementParams? levelPrefabParams) =>
        (this.level, counter, this.onCloseCallback, parameters) = (level, FTUECounter, onCloseCallback, levelPrefabParams);

    public void OnClick()
    {
        _appManager.Context.Player?.SetCounter(counter, 1);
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

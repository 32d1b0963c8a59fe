using Tallowmere.UI.Elements;
using VisualTests.Shell;

namespace VisualTests.Account;

/// <summary>The popup before a phone's own question whether the game may track the player.</summary>
public sealed class TrackingConsent : ShellScene
{
    protected override void Build()
    {
        UI.OpenDialog(UI.LoadingController);
        Step("before the device asks", () => UI.OpenPopupPrefab<Popup>(UI.ATTDialogController), 1.2);
    }
}

using Tallowmere.UI.Elements;
using VisualTests.Shell;

namespace VisualTests.Account;

/// <summary>What comes before the device's own question, where it has one.</summary>
public sealed class TrackingConsent : ShellScene
{
    protected override void Build()
    {
        UI.OpenDialog(UI.LoadingController);
        Step("before the device asks", () => UI.OpenPopupPrefab<Popup>(UI.ATTDialogController), 1.2);
    }
}

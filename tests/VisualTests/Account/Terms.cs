using Tallowmere.Account.Terms;
using Tallowmere.UI.Elements;
using Vessel;
using VisualTests.Shell;

namespace VisualTests.Account;

/// <summary>The popup with the terms of service, for new players and after a change.</summary>
public sealed class Terms : ShellScene
{
    protected override void Build()
    {
        UI.OpenDialog(UI.LoadingController);
        Step("for a new player", Ask, 1.2);
        Step("the terms have changed", () =>
        {
            Find("TermsOfService").Get<Popup>()!.CloseImmediate();
            Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
            Ask();
        }, 1.2);
    }

    void Ask() => UI.OpenPopupPrefab<Popup>(UI.TermsOfServiceController);
}

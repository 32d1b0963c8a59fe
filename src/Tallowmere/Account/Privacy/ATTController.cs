using Quarro.Metrics.UserAcquisition;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.Privacy;

/// <summary>Explains why the game asks for consent to tracking, before the device shows its own question.</summary>
public sealed class ATTController : Popup
{
    public const string STATEMENT_LOC_KEY = "att_consent_statement", INSTRUCTIONS_LOC_KEY = "att_consent_instructions";

    [Cloned] internal Text? StatementLabel, InstructionsLabel;

    bool isAsking;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen()
    {
        base.OnBeforeOpen();
        if (IsValid && _appManager.Context is { IsValid: true, Player: { } player } context) (player.LastTimeShownATTPreface, context.ShouldSave) = (TimeStamp.Now, true);
        Render();
    }

    public void Render()
    {
        Show(StatementLabel, STATEMENT_LOC_KEY);
        Show(InstructionsLabel, INSTRUCTIONS_LOC_KEY);
    }

    /// <summary>Sets the text of a label. Without a translation, the label keeps the text of its template.</summary>
    void Show(Text? label, string key)
    {
        if (label is not null && _appManager.LocalizationManager.Localize(key) is { Length: > 0 } text && text != key) label.Content = text;
    }

    public void OnDeclineButton() => Close();

    /// <summary>Opens the device's question. The player is not asked again, even if they leave that question unanswered.</summary>
    public void OnAgreeButton()
    {
        if (isAsking) return;
        isAsking = true;
        if (IsValid && _appManager.Context is { IsValid: true, Player: { } player } context) (player.DidShowNativeATTDialog, context.ShouldSave) = (true, true);
        AttributionLibrary.RequestTrackingAuthorization(OnNativeUICallback);
    }

    public void OnNativeUICallback(int status)
    {
        if (IsDestroyed) return;   // the game was restarted meanwhile
        _appManager.SocialEngine?.Track?.BatchedService.LogIosAppTrackingTransparencyConsent("in_app");
        Close();
    }
}

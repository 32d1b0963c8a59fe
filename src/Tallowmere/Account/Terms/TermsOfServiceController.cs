/*
 * Shows the terms in a popup and passes the player's acceptance to the manager that stores it.
 * Opening counts a view and renders the texts; Render picks a header and body and turns the two
 * document names into links. A tapped link comes back through HandleLink, and the accept button
 * records the version before it closes the popup.
 */
using System.Globalization;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.Terms;

/// <summary>Asks players to accept the terms of service, at first and after each change. The popup can only be closed by accepting them.</summary>
public sealed class TermsOfServiceController : Popup
{
    /// <summary>
    /// Render writes these ids into the link tags and HandleLink compares against them, so both
    /// must use the same constants.
    /// </summary>
    public const string TermsLink = "tos_link", PrivacyLink = "pp_link";

    [Cloned] internal Text? HeaderLabel, BodyLabel;

    /// <summary>Whether the terms are those of the publisher (Quarro), not of the studio.</summary>
    [Cloned] internal bool _isQuarro = true;

    public string tos_pp_new_user_header_fernholt = "WELCOME!";
    /// <summary>
    /// Each body must contain the exact phrases "Terms of Service" and "Privacy Policy", because
    /// Render finds the places for its links by them.
    /// </summary>
    public string tos_pp_new_user_body_fernholt = "By clicking ACCEPT, you agree to Fernholt Studios' Terms of Service and acknowledge that Fernholt Studios' Privacy Policy applies.";
    public string tos_pp_updated_header_fernholt = "POLICIES UPDATED!";
    public string tos_pp_updated_body_fernholt = "Fernholt Studios has revised its Terms of Service and Privacy Policy.\n\nPlease take some time to read and understand these important legal documents.\n\nBy clicking ACCEPT, you agree to Fernholt Studios' Terms of Service and acknowledge that Fernholt Studios' Privacy Policy applies.";
    public string tos_pp_new_user_header_quarro = "WELCOME!";
    public string tos_pp_new_user_body_quarro = "By clicking ACCEPT, you agree to Quarro's Terms of Service and acknowledge that Quarro's Privacy Policy applies.";
    public string tos_pp_updated_header_quarro = "POLICIES UPDATED!";
    public string tos_pp_updated_body_quarro = "Quarro has revised its Terms of Service and Privacy Policy.\n\nPlease take some time to read and understand these important legal documents.\n\nBy clicking ACCEPT, you agree to Quarro's Terms of Service and acknowledge that Quarro's Privacy Policy applies.";

    TermsOfServiceManager Terms => _appManager.TermsOfServiceManager;

    protected override bool OnInit() => true;

    protected override void OnBeforeOpen()
    {
        Count("view");
        Terms.Report("view");
        Render();
    }

    public void Render()
    {
        // The stored version decides the wording: with 0 the player is welcomed as new, while with
        // 2 accepted and 3 required the updated text appears.
        var (header, body) = (Terms.HasEverAcceptedTOS(), _isQuarro) switch
        {
            (false, true) => (tos_pp_new_user_header_quarro, tos_pp_new_user_body_quarro),
            (false, false) => (tos_pp_new_user_header_fernholt, tos_pp_new_user_body_fernholt),
            (true, true) => (tos_pp_updated_header_quarro, tos_pp_updated_body_quarro),
            (true, false) => (tos_pp_updated_header_fernholt, tos_pp_updated_body_fernholt),
        };
        if (HeaderLabel is not null) HeaderLabel.Content = header;
        if (BodyLabel is not null) BodyLabel.Content = Link(Link(body, "Terms of Service", TermsLink), "Privacy Policy", PrivacyLink);
    }

    /// <summary>
    /// Replaces each exact, case-sensitive occurrence, so both mentions in an updated body become
    /// links. A missing phrase leaves the text unchanged. The tags added for one phrase do not
    /// contain the other, so the two calls can be nested.
    /// </summary>
    static string Link(string text, string phrase, string id) => text.Replace(phrase, $"<link={id}><color=#5b37a4><u>{phrase}</u></color></link>");

    public void OnAcceptButtonClicked()
    {
        if (IsClosing) return;   // accepted already
        Count("tap");
        Terms.OnTermsOfServiceAccepted();
        Close();
    }

    public void HandleLink(string link)
    {
        // An unknown id is ignored.
        if (link == TermsLink) Terms.OpenTermsOfServiceURL();
        else if (link == PrivacyLink) Terms.OpenPrivacyPolicyURL();
    }

    /// <summary>
    /// The version is part of the count, which keeps views and taps for different terms apart.
    /// Without an analytics service, nothing is counted.
    /// </summary>
    void Count(string action) => _appManager.AnalyticsService?.Count("prompt", ["tos", action, Terms.RequiredVersion.ToString(CultureInfo.InvariantCulture)]);
}

using System.Net;
using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>Shows an error, and lets the player send it to the support by e-mail.</summary>
public sealed class ErrorScreenController : Component
{
    const string Subject = "INKVALE STACKTRACE";

    public Text? text;
    public UIButton? button;
    public string error = "", trace = "";

    /// <summary>The support's email address. While it is empty, the mail button is disabled.</summary>
    public string address = EnvironmentSettings.support_address;

    /// <summary>Shows an error. With null, the text stays and the mail button is disabled.</summary>
    public void UpdateErrorMessageText(string? error, string? trace)
    {
        if (button is not null) button.Interactable = error is not null && address.Length > 0;
        if (text is not null && error is not null) text.Content = $"{error}\n\n{trace}";
    }

    public void OnClick() => SendEmail(Subject, trace);

    /// <summary>Opens an e-mail to the support in the player's mail program. The subject is always the same; <paramref name="subject"/> is ignored.</summary>
    public void SendEmail(string subject, string body)
    {
        if (address.Length == 0) return;
        var escaped = MyEscapeURL(Subject + body);
        AppManager.data.countCall("error", "mail", Subject, escaped);
        Device.OpenAddress($"mailto:{address}?subject={Subject}&body={escaped}");
    }

    /// <summary>Escapes a text for a mailto address. Spaces become %20, because mail programs do not decode a plus.</summary>
    public static string MyEscapeURL(string text) => WebUtility.UrlEncode(text).Replace("+", "%20");
}

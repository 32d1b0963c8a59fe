using System.Net;
using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>Shows a failure, and lets the player mail it to those who can mend it.</summary>
public sealed class ErrorScreenController : Component
{
    const string Subject = "INKVALE STACKTRACE";

    public Text? text;
    public UIButton? button;
    public string error = "", trace = "";

    /// <summary>Without an error there is nothing to mail.</summary>
    public void UpdateErrorMessageText(string? error, string? trace)
    {
        if (button is not null) button.Interactable = error is not null;
        if (text is not null && error is not null) text.Content = $"{error}\n\n{trace}";
    }

    public void OnClick() => SendEmail(Subject, trace);

    /// <summary>Opens a mail to the support. Its subject is always the same, whatever is asked for.</summary>
    public void SendEmail(string subject, string body)
    {
        var escaped = MyEscapeURL(Subject + body);
        AppManager.data.countCall("error", "mail", Subject, escaped);
        Device.OpenAddress($"mailto:{EnvironmentSettings.support_address}?subject={Subject}&body={escaped}");
    }

    /// <summary>Mail programs take a plus for a plus.</summary>
    public static string MyEscapeURL(string text) => WebUtility.UrlEncode(text).Replace("+", "%20");
}

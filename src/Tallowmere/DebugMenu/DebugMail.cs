using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.DebugMenu;

/// <summary>Begins a mail to those who develop the game.</summary>
static class DebugMail
{
    /// <summary>Longer addresses are refused or cut somewhere on the way to the mail program.</summary>
    public const int LongestAddress = 8000;

    /// <param name="recipient">One of the addresses in <see cref="AppConfig"/>.</param>
    /// <param name="subject">As it stands in the address: escaped.</param>
    /// <param name="body">What doesn't fit is left out at its end.</param>
    public static void Open(string recipient, string subject, string body)
    {
        var address = $"mailto:{recipient}?subject={subject}&body=";
        while (address.Length + Escape(body).Length > LongestAddress && body.Length > 0) body = body[..(body.Length * 9 / 10)];
        Device.OpenAddress(address + Escape(body));
    }

    public static string Escape(string text) => ErrorScreenController.MyEscapeURL(text);
}

using Tallowmere.UI.Popups;
using Vessel;

namespace Tallowmere.DebugMenu;

/// <summary>Opens a mail to the game's developers in the mail program.</summary>
static class DebugMail
{
    /// <summary>The greatest length of the address with the whole mail, in characters. Longer ones may be refused or cut.</summary>
    public const int LongestAddress = 8000;

    /// <param name="recipient">One of the addresses in <see cref="AppConfig"/>.</param>
    /// <param name="subject">The subject, already escaped.</param>
    /// <param name="body">The text. If it is too long, its end is left out.</param>
    public static void Open(string recipient, string subject, string body)
    {
        var address = $"mailto:{recipient}?subject={subject}&body=";
        while (address.Length + Escape(body).Length > LongestAddress && body.Length > 0) body = body[..(body.Length * 9 / 10)];
        Device.OpenAddress(address + Escape(body));
    }

    public static string Escape(string text) => ErrorScreenController.MyEscapeURL(text);
}

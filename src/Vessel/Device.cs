using Vessel.Net;

namespace Vessel;

/// <summary>The computer on which the program runs.</summary>
public static class Device
{
    /// <summary>The folder in which the program stores its files. It has the program's name, and each user has one.</summary>
    public static string DataPath { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        AppDomain.CurrentDomain.FriendlyName);

    /// <summary>The engine's version: year, major and minor number.</summary>
    public static string EngineVersion { get; } = typeof(Device).Assembly.GetName().Version!.ToString(3);

    /// <summary>
    /// Opens an address in another program, and returns false if that fails at once. Set by the window; null without one, and then no address can be
    /// opened.
    /// </summary>
    public static Func<string, bool>? AddressOpener { get; set; }

    /// <summary>Called on the main thread with an address that no program on this computer can open.</summary>
    public static Action<string>? AddressUnopened { get; set; }

    /// <summary>The number of the screen's pixels per inch. Set by the window; 0 without one.</summary>
    public static float ScreenDpi { get; set; }

    /// <summary>The width of the scene's screen in pixels; 0 without a scene.</summary>
    public static int ScreenWidth => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.X : 0;

    /// <summary>The height of the scene's screen in pixels; 0 without a scene.</summary>
    public static int ScreenHeight => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.Y : 0;

    /// <summary>Whether the screen's diagonal is longer than six inches. If its density is unknown, 96 pixels per inch are assumed.</summary>
    public static bool IsTablet => MathF.Sqrt(MathF.Pow(ScreenWidth, 2) + MathF.Pow(ScreenHeight, 2)) / (ScreenDpi > 0 ? ScreenDpi : 96) > 6;

    /// <summary>The memory that the program can use, in megabytes.</summary>
    public static int MemoryMB => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024));

    /// <summary>Opens a web page in the player's browser, or starts a mail. Other kinds of addresses are refused, since they could start programs.</summary>
    /// <returns>False if the address was refused, or if opening it failed at once.</returns>
    public static bool OpenAddress(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https" or "mailto"))
        {
            EngineLog.Warning($"Addresses with the scheme '{uri?.Scheme}' are not opened.");
            return false;
        }
        var opened = uri.Scheme is "mailto" ? WithoutOtherHeaders(uri.AbsoluteUri) : uri.AbsoluteUri;
        if (AddressOpener?.Invoke(opened) == true) return true;
        ReportUnopened(opened);
        return false;
    }

    /// <summary>
    /// Opens a web page whose address contains a secret, such as a sign-in token. The browser gets a local address that redirects to it once, since
    /// other users of the computer can see the addresses that programs are started with.
    /// </summary>
    /// <inheritdoc cref="OpenAddress" path="/returns"/>
    public static bool OpenSecretAddress(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https"
            ? OpenAddress(OneTimeAddress.LeadTo(uri).AbsoluteUri) : OpenAddress(address);

    /// <summary>Removes all headers except subject and body from a mail's address. Others could attach files to the mail, or send it to more people.</summary>
    static string WithoutOtherHeaders(string mail) => mail.Split('?', 2) is [var recipient, var headers]
        ? $"{recipient}?{string.Join('&', headers.Split('&').Where(static header => header.Split('=')[0].ToLowerInvariant() is "subject" or "body"))}" : mail;

    /// <summary>Logs that no program can open an address, and calls <see cref="AddressUnopened"/>. Callable from any thread.</summary>
    public static void ReportUnopened(string address)
    {
        EngineLog.Warning("No program on this computer opens the address.");
        if (Scene.HasCurrent) Scene.Current.Post(() => AddressUnopened?.Invoke(address));
    }
}

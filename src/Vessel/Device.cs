using Vessel.Net;

namespace Vessel;

/// <summary>What the program runs on.</summary>
public static class Device
{
    /// <summary>Where the program keeps its files: a folder of its name, for each user another.</summary>
    public static string DataPath { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        AppDomain.CurrentDomain.FriendlyName);

    /// <summary>The engine's version: year, major and minor number.</summary>
    public static string EngineVersion { get; } = typeof(Device).Assembly.GetName().Version!.ToString(3);

    /// <summary>
    /// Opens an address outside the program, and returns false when that fails at once. Set by the window; without one nothing can be opened.
    /// </summary>
    public static Func<string, bool>? AddressOpener { get; set; }

    /// <summary>Called on the main thread with an address that no program on this computer opens.</summary>
    public static Action<string>? AddressUnopened { get; set; }

    /// <summary>Pixels to the inch. Whoever opens the window says it; 0 without one.</summary>
    public static float ScreenDpi { get; set; }

    /// <summary>In pixels; 0 without a scene.</summary>
    public static int ScreenWidth => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.X : 0;

    /// <inheritdoc cref="ScreenWidth"/>
    public static int ScreenHeight => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.Y : 0;

    /// <summary>Whether the screen is larger than six inches across; one that says nothing of itself has 96 pixels to the inch.</summary>
    public static bool IsTablet => MathF.Sqrt(MathF.Pow(ScreenWidth, 2) + MathF.Pow(ScreenHeight, 2)) / (ScreenDpi > 0 ? ScreenDpi : 96) > 6;

    public static int MemoryMB => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024));

    /// <summary>Opens a web page in the player's browser, or begins a mail. Other kinds of address could start programs, and are refused.</summary>
    /// <returns>Whether the system took it.</returns>
    public static bool OpenAddress(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https" or "mailto"))
        {
            EngineLog.Warning($"An address of the kind '{uri?.Scheme}' is not opened.");
            return false;
        }
        var opened = uri.Scheme is "mailto" ? WithoutOtherHeaders(uri.AbsoluteUri) : uri.AbsoluteUri;
        if (AddressOpener?.Invoke(opened) == true) return true;
        ReportUnopened(opened);
        return false;
    }

    /// <summary>
    /// Opens a web page whose address signs the player in. The browser gets an address on this computer that leads there once, since other
    /// users can see what programs are told to open.
    /// </summary>
    /// <inheritdoc cref="OpenAddress" path="/returns"/>
    public static bool OpenSecretAddress(string address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var uri) && uri.Scheme is "http" or "https"
            ? OpenAddress(OneTimeAddress.LeadTo(uri).AbsoluteUri) : OpenAddress(address);

    /// <summary>Leaves the subject and the body of a mail. Other headers could attach files to it, or send it to more people.</summary>
    static string WithoutOtherHeaders(string mail) => mail.Split('?', 2) is [var recipient, var headers]
        ? $"{recipient}?{string.Join('&', headers.Split('&').Where(static header => header.Split('=')[0].ToLowerInvariant() is "subject" or "body"))}" : mail;

    /// <summary>Reports that no program opens an address. Callable from any thread.</summary>
    public static void ReportUnopened(string address)
    {
        EngineLog.Warning("No program on this computer opens the address.");
        if (Scene.HasCurrent) Scene.Current.Post(() => AddressUnopened?.Invoke(address));
    }
}

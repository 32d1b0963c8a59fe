namespace Vessel;

/// <summary>What the program runs on. Whoever opens the window says how large it is.</summary>
public static class Device
{
    /// <summary>Where the program keeps its files; a folder of its own for each user.</summary>
    public static string DataPath { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "Tallowmere");

    /// <summary>In pixels; 0 without a window.</summary>
    public static int ScreenWidth { get; set; }

    /// <inheritdoc cref="ScreenWidth"/>
    public static int ScreenHeight { get; set; }

    /// <summary>Pixels to the inch; 0 where nobody knows.</summary>
    public static float ScreenDpi { get; set; }

    public static int MemoryMB => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024));
}

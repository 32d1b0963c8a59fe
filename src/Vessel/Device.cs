namespace Vessel;

/// <summary>What the program runs on.</summary>
public static class Device
{
    /// <summary>Where the program keeps its files: a folder of its name, for each user another.</summary>
    public static string DataPath { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        AppDomain.CurrentDomain.FriendlyName);

    /// <summary>Pixels to the inch. Whoever opens the window says it; 0 without one.</summary>
    public static float ScreenDpi { get; set; }

    /// <summary>In pixels; 0 without a scene.</summary>
    public static int ScreenWidth => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.X : 0;

    /// <inheritdoc cref="ScreenWidth"/>
    public static int ScreenHeight => Scene.HasCurrent ? (int)Scene.Current.ScreenSize.Y : 0;

    public static int MemoryMB => (int)(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / (1024 * 1024));
}

namespace Tallowmere.App.Assets;

/// <summary>Downloads the content that has changed since this build was made.</summary>
public abstract class ContentDeliveryManager : BaseManager
{
    /// <summary>Tells the last downloaded content from others.</summary>
    public static string? KilnHash { get; protected set; }

    public abstract bool DidFailFetch { get; }

    /// <param name="serviceName">Where the content lies.</param>
    /// <param name="assetManager">Receives each record.</param>
    public abstract void SetupService(string? serviceName, IAssetManager assetManager);

    /// <summary>Ends when all records have been handed over, or the download has failed.</summary>
    public abstract Task GetData();
}

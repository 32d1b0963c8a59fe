namespace Tallowmere.App.Assets;

/// <summary>Takes in records that were downloaded.</summary>
public interface IAssetManager
{
    /// <summary>A record with the id of a shipped one replaces it.</summary>
    void AddAsset(Dictionary<string, object?> record);
}

namespace Tallowmere.App.Assets;

/// <summary>Receives downloaded records.</summary>
public interface IAssetManager
{
    /// <summary>Adds a record, which replaces the shipped one with the same id.</summary>
    void AddAsset(Dictionary<string, object?> record);
}

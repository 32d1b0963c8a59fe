/*
 * Keeps a copy of the product catalogue between runs of the game, as one JSON object with a
 * timestamp and a list of products. JsonCatalogSerializerCommon does the conversion and the error
 * handling in Save and Load, and its two subclasses supply only the storage: a file, or one key in
 * the preferences. Load asks IsCatalogPresent before it calls ReadCatalog, and Save calls
 * WriteCatalog once with the complete text. Both return exceptions as error results, so callers
 * check the result and need no catch.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

/// <summary>A saved catalogue: its products, and the time when it was made.</summary>
public class CachedCatalog(IEnumerable<PurchasableItem?>? items, DateTime catalogTimestamp)
{
    public IEnumerable<PurchasableItem?>? Items { get; set; } = items;
    public DateTime CatalogTimestamp { get; set; } = catalogTimestamp;

    /// <summary>Whether the catalogue contains any products.</summary>
    internal bool HasItems => Items?.Any(static item => item is not null) == true;

    public override string ToString() => FormattableString.Invariant($"[Items={PrintUtil.CollectionToString(Items)}, CatalogTimestamp={CatalogTimestamp}]");
}

/// <summary>
/// Load returns NoCacheFound only when the storage has no entry, as on a first start; text that
/// cannot be parsed or lacks a key gives Unknown.
/// </summary>
public enum CatalogSerializerError { Unknown = -1, NoCacheFound = -2 }

/// <summary>Saves the catalogue, so that the next start can offer products before the network responds.</summary>
public abstract class CatalogSerializerBase
{
    public abstract Result<CachedCatalog, CatalogSerializerError> Load();
    public abstract Result Save(CachedCatalog catalog);
}

/// <summary>Saves the catalogue as JSON text.</summary>
public abstract class JsonCatalogSerializerCommon : CatalogSerializerBase
{
    /// <summary>
    /// These names are part of the saved format. After a change, Load would find no value under the
    /// new name in an older cache and return Unknown.
    /// </summary>
    const string timestampKey = "timestamp";
    const string catalogKey = "catalog";

    public override Result Save(CachedCatalog catalog)
    {
        Log<JsonCatalogSerializerCommon>.Trace("Entered JsonCatalogSerializerCommon.Save() catalog = {0}", catalog);
        try
        {
            // The text is complete before WriteCatalog runs, so a product that fails to convert,
            // or a null Items, gives an error result and leaves the earlier cache as it was.
            WriteCatalog(Json.Serialize(new Dictionary<string, object?>
            {
                [timestampKey] = TimeUtil.DateTimeToTimestamp(catalog.CatalogTimestamp),
                [catalogKey] = catalog.Items!.Where(static item => item is not null).Select(static item => item!.ToDictionary()),
            }));
            return Result.Success();
        }
        catch (Exception e) { return Result.Error(null, "Exception while trying to save the catalog.", null, e); }
    }

    public override Result<CachedCatalog, CatalogSerializerError> Load()
    {
        Log<JsonCatalogSerializerCommon>.Trace("Entered JsonCatalogSerializerCommon.Load()");
        try
        {
            if (!IsCatalogPresent()) return Result<CachedCatalog, CatalogSerializerError>.Error(CatalogSerializerError.NoCacheFound, "No cache found for the catalog.");

            var file = Json.DeserializeObject(ReadCatalog(), out var failure) ?? throw failure ?? new FormatException("The cache holds no object.");
            var timestamp = TimeUtil.TimestampToDateTime(CollectionsUtil.GetLongOrThrow(file, timestampKey));
            var items = CollectionsUtil.GetListOrThrow<Dictionary<string, object?>>(file, catalogKey).Select(PurchasableItem.FromDictionary);
            // The spread runs the lazy Select here, inside the try, so that an exception from
            // FromDictionary becomes an error result and does not reach whoever enumerates Items
            // later. OfType drops null products.
            return Result<CachedCatalog, CatalogSerializerError>.Success(new([.. items.OfType<PurchasableItem>()], timestamp));
        }
        catch (Exception e) { return Result<CachedCatalog, CatalogSerializerError>.Error(CatalogSerializerError.Unknown, "Exception while loading the catalog.", null, e); }
    }

    /// <summary>
    /// Load and Save catch what these three methods throw, so a subclass needs no error handling of
    /// its own.
    /// </summary>
    protected abstract bool IsCatalogPresent();
    protected abstract string ReadCatalog();
    protected abstract void WriteCatalog(string contents);
}

public sealed class FileCatalogSerializer(string filePath) : JsonCatalogSerializerCommon
{
    protected override bool IsCatalogPresent() => File.Exists(filePath);

    protected override string ReadCatalog()
    {
        Log<FileCatalogSerializer>.Trace("Entered FileCatalogSerializer.ReadCatalog()");
        return File.ReadAllText(filePath);
    }

    protected override void WriteCatalog(string contents)
    {
        Log<FileCatalogSerializer>.Trace("Entered FileCatalogSerializer.WriteCatalog() filepath={0} contents = {1}", filePath, contents);
        WholeFile.Replace(filePath, contents);
    }
}

public sealed class PrefsCatalogSerializer(PreferencesBase prefs, string prefsKey) : JsonCatalogSerializerCommon
{
    protected override bool IsCatalogPresent() => prefs.HasKey(prefsKey);

    protected override string ReadCatalog()
    {
        Log<PrefsCatalogSerializer>.Trace("Entered PrefsCatalogSerializer.ReadCatalog() prefsKey = {0}", prefsKey);
        return prefs.GetString(prefsKey, "");
    }

    protected override void WriteCatalog(string contents)
    {
        Log<PrefsCatalogSerializer>.Trace("Entered PrefsCatalogSerializer.WriteCatalog() prefsKey = {0} contents = {1}", prefsKey, contents);
        prefs.SetString(prefsKey, contents);
        prefs.Save();
    }
}

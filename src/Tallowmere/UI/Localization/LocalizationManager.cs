using System.Text.RegularExpressions;
using Tallowmere.App;
using Tallowmere.Progress;
using Vessel;

namespace Tallowmere.UI.Localization;

/// <summary>The tables of localised texts.</summary>
public enum LocPackage { Default, FTUE, Narrative, Spellbook, Requirements }

/// <summary>Looks up localised texts. For a missing text it returns the key and logs an error.</summary>
public partial class LocalizationManager : BaseManager
{
    /// <summary>The id of each table's record.</summary>
    public Dictionary<LocPackage, string> Packages { get; private set; } = [];

    /// <summary>The loaded tables; null before the assets are loaded.</summary>
    public Dictionary<LocPackage, LocData>? Data { get; private set; }

    /// <summary>Whether any table has been loaded.</summary>
    public bool HasData => Data is { Count: > 0 };

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        appManager.AssetsLoaded -= Setup;
        appManager.AssetsLoaded += Setup;
    }

    protected override void OnShutdown() => _appManager.AssetsLoaded -= Setup;

    void Setup()
    {
        _appManager.AssetsLoaded -= Setup;
        Packages = new()
        {
            [LocPackage.FTUE] = LocData.FTUELocModelKey,
            [LocPackage.Narrative] = LocData.NarrativeLocModelKey,
            [LocPackage.Default] = LocData.DefaultLocModelKey,
            [LocPackage.Spellbook] = LocData.SpellbookLocModelKey,
            [LocPackage.Requirements] = LocData.RequirementsLocModelKey,
        };
        Data = [];
        foreach (var (package, id) in Packages)
            if (ModelDatabase.TryGetModel<LocData>(id, out var table)) Data.Add(package, table);
    }

    // ---- Texts ----

    public string Localize(string key, LocPackage package = LocPackage.Default)
    {
        if (Data is null) return Miss("Localization data is null, you are probably trying to localize a string before LocalizationManager is initialized");
        if (Data.Count == 0) return Miss("Data.Count is 0, no localization data found");
        if (!Data.TryGetValue(package, out var table)) return Miss($"Package not found: error in localizing [{key}], localization package [{package}] not found");
        if (table.Loc?.GetValueOrDefault(key) is { } text) return text;
        return Miss($"Localization data for package: [{package}] does not contain a value for key: [{key}]");

        string Miss(string why)
        {
            EngineLog.Error(why);
            return key;
        }
    }

    /// <summary>Returns an optional text, or null without an error if the key has none.</summary>
    public string? Find(string key, LocPackage package = LocPackage.Default) => Data?.GetValueOrDefault(package)?.Loc?.GetValueOrDefault(key);

    /// <inheritdoc cref="BuildStringWithParameters(string, string[])"/>
    public string Localize(string key, string[] parameters, LocPackage package = LocPackage.Default) =>
        BuildStringWithParameters(Localize(key, package), parameters);

    /// <inheritdoc cref="BuildStringWithParameters(string, Dictionary{string, string})"/>
    public string Localize(string key, Dictionary<string, string>? parameters, LocPackage package = LocPackage.Default) =>
        BuildStringWithParameters(Localize(key, package), parameters);

    /// <summary>Replaces the placeholders in braces with the parameters in their order, whatever the placeholders' names are.</summary>
    public static string BuildStringWithParameters(string text, string[] parameters)
    {
        if (Placeholder().Count(text) != parameters.Length)
            EngineLog.Error("Could not localize string, number of string parameters must match number of replacements in string");
        foreach (var parameter in parameters) text = Placeholder().Replace(text, _ => parameter, 1);
        return text;
    }

    /// <summary>Replaces every occurrence of "{name}" with the parameter of that name.</summary>
    public static string BuildStringWithParameters(string text, Dictionary<string, string>? parameters)
    {
        foreach (var (name, value) in parameters ?? []) text = text.Replace($"{{{name}}}", value, StringComparison.Ordinal);
        return text;
    }

    [GeneratedRegex("{.*?}")]
    private static partial Regex Placeholder();
}

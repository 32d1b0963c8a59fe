using Tallowmere.App;

namespace Tallowmere.UI.Localization;

/// <summary>The tables of texts.</summary>
public enum LocPackage { Default, FTUE, Narrative, Spellbook, Requirements }

/// <summary>Finds the texts that players read.</summary>
public class LocalizationManager : BaseManager
{
    /// <summary>Whether there are texts yet.</summary>
    public bool HasData => throw new NotImplementedException();

    public string Localize(string key, LocPackage package = LocPackage.Default) => throw new NotImplementedException();

    public string Localize(string key, string[] parameters, LocPackage package = LocPackage.Default) => throw new NotImplementedException();

    public string Localize(string key, Dictionary<string, string> parameters, LocPackage package = LocPackage.Default) => throw new NotImplementedException();
}

namespace Quarro.Metrics.Analytics.Adapters;

/// <summary>Classifies something in up to five levels, from kingdom to genus.</summary>
public class Taxonomy
{
    /// <param name="first">Not used. As the first parameter, it makes callers name the others.</param>
    public Taxonomy(
        ParamEnforcer first = ParamEnforcer.UseNamedParameters, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null,
        string? genus = null)
    {
        Kingdom = kingdom;
        Phylum = phylum;
        Class = clazz;
        Family = family;
        Genus = genus;
    }

    public enum ParamEnforcer { UseNamedParameters }

    public string? Kingdom { get; set; }
    public string? Phylum { get; set; }
    public string? Class { get; set; }
    public string? Family { get; set; }
    public string? Genus { get; set; }
}

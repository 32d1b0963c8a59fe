/*
 * Holds the category levels of a report and compares them by value: the text form, equality and
 * hash all go through one list of the levels in a fixed order.
 */
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>The category of a report, with up to five levels. A level that is null is left out.</summary>
public class Taxonomy(string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) : DataObject
{
    public string? Kingdom { get; set; } = kingdom;
    public string? Phylum { get; set; } = phylum;
    public string? Class { get; set; } = clazz;
    public string? Family { get; set; } = family;
    public string? Genus { get; set; } = genus;

    (string Name, string? Value)[] Levels =>
        [(nameof(Kingdom), Kingdom), (nameof(Phylum), Phylum), (nameof(Class), Class), (nameof(Family), Family), (nameof(Genus), Genus)];

    /// <summary>
    /// Kingdom a and class b, with the rest null, give "Kingdom = a, Class = b".
    /// </summary>
    public override string ToString() =>
        string.Join(", ", Levels.Where(static level => level.Value is not null).Select(static level => $"{level.Name} = {level.Value}"));

    public override bool Equals(object? obj) => obj is Taxonomy other && Levels.SequenceEqual(other.Levels);

    /// <summary>
    /// Skips null levels and combines the rest by XOR. Changing a level while the object is a
    /// dictionary key changes its hash, so the entry is no longer found.
    /// </summary>
    public override int GetHashCode() =>
        Levels.Aggregate(0, static (hash, level) => level.Value is null ? hash : hash ^ RotateBits(level.Value.GetHashCode(), 2));
}

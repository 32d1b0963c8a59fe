using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Progress.Items;

public static class ItemExtensions
{
    /// <summary>Finds the item of an id.</summary>
    public static bool TryParse(string? input, [NotNullWhen(true)] out Item? item) => ModelDatabase.TryGetModel(input, out item);
}

using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Progress.Items;

public static class ItemExtensions
{
    /// <summary>Finds an item by its id.</summary>
    public static bool TryParse(string? input, [NotNullWhen(true)] out Item? item) => ModelDatabase.TryGetModel(input, out item);

    /// <summary>Returns the items that belong to at least one of the given categories.</summary>
    public static List<Item> GetAllItemsOfCategory(ItemCategory category)
    {
        var items = ModelDatabase.GetAllOfType<Item>();
        items.RemoveAll(item => !item.ItemCategory.MatchesAnyOf(category));
        return items;
    }
}

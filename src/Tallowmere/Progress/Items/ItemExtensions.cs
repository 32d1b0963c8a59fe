using System.Diagnostics.CodeAnalysis;

namespace Tallowmere.Progress.Items;

public static class ItemExtensions
{
    /// <summary>Finds the item of an id.</summary>
    public static bool TryParse(string? input, [NotNullWhen(true)] out Item? item) => ModelDatabase.TryGetModel(input, out item);

    /// <summary>The items that are any of the given kinds.</summary>
    public static List<Item> GetAllItemsOfCategory(ItemCategory category)
    {
        var items = ModelDatabase.GetAllOfType<Item>();
        items.RemoveAll(item => !item.ItemCategory.MatchesAnyOf(category));
        return items;
    }
}

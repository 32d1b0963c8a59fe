namespace Tallowmere.Progress.Items;

/// <summary>The categories to which an item belongs, as flags.</summary>
[Flags]
public enum ItemCategory : ulong
{
    None = 0,
    Hidden = 1,
    Currency = 2,
    Powerup = 4,
    Chest = 8,
}

/// <summary>The section of the inventory to which an item belongs.</summary>
public enum ItemInventoryType { None, Currencies, Powerups, Chests }

public static class ItemCategoryExtensions
{
    /// <summary>Whether the category includes all flags of <paramref name="value"/>.</summary>
    public static bool MatchesTo(this ItemCategory category, ItemCategory value) => (category & value) == value;

    /// <summary>Whether the category includes at least one flag of <paramref name="value"/>.</summary>
    public static bool MatchesAnyOf(this ItemCategory category, ItemCategory value) => (category & value) != 0;
}

namespace Tallowmere.Progress.Items;

/// <summary>What kinds of thing an item is.</summary>
[Flags]
public enum ItemCategory : ulong
{
    None = 0,
    Hidden = 1,
    Currency = 2,
    Powerup = 4,
    Chest = 8,
}

/// <summary>The part of the inventory in which an item lies.</summary>
public enum ItemInventoryType { None, Currencies, Powerups, Chests }

public static class ItemCategoryExtensions
{
    /// <summary>Whether it is all that is asked for.</summary>
    public static bool MatchesTo(this ItemCategory category, ItemCategory value) => (category & value) == value;

    /// <summary>Whether it is any of what is asked for.</summary>
    public static bool MatchesAnyOf(this ItemCategory category, ItemCategory value) => (category & value) != 0;
}

using System.Globalization;

namespace Tallowmere.Progress.Items;

/// <summary>An item and an amount. The text, such as "e_item_coin:5", is also the format in which it is saved.</summary>
public readonly struct ItemAmount(Item? item, int amount) : IEquatable<ItemAmount>, IComparable<ItemAmount>
{
    public static readonly ItemAmount Empty;

    public Item? Item { get; } = item;

    public int Amount { get; } = amount;

    public bool IsEmpty => Item is null || Amount == 0;

    /// <summary>Parses the result of <see cref="ToString"/>. An unknown item becomes null, and an invalid amount 0.</summary>
    public static ItemAmount FromToString(string text)
    {
        var parts = text.Split(':');
        if (parts.Length < 2) return Empty;
        ItemExtensions.TryParse(parts[0], out var item);
        int.TryParse(parts[1], NumberStyles.Integer, CultureInfo.InvariantCulture, out var amount);
        return new(item, amount);
    }

    public void Deconstruct(out Item? item, out int amount) => (item, amount) = (Item, Amount);

    public bool Equals(ItemAmount other) => ReferenceEquals(Item, other.Item) && Amount == other.Amount;
    public override bool Equals(object? obj) => obj is ItemAmount other && Equals(other);
    public override int GetHashCode() => Item is null ? Amount : unchecked(Item.GetHashCode() * 397 ^ Amount);

    public int CompareTo(ItemAmount other)
    {
        var byItem = Item.Compare(Item, other.Item);
        return byItem != 0 ? byItem : Amount.CompareTo(other.Amount);
    }

    public override string ToString() => FormattableString.Invariant($"{(Item is null ? "null" : Item.ModelId)}:{Amount}");

    public static bool operator ==(ItemAmount a, ItemAmount b) => a.Equals(b);
    public static bool operator !=(ItemAmount a, ItemAmount b) => !a.Equals(b);
}

/// <summary>An amount of an item of a specific class.</summary>
public readonly struct ItemAmount<T>(T? item, int amount) : IEquatable<ItemAmount<T>>, IComparable<ItemAmount<T>> where T : Item
{
    public static readonly ItemAmount<T> Empty;

    public T? Item { get; } = item;

    public int Amount { get; } = amount;

    public bool Equals(ItemAmount<T> other) => Plain.Equals(other);
    public override bool Equals(object? obj) => obj is ItemAmount<T> other && Equals(other);
    public override int GetHashCode() => Plain.GetHashCode();
    public int CompareTo(ItemAmount<T> other) => Plain.CompareTo(other);
    public override string ToString() => Plain.ToString();

    ItemAmount Plain => this;

    public static implicit operator ItemAmount(ItemAmount<T> typed) => new(typed.Item, typed.Amount);

    /// <summary>Throws if the item is of another class.</summary>
    public static explicit operator ItemAmount<T>(ItemAmount plain) => new((T?)plain.Item, plain.Amount);

    public static bool operator ==(ItemAmount<T> a, ItemAmount<T> b) => a.Equals(b);
    public static bool operator !=(ItemAmount<T> a, ItemAmount<T> b) => !a.Equals(b);
}

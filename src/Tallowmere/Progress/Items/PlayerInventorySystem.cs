using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Progress.Items;

/// <summary>
/// The items that the player owns. Each change is made here, counted for the day, and reported by events with its reason,
/// which consists of up to five categories from general (kingdom) to specific (genus).
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public partial class PlayerInventorySystem : PlayerSystem, IReadOnlyItemCollection
{
    /// <summary>The current ids of items that were renamed, by their old ids.</summary>
    static readonly Dictionary<string, string> renamed = new(StringComparer.Ordinal) { ["e_item_xp"] = "e_item_experience" };

    /// <summary>The owned items, each with an amount of at least 1.</summary>
    readonly Dictionary<Item, InventoryAmount> items = [];

    /// <summary>Owned items that the current content does not contain, by id. They are saved as well, because later content may contain them again.</summary>
    readonly Dictionary<string, InventoryAmount> unknown = new(StringComparer.Ordinal);

    public delegate void ItemAddedHandler(Item item, int amount, int amountAfter, bool paid,
        string? kingdom, string? phylum, string? clazz, string? family, string? genus);

    public delegate void ItemRemovedHandler(Item item, int amount, int amountAfter, int spendFree, int spendPaid,
        string? kingdom, string? phylum, string? clazz, string? family, string? genus);

    public event Action<ItemAmount>? ItemAdded;
    public event Action<ItemAmount>? ItemRemoved;
    public event ItemAddedHandler? ItemAddedDetailed;
    public event ItemRemovedHandler? ItemRemovedDetailed;

    [JsonProperty("items", DefaultValueHandling = DefaultValueHandling.Include, ObjectCreationHandling = ObjectCreationHandling.Replace)]
    Dictionary<string, InventoryAmount> Saved
    {
        get
        {
            var all = new Dictionary<string, InventoryAmount>(unknown);
            foreach (var (item, held) in items) all[item.ModelId!] = held;
            return all;
        }
        set
        {
            items.Clear();
            unknown.Clear();
            foreach (var (savedId, held) in value)
            {
                var id = renamed.GetValueOrDefault(savedId, savedId);
                if (ItemExtensions.TryParse(id, out var item)) items[item] = items.GetValueOrDefault(item) + held;
                else unknown[id] = unknown.GetValueOrDefault(id) + held;
            }
        }
    }

    /// <summary>Gives a new player the initial items and counters from the configuration.</summary>
    protected override void OnPostInitialize(bool firstTime)
    {
        if (!firstTime || !ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var config)) return;
        foreach (var (counter, value) in config.InitialItems)
        {
            try { GameState.GetGameState().setCounter(counter, value); }
            catch (Exception failure) { Log<PlayerInventorySystem>.Error("The initial value of {0} could not be set for a new player: {1}", counter, failure.Message); }   // the game starts all the same
        }
    }

    // ---- Gaining ----

    public void AddItem(Item? item, int amount, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) =>
        AddItem(new ItemAmount(item, amount), paid: false, kingdom, phylum, clazz, family, genus);

    public void AddItem(Item? item, int amount, bool paid, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) =>
        AddItem(new ItemAmount(item, amount), paid, kingdom, phylum, clazz, family, genus);

    public void AddItem(ItemAmount item, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) =>
        AddItem(item, paid: false, kingdom, phylum, clazz, family, genus);

    /// <param name="item">The item, and an amount of at least 1.</param>
    /// <param name="paid">Whether the item was bought for real money.</param>
    /// <param name="kingdom">With the following four: the reason, from general to specific.</param>
    public void AddItem(ItemAmount item, bool paid, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        var why = new Reason(kingdom, phylum, clazz, family, genus);
        Add(item, paid, why);
        Log<PlayerInventorySystem>.Debug("Item added: {0} ({1} - {2})", item, PaidText(paid), why);
        ItemAdded?.Invoke(item);
    }

    public void AddItems(IReadOnlyItemArray items, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) =>
        AddItems(items, paid: false, kingdom, phylum, clazz, family, genus);

    /// <summary>Adds the items in order. If one is invalid, throws but keeps the ones before it.</summary>
    /// <inheritdoc cref="AddItem(ItemAmount, bool, string, string, string, string, string)"/>
    public void AddItems(IReadOnlyItemArray items, bool paid, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        ArgumentNullException.ThrowIfNull(items);
        var why = new Reason(kingdom, phylum, clazz, family, genus);
        foreach (var item in items) Add(item, paid, why);
        Log<PlayerInventorySystem>.Debug("Items added: {0} ({1} - {2})", items, PaidText(paid), why);
        foreach (var item in items) ItemAdded?.Invoke(item);
    }

    // ---- Spending ----

    public void RemoveItem(Item? item, int amount, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null) =>
        RemoveItem(new ItemAmount(item, amount), kingdom, phylum, clazz, family, genus);

    /// <summary>Removes an item, the part that was bought for real money first. Throws if the player does not have enough.</summary>
    public void RemoveItem(ItemAmount item, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        var why = new Reason(kingdom, phylum, clazz, family, genus);
        Remove(item, why);
        Log<PlayerInventorySystem>.Debug("Items removed: {0} ({1})", item, why);
        ItemRemoved?.Invoke(item);
    }

    /// <summary>Removes the items in order. If the player lacks one, throws without restoring the ones before it, so check that first.</summary>
    public void RemoveItems(IReadOnlyItemArray items, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        ArgumentNullException.ThrowIfNull(items);
        var why = new Reason(kingdom, phylum, clazz, family, genus);
        foreach (var item in items) Remove(item, why);
        foreach (var item in items) ItemRemoved?.Invoke(item);
        Log<PlayerInventorySystem>.Debug("Items removed: {0} ({1})", items, why);
    }

    /// <summary>Removes the price and adds the rewards. One of them may be null.</summary>
    public void PurchaseItems(IReadOnlyItemArray? price, IReadOnlyItemArray? rewards, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        if (price is null && rewards is null) throw new ArgumentException("Both price and rewards can't be null.");

        (price, rewards) = (price ?? ReadOnlyItemArray.Empty, rewards ?? ReadOnlyItemArray.Empty);
        var why = new Reason(kingdom, phylum, clazz, family, genus);
        foreach (var item in price) Remove(item, why);
        foreach (var item in rewards) Add(item, paid: false, why);
        foreach (var item in price) ItemRemoved?.Invoke(item);
        foreach (var item in rewards) ItemAdded?.Invoke(item);
    }

    // ---- Single items ----

    void Add(ItemAmount entry, bool paid, Reason why)
    {
        var (item, amount) = Check(entry);
        CountForDay(item, "added", amount);
        CountForDay(item, "added_additive", amount);
        var held = items[item] = items.GetValueOrDefault(item) + (paid ? new(0, amount) : new InventoryAmount(amount, 0));
        Player.MarkChanged();   // before the event, as its handlers may throw
        ItemAddedDetailed?.Invoke(item, amount, held.TotalAmount, paid, why.Kingdom, why.Phylum, why.Class, why.Family, why.Genus);
    }

    void Remove(ItemAmount entry, Reason why)
    {
        var (item, amount) = Check(entry);
        if (!items.TryGetValue(item, out var held)) throw new InvalidOperationException($"Item not found in inventory: {entry}");
        if (held.TotalAmount < amount) throw new InvalidOperationException($"Inventory amount is too small: {entry} ({held.TotalAmount} < {amount})");

        var paid = Math.Min(amount, held.PaidAmount);
        var free = amount - paid;
        held = new(held.FreeAmount - free, held.PaidAmount - paid);
        if (held.TotalAmount < 1) items.Remove(item);
        else items[item] = held;
        CountForDay(item, "removed", amount);
        CountForDay(item, "added", -amount);
        Player.MarkChanged();
        ItemRemovedDetailed?.Invoke(item, amount, held.TotalAmount, free, paid, why.Kingdom, why.Phylum, why.Class, why.Family, why.Genus);
    }

    static (Item Item, int Amount) Check(ItemAmount item)
    {
        var found = ItemOf(item);
        return item.Amount < 1 ? throw new ArgumentException($"Amount is invalid: {item}", nameof(item)) : (found, item.Amount);
    }

    static Item ItemOf(ItemAmount item) => item.Item ?? throw new ArgumentException("Item is null.", nameof(item));

    static void CountForDay(Item item, string what, int amount) =>
        GameState.GetGameState().incrementCounter($"day.{item.ModelId}_{what}", amount);

    static string PaidText(bool paid) => paid ? "paid" : "free";

    readonly record struct Reason(string? Kingdom, string? Phylum, string? Class, string? Family, string? Genus)
    {
        public override string ToString() => DataService.GetCategoryAndFeaturePath(Kingdom, Phylum, Class, Family, Genus);
    }
}

using System.Collections;
using System.Numerics;
using System.Runtime.InteropServices;
using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Tallowmere.Util.Pools;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.HUD;

/// <summary>
/// Lets the icons of rewards fly to their counters. The player owns the items already, but counters subtract those that are still flying
/// (<see cref="GetAmount"/>), so that they rise when the icons arrive.
/// </summary>
public class CollectibleItemManager : BaseManager
{
    /// <summary>Raised when an icon was launched, and when items that were held back start to count. Counters update themselves then.</summary>
    public static event Action? ItemPopped;

    const int PreparedIcons = 10;

    /// <summary>The seconds within which one icon for each entry of a request is launched.</summary>
    public float PopDuration = .1f;

    /// <summary>The largest number of icons that fly for one item at the same time. The last icon carries the rest of the amount.</summary>
    [Cloned] internal int _maxTotalCount = 25;

    [Cloned] internal SceneObject? _itemPrefab;

    /// <summary>The amounts that flying icons carry, by item name.</summary>
    readonly Dictionary<string, int> poppedItemCounts = [];

    /// <summary>All amounts that counters do not include yet, by item name.</summary>
    readonly Dictionary<string, int> totalItemCounts = [];
    readonly List<CollectibleItem> flying = [];
    ResizingObjectPool<CollectibleItem>? pool;

    // ---- Start and shutdown ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        if (pool is not null || (_itemPrefab ??= Templates.Find(FlyOutTemplates.Icon)) is not { } template || appManager.UIManager.RewardViewport is not { } sky) return;
        pool = new(() => template.Clone(sky.Object).Get<CollectibleItem>()!, static icon => { if (icon.Exists()) icon.Object.SetActive(false); });
        foreach (var icon in Enumerable.Range(0, PreparedIcons).Select(_ => pool.Rent()).ToArray()) pool.Return(icon);
    }

    protected override void OnEnabled() => CollectibleItem.Collected += OnCollectableCollected;

    protected override void OnDisabled() => CollectibleItem.Collected -= OnCollectableCollected;

    /// <summary>Cancels all flights, which would never end, and stops subtracting their items. The icons are destroyed together with their layer.</summary>
    protected override void OnShutdown()
    {
        foreach (var icon in flying) icon.Cleanup();
        flying.Clear();
        pool = null;
        poppedItemCounts.Clear();
        totalItemCounts.Clear();
    }

    // ---- Requests ----

    /// <summary>Launches icons for items that the player has received.</summary>
    /// <param name="items">The items. Each entry gets icons of its own.</param>
    /// <param name="fromWorldPosition">The starting point of all icons, in the world.</param>
    /// <param name="delay">The seconds until the first icon is launched. All items count as flying immediately.</param>
    /// <param name="style">How the icons spread.</param>
    public virtual void PopItems(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay, IItemFlyOutStyle style) =>
        StartRoutine(PopItemsCoroutine(items, fromWorldPosition, delay, style));

    /// <summary>Launches icons in random directions. Does nothing without items.</summary>
    public void PopItemsRandom(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay)
    {
        if (items is { Count: > 0 }) PopItems(items, fromWorldPosition, delay, new CollectableItemRandomStyle());
    }

    public void PopItemsFan(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay)
    {
        if (items is { Count: > 0 }) PopItems(items, fromWorldPosition, delay, new CollectableItemFanStyle());
    }

    /// <inheritdoc cref="PopItems"/>
    public IEnumerator PopItemsCoroutine(IReadOnlyList<ItemAmount>? itemArray, Vector3 fromWorldPosition, float delay, IItemFlyOutStyle style)
    {
        if (itemArray is null) yield break;
        foreach (var (item, amount) in itemArray) AddItemCount(GetItemName(item), amount);
        if (delay > 0) yield return Wait.Seconds(delay);

        var (total, sent, interval) = (itemArray.Count, 0, Wait.Seconds(PopDuration / Math.Max(itemArray.Count, 1)));
        foreach (var (item, amount) in itemArray)
        {
            for (var left = amount; item is not null && left >= 1;)
            {
                var name = GetItemName(item);
                var popped = poppedItemCounts.GetValueOrDefault(name);
                var carried = popped < _maxTotalCount ? 1 : left;
                poppedItemCounts[name] = popped + carried;
                left -= carried;
                PopItem(item, carried, fromWorldPosition, style.CalculatePosition(sent++, total), style.GetHasBounce());
                if (style is BaseFlyOutStyle own && flying is [.., var icon])
                {
                    icon.OverrideMotion(own.Motion);
                    own.OnLaunched(icon);
                }
                yield return interval;
            }
        }
    }

    /// <summary>Launches one icon, which carries the whole amount.</summary>
    public void PopItem(Item item, int amount, Vector3 worldPosition, Vector2 direction, bool hasBounce)
    {
        if (pool is null) return;
        var icon = pool.Rent();
        flying.Add(icon);
        var place = icon.Transform;
        (place.AnchorMin, place.AnchorMax, place.Size) = (new(.5f), new(.5f), new(100));
        place.MoveToFront();
        icon.Setup(this, GetItemName(item), place.Object.GetAbove<Canvas>(), item, amount, worldPosition, direction, hasBounce, destroyOnComplete: false, () => WorldFlyToPosition(item));
        icon.Object.SetActive(true);
        ItemPopped?.Invoke();
    }

    // ---- Flying items ----

    /// <summary>Whether icons are on their way to their counters.</summary>
    public bool IsAnyFlying => flying.Count > 0;

    /// <summary>Returns the amount of an item that the player has received but that has not arrived at its counter yet.</summary>
    public int GetAmount(string? name) => totalItemCounts.GetValueOrDefault(name ?? "");

    public void AddItemCount(string itemName, int itemAmount) => CollectionsMarshal.GetValueRefOrAddDefault(totalItemCounts, itemName, out _) += itemAmount;

    public void RemoveItemCount(string itemName, int itemAmount) => Lower(totalItemCounts, itemName, itemAmount);

    /// <summary>Counts items as flying although their icons are launched later, so that counters do not include them yet.</summary>
    public void HoldBack(IReadOnlyList<ItemAmount> items)
    {
        foreach (var (item, amount) in items) AddItemCount(GetItemName(item), amount);
    }

    /// <summary>Ends <see cref="HoldBack"/>. Launch the icons in the same frame, or counters include the items too early.</summary>
    public void Release(IReadOnlyList<ItemAmount> items)
    {
        foreach (var (item, amount) in items) RemoveItemCount(GetItemName(item), amount);
    }

    /// <summary>Ends <see cref="HoldBack"/> for items that arrived without icons of this manager, and updates the counters.</summary>
    public void ReleaseArrived(IReadOnlyList<ItemAmount> items)
    {
        Release(items);
        ItemPopped?.Invoke();
    }

    public static string GetItemName(Item? item) => item?.Name ?? "";

    public void OnCollectableCollected(CollectibleItem item, string name, int amount)
    {
        Lower(poppedItemCounts, name, amount);
        RemoveItemCount(name, amount);
        if (flying.Remove(item) && !item.DestroyOnComplete) pool!.Return(item);
    }

    /// <summary>Called when an icon is pressed. Does nothing.</summary>
    public void BeginCollectDrag() { }

    static void Lower(Dictionary<string, int> counts, string name, int by)
    {
        if (counts.TryGetValue(name, out var count)) counts[name] = count - by;
    }

    // ---- Destination ----

    /// <summary>
    /// Returns the position of an item's counter in the world: on the head-up display, or on the level's screen while the display is hidden or has no
    /// counter for the item.
    /// </summary>
    public Vector3 WorldFlyToPosition(Item item)
    {
        var ui = _appManager.UIManager;
        // While a level is played, the display's counters are hidden above the window.
        if (ui.HudAnimationState == HudAnimationState.Hidden && ui.GameScreenController.OrNull()?.GetFlyTarget(item) is { Object.IsActive: true } counted) return counted.Position;
        if (ui.Hud.OrNull() is { } hud && hud.GetCounter(item.Name) is not null) return hud.GetItemDestination(item).Position;
        if (ui.GameScreenController.OrNull() is { Object.IsActive: true } screen && screen.GetFlyTarget(item) is { } target) return target.Position;
        return ui.Hud.OrNull()?.GetItemDestination(item).Position ?? default;
    }
}

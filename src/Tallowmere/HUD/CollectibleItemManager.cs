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
/// Lets what was won fly to where it is counted. It belongs to the player already; counters leave out what still flies
/// (<see cref="GetAmount"/>), and so rise as it lands.
/// </summary>
public class CollectibleItemManager : BaseManager
{
    /// <summary>Raised after each icon that sets off, and when items count that were held back.</summary>
    public static event Action? ItemPopped;

    const int Spares = 10;

    /// <summary>Seconds in which one icon of each entry sets off.</summary>
    public float PopDuration = .1f;

    /// <summary>Of one item no more than these fly one by one. The last icon carries the rest.</summary>
    [Cloned] internal int _maxTotalCount = 25;

    [Cloned] internal SceneObject? _itemPrefab;

    readonly Dictionary<string, int> poppedItemCounts = [], totalItemCounts = [];
    readonly List<CollectibleItem> flying = [];
    ResizingObjectPool<CollectibleItem>? pool;

    // ---- Life ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        if (pool is not null || (_itemPrefab ??= Templates.Find(FlyOutTemplates.Icon)) is not { } template || appManager.UIManager.RewardViewport is not { } sky) return;
        pool = new(() => template.Clone(sky.Object).Get<CollectibleItem>()!, static icon => { if (icon.Exists()) icon.Object.SetActive(false); });
        foreach (var spare in Enumerable.Range(0, Spares).Select(_ => pool.Rent()).ToArray()) pool.Return(spare);
    }

    protected override void OnEnabled() => CollectibleItem.Collected += OnCollectableCollected;

    protected override void OnDisabled() => CollectibleItem.Collected -= OnCollectableCollected;

    /// <summary>Whatever is still on its way would never land. All icons go with the layer on which they fly.</summary>
    protected override void OnShutdown()
    {
        foreach (var icon in flying) icon.Cleanup();
        flying.Clear();
        pool = null;
        poppedItemCounts.Clear();
        totalItemCounts.Clear();
    }

    // ---- Requests ----

    /// <param name="items">What flies. Each entry sends icons of its own.</param>
    /// <param name="fromWorldPosition">Where it comes from.</param>
    /// <param name="delay">Seconds until the first sets off. All of it counts as flying from now on.</param>
    /// <param name="style">How they spread.</param>
    public virtual void PopItems(IReadOnlyList<ItemAmount>? items, Vector3 fromWorldPosition, float delay, IItemFlyOutStyle style) =>
        StartRoutine(PopItemsCoroutine(items, fromWorldPosition, delay, style));

    /// <summary>Scatters them.</summary>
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
                    icon.MoveLike(own.Motion);
                    own.OnLaunched(icon);
                }
                yield return interval;
            }
        }
    }

    /// <summary>Sends one icon.</summary>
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

    // ---- What still flies ----

    /// <summary>How much of an item was won and has not landed yet.</summary>
    public int GetAmount(string? name) => totalItemCounts.GetValueOrDefault(name ?? "");

    public void AddItemCount(string itemName, int itemAmount) => CollectionsMarshal.GetValueRefOrAddDefault(totalItemCounts, itemName, out _) += itemAmount;

    public void RemoveItemCount(string itemName, int itemAmount) => Lower(totalItemCounts, itemName, itemAmount);

    /// <summary>Counts items as flying that will set off later.</summary>
    public void HoldBack(IReadOnlyList<ItemAmount> items)
    {
        foreach (var (item, amount) in items) AddItemCount(GetItemName(item), amount);
    }

    /// <summary>Ends that. Let them fly in the same frame.</summary>
    public void Release(IReadOnlyList<ItemAmount> items)
    {
        foreach (var (item, amount) in items) RemoveItemCount(GetItemName(item), amount);
    }

    /// <summary>Ends it for items that the player has just seen arrive.</summary>
    public void Land(IReadOnlyList<ItemAmount> items)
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

    public void BeginCollectDrag() { }

    static void Lower(Dictionary<string, int> counts, string name, int by)
    {
        if (counts.TryGetValue(name, out var count)) counts[name] = count - by;
    }

    // ---- Where it flies to ----

    /// <summary>The place in the world where an item is counted: on the head-up display, or, while that is hidden or does not count it, on the level's own screen.</summary>
    public Vector3 WorldFlyToPosition(Item item)
    {
        var ui = _appManager.UIManager;
        // While a level is played, the purse is hidden above the window.
        if (ui.HudAnimationState == HudAnimationState.Hidden && ui.GameScreenController.OrNull()?.GetFlyTarget(item) is { Object.IsActive: true } counted) return counted.Position;
        if (ui.Hud.OrNull() is { } hud && hud.GetCounter(item.Name) is not null) return hud.GetItemDestination(item).Position;
        if (ui.GameScreenController.OrNull() is { Object.IsActive: true } screen && screen.GetFlyTarget(item) is { } target) return target.Position;
        return ui.Hud.OrNull()?.GetItemDestination(item).Position ?? default;
    }
}

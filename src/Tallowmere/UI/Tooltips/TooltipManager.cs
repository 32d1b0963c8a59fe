using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.UI.Tooltips;

/// <summary>The positions on the screen at which the tutorial can show a tooltip.</summary>
public enum TooltipLocation { Center, BottomCenter, TopCenter }

public sealed record TooltipAnchor(TooltipLocation Position, SceneObject Anchor);

public sealed record TooltipPrefab(string Name, TooltipType Type, SceneObject? Prefab);

/// <summary>Opens and closes tooltips, which are kept in a pool for each type.</summary>
public class TooltipManager : BaseManager
{
    const int kPoolSize = 2;

    public TooltipAnchor[] FtueAnchors = [];
    public TooltipPrefab[] PrefabConfigs = [];

    readonly Dictionary<TooltipType, List<BaseTooltipController>> pool = new(8);
    readonly Dictionary<TooltipType, SceneObject> typeToPrefab = [];
    readonly Dictionary<BaseTooltipController, TooltipSettings> openTooltips = [];   // the open tooltips and their settings
    BaseTooltipController? activeTooltip;

    public override void Initialize(AppManager appManager)
    {
        var isFirst = !IsInitialized;
        base.Initialize(appManager);
        if (isFirst) FillPools();
    }

    /// <summary>Opens a tooltip from the pool, or a new one if the pool is empty. Returns null if there is no template for the type.</summary>
    public BaseTooltipController? OpenTooltip(TooltipType type, TooltipSettings settings)
    {
        foreach (var gone in openTooltips.Keys)
            if (gone.IsDestroyed) openTooltips.Remove(gone);
        if (settings.CloseOnOtherTooltipOpened && activeTooltip.Exists()) Close(activeTooltip);
        activeTooltip = GetTooltipInstance(type);
        if (activeTooltip is not { } tooltip) return null;

        openTooltips.Add(tooltip, settings);
        var place = tooltip.Transform;
        place.MoveToFront();
        if (settings.Anchor.Exists()) place.Position = settings.Anchor.Transform.Position with { Z = place.Position.Z };
        tooltip.Setup(settings);
        settings.Setup(tooltip, type);
        tooltip.Object.SetActive(true);
        return tooltip;
    }

    /// <summary>Closes the tooltip that shows these settings. Does nothing if it is closed already or shows other settings by now.</summary>
    public void CloseFor(TooltipSettings settings)
    {
        if (settings.Tooltip.Exists()) Close(settings.Tooltip);
    }

    /// <summary>
    /// Closes a tooltip and returns it to the pool. Callers must not use it afterwards, because it may be opened with other settings:
    /// <see cref="CloseFor"/> is safe.
    /// </summary>
    public void Close(BaseTooltipController? tooltip)
    {
        if (!tooltip.Exists())
        {
            Log<UIManager>.Error("Attempted to Close null tooltip.");
            return;
        }
        if (OnTooltipClosed(tooltip)) _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnTooltipClosed);
    }

    public SceneObject? GetFtueAnchor(TooltipLocation location) => Array.Find(FtueAnchors, anchor => anchor.Position == location)?.Anchor;

    protected override void OnShutdown()
    {
        base.OnShutdown();
        foreach (var tooltip in openTooltips.Keys.ToArray()) OnTooltipClosed(tooltip);
    }

    // ---- The pools ----

    void FillPools()
    {
        foreach (var (_, type, prefab) in PrefabConfigs)
        {
            if (!prefab.Exists())
            {
                Log<UIManager>.Error("Found null prefab for tooltip type {0}", type);
                return;
            }
            if (this.pool.ContainsKey(type))
            {
                Log<UIManager>.Error("Found multiple prefab configs for tooltip type {0}. There can be only one.", type);
                return;
            }
            typeToPrefab[type] = prefab;
            var pool = this.pool[type] = new(kPoolSize);
            while (pool.Count < kPoolSize)
            {
                if (InstantiateTooltip(prefab, type) is not { } tooltip)
                {
                    Log<UIManager>.Error("Failed to initialzie tooltip: {0}", type);
                    return;
                }
                pool.Add(tooltip);
            }
        }
    }

    BaseTooltipController? InstantiateTooltip(SceneObject template, TooltipType type)
    {
        if (template.Get<BaseTooltipController>() is null || _appManager.UIManager.TooltipContainer is not { } container) return null;
        var item = template.CloneDetached();
        item.SetActive(false);   // before it joins the scene, which would enable it
        item.Transform.SetParent(container.Transform, keepPlace: false);
        var tooltip = item.Get<BaseTooltipController>()!;
        tooltip.SetType(type);
        return tooltip;
    }

    BaseTooltipController? GetTooltipInstance(TooltipType type)
    {
        if (!this.pool.TryGetValue(type, out var pool))
        {
            Log<UIManager>.Error("Failed to find tooltip pool to spawn type {0}.", type);
            return null;
        }
        while (pool.Count > 0)
        {
            var tooltip = pool[0];
            pool.RemoveAt(0);
            if (tooltip.Exists()) return tooltip;
        }
        if (typeToPrefab[type] is { IsDestroyed: false } prefab) return InstantiateTooltip(prefab, type);
        Log<UIManager>.Error("Failed to find tooltip prefab for type {0}. Could not run-time instantiate.", type);
        return null;
    }

    /// <summary>Hides a tooltip and returns it to the pool, unless it is being destroyed. Returns false if it was not open.</summary>
    bool OnTooltipClosed(BaseTooltipController tooltip)
    {
        if (tooltip == activeTooltip) activeTooltip = null;
        var wasOut = openTooltips.Remove(tooltip, out var shown);
        if (shown?.Tooltip == tooltip) shown.Tooltip = null;
        if (!tooltip.Exists()) return false;
        tooltip.Object.SetActive(false);
        if (wasOut && !tooltip.Object.IsDoomed) ReturnTooltip(tooltip);
        return wasOut;
    }

    void ReturnTooltip(BaseTooltipController tooltip)
    {
        if (this.pool.TryGetValue(tooltip.TooltipType, out var pool)) pool.Add(tooltip);
        else Log<UIManager>.Error("Failed to find tooltip pool to return type {0}.", tooltip.TooltipType);
    }
}

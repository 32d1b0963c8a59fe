using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>A tile of grass, verge or water, and what stands on it.</summary>
public sealed class NodeMapGrassController : NodeMapBaseNodeController
{
    /// <summary>Below it lies all that can stand here. One of them does.</summary>
    public SceneObject? hotspotHolder;

    /// <summary>What is always there.</summary>
    public List<SceneObject> ActiveHotspots = [];

    /// <summary>What stands here now, if it is not always there.</summary>
    public SceneObject? RandomHotspot { get; private set; }

    readonly Dictionary<SceneObject, Vector3> offsets = [];
    readonly QRandom random = new(0);
    SceneObject[] hotspots = [];
    bool initialized;

    /// <summary>Lets the same thing stand on the same cell again.</summary>
    public override void Setup(long seed, GameEvent gameEvent)
    {
        Initialize();
        UIUtils.SafeSetActive(RandomHotspot, false);
        RandomHotspot = null;
        if (hotspots.Length > 0)
        {
            random.Reset(seed);
            var chosen = hotspots[random.Next(hotspots.Length)];
            chosen.SetActive(true);
            if (!ActiveHotspots.Contains(chosen)) RandomHotspot = chosen;
        }
        base.Setup(seed, gameEvent);
    }

    /// <summary>Finds what can stand here, and where.</summary>
    public void Initialize()
    {
        if (initialized) return;
        initialized = true;
        if (hotspotHolder is not null)
        {
            hotspots = new SceneObject[hotspotHolder.Transform.ChildCount];
            for (var i = 0; i < hotspots.Length; i++) Measure(hotspots[i] = hotspotHolder.Transform.Child(i).Object);
        }
        foreach (var always in ActiveHotspots) Measure(always);

        void Measure(SceneObject thing) => offsets[thing] = thing.Transform.Position - Transform.Position;
    }

    /// <summary>Where a thing stands, seen from the tile: some are hung elsewhere.</summary>
    public Vector3 GetHotspotOffset(SceneObject thing) => offsets.GetValueOrDefault(thing);

    public void ToggleHotspots(bool active)
    {
        UIUtils.SafeSetActive(RandomHotspot, active);
        foreach (var always in ActiveHotspots) UIUtils.SafeSetActive(always, active);
    }

    protected override void OnEnabled() => ToggleHotspots(true);

    protected override void OnDisabled() => ToggleHotspots(false);
}

/// <summary>Marks what hangs before all tiles, such as sparks.</summary>
public sealed class NodeMapReparentRef : Component;

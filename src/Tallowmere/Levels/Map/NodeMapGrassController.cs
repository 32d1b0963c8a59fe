using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>A tile of grass, verge or water, with the object that stands on it.</summary>
public sealed class NodeMapGrassController : NodeMapBaseNodeController
{
    /// <summary>The parent of all objects that can stand on the tile. One of them is shown.</summary>
    public SceneObject? hotspotHolder;

    /// <summary>Objects that are always shown.</summary>
    public List<SceneObject> ActiveHotspots = [];

    /// <summary>The child of <see cref="hotspotHolder"/> that is shown; null if there is none, or if it is always shown.</summary>
    public SceneObject? RandomHotspot { get; private set; }

    readonly Dictionary<SceneObject, Vector3> offsets = [];
    readonly QRandom random = new(0);
    SceneObject[] hotspots = [];
    bool initialized;

    /// <summary>Shows the object that the seed chooses, so that a cell always looks the same.</summary>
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

    /// <summary>Collects the objects that can stand on the tile, and their offsets from it.</summary>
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

    /// <summary>The initial offset of an object from the tile. Some objects are moved to another parent and need it there.</summary>
    public Vector3 GetHotspotOffset(SceneObject thing) => offsets.GetValueOrDefault(thing);

    public void ToggleHotspots(bool active)
    {
        UIUtils.SafeSetActive(RandomHotspot, active);
        foreach (var always in ActiveHotspots) UIUtils.SafeSetActive(always, active);
    }

    protected override void OnEnabled() => ToggleHotspots(true);

    protected override void OnDisabled() => ToggleHotspots(false);
}

/// <summary>Marks an object that is moved in front of all tiles, such as sparks.</summary>
public sealed class NodeMapReparentRef : Component;

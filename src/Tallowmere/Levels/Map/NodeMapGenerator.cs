using Quarro.Core.QLogger;
using Tallowmere.App;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>The map of a chapter: a street that climbs through a town, with the levels along it.</summary>
public sealed partial class NodeMapGenerator : Component
{
    /// <summary>Raises the land.</summary>
    public PerlinNoise? PerlinNoise;

    AppManager app = null!;

    /// <summary>Lays out the map of a chapter. One that is there already only follows the player.</summary>
    public void SetupGenerator(GameEvent gameEvent, AppManager appManager)
    {
        Initialize();
        app = appManager;
        if (gameEvent != currentEvent)
        {
            CleanUp();
            currentEvent = gameEvent;
            seed = gameEvent.randomSeed;
            Log<NodeMapGenerator>.Info("Seeded with {0}", seed);
            RNG = new(seed);
            BuildPathSizes();
            Log<NodeMapGenerator>.Info("Setting up nodemap for {0} with {1} levels", gameEvent.eTID, LevelCount);
            Grid = InstantiateGridState();
            lastThreshold = 0;
        }
        SetupNodeMapData();
        ForceNodeMapRefresh();
    }
}

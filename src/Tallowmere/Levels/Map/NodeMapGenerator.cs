using Quarro.Core.QLogger;
using Tallowmere.App;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>Generates and shows the map of a chapter: a street that climbs through a town, with the levels along it.</summary>
public sealed partial class NodeMapGenerator : Component
{
    /// <summary>Generates the terrain of land and water.</summary>
    public PerlinNoise? PerlinNoise;

    AppManager app = null!;

    /// <summary>Generates the map of a chapter. If that chapter is shown already, only updates the map to the player's progress.</summary>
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

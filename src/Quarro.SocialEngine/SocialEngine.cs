using Quarro.Metrics.Analytics;

namespace Quarro.SocialEngine.Core;

/// <summary>The one place through which the game reaches the kit's packages. A package that is switched off is absent.</summary>
public class SocialEngine
{
    public AnalyticsPackageBase? Analytics { get; set; }

    public GamePhase GamePhase { get; private set; } = GamePhase.InAppStartLoading;

    /// <summary>Says where the player is now.</summary>
    public void SetGamePhase(GamePhase gamePhase) => GamePhase = gamePhase;
}

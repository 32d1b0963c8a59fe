using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

public interface ILeaderboardV2Package : IDisposable
{
    LeaderboardServiceBase Leaderboard { get; }
}

public abstract class LeaderboardPackageBase : ServicePackage, ILeaderboardV2Package
{
    public abstract LeaderboardServiceBase Leaderboard { get; }
}

/// <summary>Creates the leaderboard service with the shared service client.</summary>
public sealed class LeaderboardV2Package(ServicesCommonPackageBase servicesCommon) : LeaderboardPackageBase
{
    readonly LeaderboardServiceBase leaderboard = new LeaderboardV2ServiceJson(servicesCommon.Client, servicesCommon.Settings);

    public override LeaderboardServiceBase Leaderboard => UnlessDisposed(leaderboard);
}

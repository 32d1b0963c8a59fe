using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

public interface ILeaderboardV2Package : IDisposable
{
    /// <summary>Null after disposal.</summary>
    LeaderboardServiceBase? Leaderboard { get; }
}

public abstract class LeaderboardPackageBase : ILeaderboardV2Package
{
    public abstract LeaderboardServiceBase? Leaderboard { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>The leaderboard service over the service client that all services share.</summary>
public sealed class LeaderboardV2Package(ServicesCommonPackageBase servicesCommon) : LeaderboardPackageBase
{
    readonly LeaderboardServiceBase leaderboard = new LeaderboardV2ServiceJson(servicesCommon.Client!, servicesCommon.Settings!);
    bool disposed;

    public override LeaderboardServiceBase? Leaderboard => Preconditions.False(disposed, "disposed") ? leaderboard : null;

    protected override void Dispose(bool disposing) => disposed = true;
}

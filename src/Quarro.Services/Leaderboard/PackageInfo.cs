namespace Quarro.Qdk.Services.Leaderboard;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.LeaderboardV2";
    public const string PackageVersion = "0.1.22";
}

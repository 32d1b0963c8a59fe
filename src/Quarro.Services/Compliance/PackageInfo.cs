namespace Quarro.Qdk.Services.Compliance;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Compliance";
    public const string PackageVersion = "0.1.1";
}

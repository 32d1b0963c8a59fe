namespace Quarro.Core.CustomCoroutines.Vessel;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Core.CustomCoroutines.Vessel";
    public const string PackageVersion = "1.1.19";
}

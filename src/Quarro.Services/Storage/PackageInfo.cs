namespace Quarro.Qdk.Services.Storage;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Storage";
    public const string PackageVersion = "1.1.24";
}

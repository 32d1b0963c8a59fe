namespace Quarro.Payments.IAP;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Payments.IAP";
    public const string PackageVersion = "2.5.1";
}

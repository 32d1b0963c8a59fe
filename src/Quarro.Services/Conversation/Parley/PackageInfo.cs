/*
 * Names the Parley conversation package, which has its own version number.
 */
namespace Quarro.Qdk.Services.Conversation.Parley;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Conversation.Parley";
    public const string PackageVersion = "2.2.0";
}

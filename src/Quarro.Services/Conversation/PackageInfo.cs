/*
 * Names the conversation package and its version as compile-time constants.
 */
namespace Quarro.Qdk.Services.Conversation;

public static class PackageInfo
{
    public const string PackageName = "Quarro.Qdk.Services.Conversation";
    public const string PackageVersion = "2.3.0";
}

using System.Reflection;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Log;

/// <summary>Adds the name and version of the package to which the logging class belongs, if it is one of the kit's.</summary>
public sealed class EntryModifierPackageInfo : LogServiceAppender.IEntryModifier
{
    public const string PackageNameKey = "PackageName";
    public const string PackageVersionKey = "PackageVersion";

    public void Modify(Dictionary<string, string> entry)
    {
        if (entry.GetValueOrDefault("logName") is not { Length: > 0 } logName) return;

        LogNameToPackageInfoCache.GetInfo(logName, out var packageName, out var packageVersion);
        if (packageName == "") return;

        entry[PackageNameKey] = packageName;
        if (packageVersion != "") entry[PackageVersionKey] = packageVersion;
    }
}

/// <summary>Finds and caches the package of each logger by the logger's name: the package of its namespace, or of the nearest enclosing one.</summary>
public static class LogNameToPackageInfoCache
{
    public static AutoCache<string, Tuple<string, string>> Cache { get; } = new(ExtractPackageInfo, 1000);

    public static void GetInfo(string logName, out string packageName, out string packageVersion) => (packageName, packageVersion) = Cache[logName];

    public static void Flush() => Cache.Flush();

    /// <summary>Returns the name and version of the package; empty texts if there is none.</summary>
    public static Tuple<string, string> ExtractPackageInfo(string logName)
    {
        while (logName.LastIndexOf('.') is >= 0 and var end)
        {
            logName = logName[..end];
            if (!KitPackages.Infos.TryGetValue(logName, out var info)) continue;

            SafeGetFieldValue(info, "PackageName", out var name);
            SafeGetFieldValue(info, "PackageVersion", out var version);
            return new(name ?? "", version ?? "");
        }
        return new("", "");
    }

    /// <summary>Reads a static field as text; null if there is no such field.</summary>
    public static void SafeGetFieldValue(Type type, string field, out string? value) =>
        value = type.GetField(field, BindingFlags.Public | BindingFlags.Static) is { } found ? StringUtil.ToStringInvariant(found.GetValue(null)) : null;
}

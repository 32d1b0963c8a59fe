using System.Globalization;
using System.Reflection;

namespace Tallowmere.Util;

/// <summary>What this build is. The texts come from the build itself.</summary>
public static class EnvironmentSettings
{
    static readonly Assembly program = typeof(EnvironmentSettings).Assembly;

    // The build writes "version+revision"; outside a repository there is no revision.
    static readonly string[] version = (program.GetCustomAttribute<AssemblyInformationalVersionAttribute>()?.InformationalVersion ?? "").Split('+');

    /// <summary>The platform under which the back end knows the game.</summary>
    public static readonly string environment = "android";

    public static readonly string build_number = version[0];

    /// <summary>The first ten digits of the source revision.</summary>
    public static readonly string git_hash = (version.ElementAtOrDefault(1) ?? "").PadRight(10, '0')[..10];

    public static readonly string build_date = File.GetLastWriteTimeUtc(Path.Combine(AppContext.BaseDirectory, program.GetName().Name + ".dll"))
        .ToString("ddd MMM d HH:mm:ss 'UTC' yyyy", CultureInfo.InvariantCulture);

    /// <summary>Where players write to when something is wrong.</summary>
    public static readonly string support_address = "support@tallowmere.example";

    /// <summary>A release: developers' displays are off.</summary>
    public static readonly bool isStable = true;

    /// <summary>The game plays with the content that it came with.</summary>
    public static readonly bool forceNoUpdate = true;
}

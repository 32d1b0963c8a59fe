using System.Globalization;
using System.Reflection;

namespace Tallowmere.Util;

/// <summary>The version and the settings of this build.</summary>
public static class EnvironmentSettings
{
    static readonly Assembly program = typeof(EnvironmentSettings).Assembly;

    // The build writes "version+revision"; outside a repository there is no revision.
    static readonly string[] version = (program.GetCustomAttribute<AssemblyInformationalVersionAttribute>()?.InformationalVersion ?? "").Split('+');

    /// <summary>The name of the platform that is sent to the back end.</summary>
    public static readonly string environment = "android";

    public static readonly string build_number = version[0];

    /// <summary>The first ten digits of the source revision; zeros if it is unknown.</summary>
    public static readonly string git_hash = (version.ElementAtOrDefault(1) ?? "").PadRight(10, '0')[..10];

    public static readonly string build_date = File.GetLastWriteTimeUtc(Path.Combine(AppContext.BaseDirectory, program.GetName().Name + ".dll"))
        .ToString("ddd MMM d HH:mm:ss 'UTC' yyyy", CultureInfo.InvariantCulture);

    /// <summary>The email address to which players send error reports; empty for none.</summary>
    public static readonly string support_address = "";

    /// <summary>Whether this is a release build, which hides the displays for developers.</summary>
    public static readonly bool isStable = true;

    /// <summary>Whether the game uses only the content that it was installed with, and downloads none.</summary>
    public static readonly bool forceNoUpdate = true;
}

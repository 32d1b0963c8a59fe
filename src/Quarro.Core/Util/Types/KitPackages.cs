using System.Reflection;

namespace Quarro.Core.Util;

/// <summary>Finds the packages of the kit. Each declares its name and version in a class PackageInfo in its namespace.</summary>
public static class KitPackages
{
    const string infoName = "PackageInfo";
    const string kitName = "Quarro.";

    static readonly Lazy<IReadOnlyDictionary<string, Type>> infos = new(Find);

    /// <summary>The <c>PackageInfo</c> class of each package, by its namespace.</summary>
    public static IReadOnlyDictionary<string, Type> Infos => infos.Value;

    static Dictionary<string, Type> Find() => Assemblies()
        .SelectMany(static assembly => assembly.GetTypes())
        .Where(static type => type.Name == infoName && type.Namespace is not null)
        .ToDictionary(static type => type.Namespace!);

    /// <summary>Returns the assemblies of the kit: those that are loaded, and those that loaded ones reference.</summary>
    static HashSet<Assembly> Assemblies()
    {
        var found = new HashSet<Assembly>();
        var open = new Stack<Assembly>(AppDomain.CurrentDomain.GetAssemblies().Where(static assembly => !assembly.IsDynamic));
        while (open.TryPop(out var assembly))
        {
            if (IsOfKit(assembly.GetName()) && !found.Add(assembly)) continue;
            foreach (var needed in assembly.GetReferencedAssemblies().Where(IsOfKit)) open.Push(Assembly.Load(needed));
        }
        return found;
    }

    static bool IsOfKit(AssemblyName name) => name.Name!.StartsWith(kitName, StringComparison.Ordinal);
}

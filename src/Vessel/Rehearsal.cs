using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vessel;

/// <summary>
/// Code is compiled when it first runs, which would halt the picture for a moment at everything that happens for the first time.
/// </summary>
public static class Rehearsal
{
    /// <summary>Compiles all code of some assemblies beside the running program.</summary>
    public static Task Compile(params Assembly[] assemblies) => Task.Run(() =>
    {
        const BindingFlags own = BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;
        foreach (var assembly in assemblies)
            foreach (var type in assembly.GetTypes())
            {
                if (type.ContainsGenericParameters || type.IsSubclassOf(typeof(Delegate))) continue;
                foreach (var method in type.GetMembers(own).OfType<MethodBase>())
                    if (!method.IsAbstract && !method.ContainsGenericParameters && !method.Attributes.HasFlag(MethodAttributes.PinvokeImpl)) RuntimeHelpers.PrepareMethod(method.MethodHandle);
            }
    });
}

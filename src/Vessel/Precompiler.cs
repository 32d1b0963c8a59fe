using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vessel;

/// <summary>Compiles code in advance. Otherwise each method is compiled when it is called for the first time, which delays that frame.</summary>
public static class Precompiler
{
    /// <summary>Compiles all methods of some assemblies on another thread.</summary>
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

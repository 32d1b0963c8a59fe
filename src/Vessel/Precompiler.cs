using System.Buffers.Binary;
using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;

namespace Vessel;

/// <summary>Compiles code in advance. Otherwise each method is compiled when it is called for the first time, which delays that frame.</summary>
public static class Precompiler
{
    /// <summary>All instructions of the intermediate language by their codes.</summary>
    static readonly Dictionary<int, OpCode> instructions =
        typeof(OpCodes).GetFields().Select(static field => (OpCode)field.GetValue(null)!).ToDictionary(static instruction => (int)(ushort)instruction.Value);

    /// <summary>
    /// Compiles all methods of some assemblies on another thread, and the generic methods of other assemblies that they use with value types, such as
    /// those of a list of structs: no library contains these in compiled form.
    /// </summary>
    public static Task Compile(params Assembly[] assemblies) => Task.Run(() =>
    {
        const BindingFlags own = BindingFlags.DeclaredOnly | BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;
        var known = new HashSet<MethodBase>();
        var compiled = new Stack<MethodBase>();
        foreach (var assembly in assemblies)
            foreach (var type in assembly.GetTypes().Where(static type => !type.IsSubclassOf(typeof(Delegate))))
                foreach (var method in type.GetMembers(own).OfType<MethodBase>()) Add(method);
        while (compiled.TryPop(out var caller))
            foreach (var method in CallsOf(caller)) Add(method);

        void Add(MethodBase method)
        {
            if (method.DeclaringType is { IsArray: true } or { ContainsGenericParameters: true } || method.ContainsGenericParameters) return;
            if (method.IsAbstract || method.Attributes.HasFlag(MethodAttributes.PinvokeImpl) || !known.Add(method)) return;
            Type[] arguments = [.. TypeArguments(method.DeclaringType), .. MethodArguments(method)];
            if (!assemblies.Contains(method.Module.Assembly) && !arguments.Any(static type => type.IsValueType)) return;
            RuntimeHelpers.PrepareMethod(method.MethodHandle, [.. arguments.Select(static type => type.TypeHandle)]);
            compiled.Push(method);
            if (method.DeclaringType?.TypeInitializer is { } initializer) Add(initializer);   // the runtime calls it
        }
    });

    static Type[] TypeArguments(Type? type) => type?.GetGenericArguments() ?? [];

    static Type[] MethodArguments(MethodBase method) => method.IsGenericMethod ? method.GetGenericArguments() : [];

    /// <summary>Reads the instructions of a method, and returns the methods that they call.</summary>
    static IEnumerable<MethodBase> CallsOf(MethodBase caller)
    {
        if (caller.GetMethodBody()?.GetILAsByteArray() is not { } code) yield break;
        for (var at = 0; at < code.Length;)
        {
            var isLong = code[at] == OpCodes.Prefix1.Value;   // the first of two bytes
            var instruction = instructions[isLong ? BinaryPrimitives.ReadUInt16BigEndian(code.AsSpan(at)) : code[at]];
            at += instruction.Size;
            if (instruction.OperandType == OperandType.InlineMethod)
                yield return caller.Module.ResolveMethod(BinaryPrimitives.ReadInt32LittleEndian(code.AsSpan(at)), TypeArguments(caller.DeclaringType), MethodArguments(caller))!;
            at += instruction.OperandType switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * BinaryPrimitives.ReadInt32LittleEndian(code.AsSpan(at)),
                _ => 4,
            };
        }
    }
}

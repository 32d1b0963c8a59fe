/*
 * Checks that Precompiler.Compile gets through the whole engine, and that code it has compiled
 * needs no further compilation when called: the count of methods compiled on this thread stays the
 * same across Use.
 */
using System.Runtime;
using System.Runtime.CompilerServices;
using Vessel.Drawing;

namespace Vessel.Tests;

public class PrecompilerTests
{
    [Fact]
    public async Task All_methods_of_the_engine_can_be_compiled_in_advance() => await Precompiler.Compile(typeof(Sprite).Assembly);

    [Fact]
    public async Task Generic_methods_are_compiled_for_the_value_types_with_which_they_are_called()
    {
        await Precompiler.Compile(typeof(PrecompilerTests).Assembly);
        var before = JitInfo.GetCompiledMethodCount(currentThread: true);
        Assert.Equal(3, Use());
        Assert.Equal(before, JitInfo.GetCompiledMethodCount(currentThread: true));
    }

    /// <summary>
    /// Only this class can use the type, so a compiled list of it has to come from Precompiler.
    /// </summary>
    record struct Own(int Value);

    [MethodImpl(MethodImplOptions.NoInlining)]
    static int Use()
    {
        var list = new List<Own>();
        for (var i = 0; i < 20; i++) list.Add(new(i));   // the list has to grow
        return list[3].Value;
    }
}

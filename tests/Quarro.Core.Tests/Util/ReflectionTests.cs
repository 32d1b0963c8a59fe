/*
 * Checks that types and static methods can be found by name after registration, and that combined
 * enum values split into their named members. TypeRegistry is static, so the first test relies on
 * nothing else having registered Part before it.
 */
using System.Reflection;
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public class ReflectionTests
{
    public sealed class Part(string name)
    {
        /// <summary>
        /// Throwing on null gives the test a constructor that is found but fails when it runs.
        /// </summary>
        public string Name { get; } = name ?? throw new ArgumentNullException(nameof(name));
        public static int Twice(int value) => 2 * value;
        /// <summary>
        /// Two overloads share this name, so a lookup by name alone is ambiguous and throws instead
        /// of returning false.
        /// </summary>
        public static void Shared() { }
        public static void Shared(int value) => _ = value;
    }

    [Fact]
    public void A_type_is_found_by_its_name_once_it_is_registered()
    {
        var name = typeof(Part).FullName!;
        Assert.False(ReflectionHelper.TryResolve<Part>(name, out _, "a") || ReflectionHelper.TryResolveStaticMethod(name, "Twice", out _));

        TypeRegistry.Register<Part>();
        Assert.True(ReflectionHelper.TryResolve<Part>(name, out var part, "a"));
        Assert.Equal("a", part.Name);
        Assert.True(ReflectionHelper.TryResolveStaticMethod(name, "Twice", out var twice));
        Assert.Equal(4, twice.Invoke(null, [2]));

        Assert.False(ReflectionHelper.TryResolve<Part>(name, out _));                            // no such constructor
        // The explicit array passes one null argument; a bare null would be taken as the whole
        // argument array.
        Assert.False(ReflectionHelper.TryResolve<Part>(name, out _, new object?[] { null }));    // the constructor throws
        Assert.False(ReflectionHelper.TryResolve<IDisposable>(name, out _, "a"));
        Assert.False(ReflectionHelper.TryResolveStaticMethod(name, "Thrice", out _));
        Assert.Throws<AmbiguousMatchException>(() => ReflectionHelper.TryResolveStaticMethod(name, "Shared", out _));
    }

    [Flags] enum Flags { None = 0, A = 1, B = 2, AB = 3 }
    /// <summary>
    /// Top uses bit 63, which does not fit a signed long, so it has to be handled and sorted as
    /// unsigned: Low comes before Top.
    /// </summary>
    [Flags] enum High : ulong { Top = 1UL << 63, Low = 1 }

    /// <summary>
    /// AB equals A | B, so it is listed only when unions are asked for, and a value of A alone does
    /// not contain it. The zero member appears only when zero is true, even beside other flags.
    /// </summary>
    [Theory]
    [InlineData(Flags.AB, false, false, "A B")]
    [InlineData(Flags.AB, false, true, "A B AB")]
    [InlineData(Flags.AB, true, false, "None A B")]
    [InlineData(Flags.A, false, true, "A")]
    [InlineData(Flags.None, false, false, "")]
    [InlineData(High.Top | High.Low, false, false, "Low Top")]
    public void Combined_flags_are_split_into_their_members(Enum value, bool zero, bool unions, string members) =>
        Assert.Equal(members, string.Join(' ', EnumUtils.GetFlags(value, zero, unions)));
}

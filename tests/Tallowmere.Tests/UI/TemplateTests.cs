/*
 * Checks every template of the game's assembly by reflection, as one test case per path. One test
 * proves that a copy holds no object of its template, the other that a copy lacks none that the
 * template sets. Both use Pieces to list the objects of a tree, and Search follows the fields of
 * the copy from there.
 */
using System.Reflection;
using Tallowmere.Board;
using Vessel;

namespace Tallowmere.Tests.UI;

public class TemplateTests : GameTest
{
    /// <summary>
    /// Takes the path from the attribute on each static method, public or not, so a newly marked
    /// method is tested without a change here.
    /// </summary>
    public static TheoryData<string> All => new(
        from type in typeof(TileController).Assembly.GetTypes()
        from method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
        let mark = method.GetCustomAttribute<TemplateAttribute>()
        where mark is not null
        select mark.Path);

    /// <summary>A copy that referred to an object of its template would change that object for all later copies.</summary>
    [Theory, MemberData(nameof(All))]
    public void A_copy_refers_to_no_object_of_its_template(string path)
    {
        Templates.AddFrom(typeof(TileController).Assembly);
        var original = Templates.Find(path)!;
        var copy = original.CloneDetached();
        // The copy's own pieces count as seen from the start. The search therefore does not run
        // from one component into the next, and each component is walked once, by the loop below,
        // under its own name.
        var search = new Search(Pieces(original), Pieces(copy));
        foreach (var component in copy.GetAllBelow<Component>()) search.Walk(component, $"{component.Object}: {component.GetType().Name}");
        Assert.True(search.Found.Count == 0, "These fields of the copy still refer to the template:\n" + string.Join('\n', search.Found));
    }

    /// <summary>A field that is neither public nor marked with [Cloned] is null on every screen that is made from the template.</summary>
    [Theory, MemberData(nameof(All))]
    public void A_copy_has_every_object_that_the_template_sets(string path)
    {
        Templates.AddFrom(typeof(TileController).Assembly);
        var original = Templates.Find(path)!;
        // Zip pairs the pieces by position, which works only while a copy keeps the order of
        // components and children. The walk through the base types stops before Component, so
        // fields declared there are not compared.
        var lost =
            from pair in Pieces(original).Zip(Pieces(original.CloneDetached()))
            where pair.First is Component
            from type in Ancestors(pair.First.GetType()).TakeWhile(static type => type != typeof(Component))
            from field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            where field.GetValue(pair.First) is Component or SceneObject && field.GetValue(pair.Second) is null
            select $"{type.Name}.{field.Name} is set by the template, but a copy does not get it. Mark it with [Cloned].";
        Assert.True(!lost.Any(), string.Join('\n', lost));
    }

    /// <summary>
    /// Yields the type itself first. GetFields does not return private fields of base types, so
    /// callers go through the chain and ask each type for its own fields only.
    /// </summary>
    static IEnumerable<Type> Ancestors(Type? type)
    {
        for (; type is not null; type = type.BaseType) yield return type;
    }

    static IEnumerable<object> Pieces(SceneObject tree) =>
        [tree, tree.Transform, .. tree.Components, .. Enumerable.Range(0, tree.Transform.ChildCount).SelectMany(i => Pieces(tree.Transform.Child(i).Object))];

    /// <summary>Searches the fields of a copy's components recursively, and collects the paths of those that hold an object of the original.</summary>
    sealed class Search(IEnumerable<object> original, IEnumerable<object> copy)
    {
        /// <summary>
        /// Compares by reference, so that an object that merely equals a piece of the template is
        /// not reported.
        /// </summary>
        readonly HashSet<object> pieces = new(original, ReferenceEqualityComparer.Instance), seen = new(copy, ReferenceEqualityComparer.Instance);

        public List<string> Found { get; } = [];

        public void Walk(object from, string fieldPath)
        {
            if (from is Array array)
            {
                var index = 0;
                foreach (var item in array) Visit(item, $"{fieldPath}[{index++}]");
                return;
            }
            for (var type = from.GetType(); type is not null; type = type.BaseType)
                foreach (var field in type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                    if (!field.FieldType.IsPointer) Visit(field.GetValue(from), $"{fieldPath}.{field.Name}");
        }

        void Visit(object? value, string fieldPath)
        {
            // Strings and primitives cannot lead to a piece, and a MemberInfo would lead into the
            // runtime's own data.
            if (value is null or string or MemberInfo || value.GetType().IsPrimitive) return;
            // A piece of the template is reported but not entered. Structs are walked each time,
            // because GetValue boxes them anew and a set of references cannot recognise them.
            // Other objects are walked once, which ends cycles.
            if (pieces.Contains(value)) Found.Add(fieldPath);
            else if (value.GetType().IsValueType || seen.Add(value)) Walk(value, fieldPath);
        }
    }
}

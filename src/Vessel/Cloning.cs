using System.Collections;
using System.Collections.ObjectModel;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vessel;

/// <summary>
/// Marks a component's private field whose value is copied when the component is cloned; public fields are always copied. For a property, write
/// <c>[field: Cloned]</c>. On a class that is not a component: a clone gets copies of its objects, instead of sharing them with the original.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Class)]
public sealed class ClonedAttribute : Attribute;

/// <summary>
/// Copies object trees. References to something inside the tree are replaced by references to its copy, also in structs, tuples and collections,
/// which are copied too. Everything else, such as sprites and fonts, is shared.
/// </summary>
static class Cloning
{
    static readonly Dictionary<Type, FieldInfo[]> fieldsOf = [];
    static readonly Dictionary<Type, bool> plain = [];        // the results of IsPlain
    static readonly Dictionary<Type, bool> belongings = [];   // the results of BelongsToHolder

    public static SceneObject Copy(SceneObject original)
    {
        var copies = new Dictionary<object, object>(ReferenceEqualityComparer.Instance);
        var pairs = new List<(Component From, Component To)>();
        var copy = CopyTree(original, null, copies, pairs);
        foreach (var (from, to) in pairs) CopyFields(from, to, copies);
        return copy;
    }

    static SceneObject CopyTree(SceneObject original, SceneObject? parent, Dictionary<object, object> copies, List<(Component, Component)> pairs)
    {
        var copy = new SceneObject(original.Name, parent) { Tag = original.Tag, Layer = original.Layer };
        copy.CopyActivityFrom(original);
        copy.Transform.CopyPlaceFrom(original.Transform);
        copies[original] = copy;
        copies[original.Transform] = copy.Transform;
        foreach (var component in original.Components)
        {
            var twin = copy.Add(component.GetType());
            twin.Enabled = component.Enabled;
            copies[component] = twin;
            pairs.Add((component, twin));
        }
        foreach (var child in original.Transform) CopyTree(child.Object, copy, copies, pairs);
        return copy;
    }

    static void CopyFields(object from, object to, Dictionary<object, object> copies)
    {
        foreach (var field in FieldsOf(from.GetType())) field.SetValue(to, CopyValue(field.GetValue(from), copies));
    }

    internal static object? CopyValue(object? value, Dictionary<object, object> copies)
    {
        if (value is Delegate) return null;   // a delegate would call the original's objects
        if (value is null || IsPlain(value.GetType())) return value;
        if (value is ValueType)
        {
            var twin = RuntimeHelpers.GetObjectValue(value);
            CopyFields(value, twin, copies);
            return twin;
        }
        if (copies.TryGetValue(value, out var known)) return known;
        if (value is Array array) return CopyArray(array, copies);

        var collection = CollectionCloner.For(value.GetType());
        if (collection is null && !BelongsToHolder(value.GetType())) return value;
        var copy = RuntimeHelpers.GetUninitializedObject(value.GetType());
        copies[value] = copy;   // before its items are copied, since they may refer back to it
        collection?.Fill(copy, value, copies);
        CopyFields(value, copy, copies);
        return copy;
    }

    static Array CopyArray(Array array, Dictionary<object, object> copies)
    {
        var copy = (Array)array.Clone();
        copies[array] = copy;
        if (IsPlain(array.GetType().GetElementType()!)) return copy;
        var at = new int[array.Rank];
        foreach (var item in array)
        {
            copy.SetValue(CopyValue(item, copies), at);
            for (var side = array.Rank - 1; side >= 0 && ++at[side] == array.GetLength(side); side--) at[side] = 0;
        }
        return copy;
    }

    // ---- Types ----

    /// <summary>Whether values of a type contain no references to anything that could be copied.</summary>
    static bool IsPlain(Type type)
    {
        if (type.IsPrimitive || type.IsEnum || type.IsPointer || type == typeof(string)) return true;
        if (!type.IsValueType) return false;
        if (!plain.TryGetValue(type, out var isPlain))
            plain[type] = isPlain = Array.TrueForAll(type.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic), static f => IsPlain(f.FieldType));
        return isPlain;
    }

    /// <summary>Whether objects of a type belong to the object that refers to them, so that a clone gets its own.</summary>
    static bool BelongsToHolder(Type type)
    {
        if (!belongings.TryGetValue(type, out var belongs))
            belongings[type] = belongs = type.IsDefined(typeof(ClonedAttribute), inherit: true) || type.IsAssignableTo(typeof(ITuple)) || IsWrapper(type);
        return belongs;
    }

    /// <summary>
    /// Whether a type wraps another list: most read-only collections of the framework do, and so do the lists that the compiler generates for collection
    /// expressions, as in <c>IReadOnlyList&lt;int&gt; pair = [1, 2]</c>.
    /// </summary>
    static bool IsWrapper(Type type) => type.Namespace == typeof(ReadOnlyCollection<>).Namespace
        || (type.IsAssignableTo(typeof(IList)) && type.IsDefined(typeof(CompilerGeneratedAttribute)));

    static FieldInfo[] FieldsOf(Type type)
    {
        if (fieldsOf.TryGetValue(type, out var fields)) return fields;
        // Of a component, only fields that are public or marked are copied; of other classes, all fields.
        var whole = !type.IsSubclassOf(typeof(Component));
        var found = new List<FieldInfo>();
        for (var at = type; at is not null && at != typeof(object) && at != typeof(Component) && !CollectionCloner.IsFrameworkCollection(at); at = at.BaseType)
            foreach (var field in at.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if ((type.IsValueType || !field.FieldType.IsSubclassOf(typeof(Delegate)))   // the copy of a struct already contains its delegates, which must be cleared
                    && (whole || (field.IsPublic && !field.IsInitOnly) || field.IsDefined(typeof(ClonedAttribute))))
                    found.Add(field);
        return fieldsOf[type] = [.. found];
    }
}

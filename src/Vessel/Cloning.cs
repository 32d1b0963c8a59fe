using System.Collections;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vessel;

/// <summary>
/// On a private field (or, as <c>[field: Cloned]</c>, a property): a clone takes its value over, as it does with public
/// fields. On a plain class: its objects belong to their holder, so a clone gets its own.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Class)]
public sealed class ClonedAttribute : Attribute;

/// <summary>Copies object trees. References to something inside the tree point inside the copy afterwards.</summary>
static class Cloning
{
    static readonly Dictionary<Type, FieldInfo[]> fieldsOf = [];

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

    static object? CopyValue(object? value, Dictionary<object, object> copies)
    {
        if (value is null or string || value.GetType().IsPrimitive) return value;
        if (copies.TryGetValue(value, out var known)) return known;
        switch (value)
        {
            case Array array:
                var newArray = (Array)array.Clone();
                copies[value] = newArray;
                if (!array.GetType().GetElementType()!.IsPrimitive && array.Rank == 1)
                    for (var i = 0; i < newArray.Length; i++) newArray.SetValue(CopyValue(array.GetValue(i), copies), i);
                return newArray;
            case IList list when IsGeneric(value, typeof(List<>)):
                var newList = (IList)Activator.CreateInstance(value.GetType())!;
                copies[value] = newList;
                foreach (var item in list) newList.Add(CopyValue(item, copies));
                return newList;
            case IDictionary map when IsGeneric(value, typeof(Dictionary<,>)):
                var newMap = (IDictionary)Activator.CreateInstance(value.GetType())!;
                copies[value] = newMap;
                foreach (DictionaryEntry entry in map) newMap.Add(CopyValue(entry.Key, copies)!, CopyValue(entry.Value, copies));
                return newMap;
        }
        if (!value.GetType().IsDefined(typeof(ClonedAttribute), inherit: true)) return value;

        var copy = RuntimeHelpers.GetUninitializedObject(value.GetType());
        copies[value] = copy;
        CopyFields(value, copy, copies);
        return copy;
    }

    static bool IsGeneric(object value, Type definition) =>
        value.GetType() is { IsGenericType: true } type && type.GetGenericTypeDefinition() == definition;

    static FieldInfo[] FieldsOf(Type type)
    {
        if (fieldsOf.TryGetValue(type, out var fields)) return fields;
        // Of a class that is copied as a whole every field counts, of a component only what is public or marked.
        var whole = !type.IsSubclassOf(typeof(Component));
        var found = new List<FieldInfo>();
        for (var at = type; at is not null && at != typeof(object) && at != typeof(Component); at = at.BaseType)
            foreach (var field in at.GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (!field.FieldType.IsSubclassOf(typeof(Delegate))   // it would call the original's objects
                    && (whole || (field.IsPublic && !field.IsInitOnly) || field.IsDefined(typeof(ClonedAttribute))))
                    found.Add(field);
        return fieldsOf[type] = [.. found];
    }
}

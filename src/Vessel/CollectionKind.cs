using System.Collections;
using System.Reflection;

namespace Vessel;

/// <summary>How the lists, sets, queues, stacks and maps of a type are made anew from copies of their items.</summary>
sealed class CollectionKind
{
    static readonly Dictionary<Type, CollectionKind?> known = [];

    readonly Type items;
    readonly ConstructorInfo constructor;
    readonly PropertyInfo? comparer;
    readonly bool isStack;

    CollectionKind(Type items, ConstructorInfo constructor, PropertyInfo? comparer, bool isStack) =>
        (this.items, this.constructor, this.comparer, this.isStack) = (items, constructor, comparer, isStack);

    /// <summary>The kind of a type that is such a collection, or is derived from one; else null.</summary>
    public static CollectionKind? Of(Type type)
    {
        if (!known.TryGetValue(type, out var kind)) known[type] = kind = Find(type);
        return kind;
    }

    /// <summary>Whether it is one of those that come with the language, and not derived from one.</summary>
    public static bool IsFrameworks(Type type) => type is { IsClass: true, IsGenericType: true, Namespace: "System.Collections.Generic" };

    /// <summary>Constructs a collection, for which there is only room yet, with copies of what is in another.</summary>
    public void Fill(object room, object original, Dictionary<object, object> copies)
    {
        var list = (IList)Activator.CreateInstance(items)!;
        foreach (var item in (IEnumerable)original)
            if (item is not Delegate) list.Insert(isStack ? 0 : list.Count, Cloning.CopyValue(item, copies));
        constructor.Invoke(room, comparer is null ? [list] : [list, comparer.GetValue(original)]);
    }

    static CollectionKind? Find(Type type)
    {
        var kind = type;
        while (kind is not null && !IsFrameworks(kind)) kind = kind.BaseType;
        if (kind?.GetInterfaces().FirstOrDefault(static i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IEnumerable<>)) is not { } source) return null;

        var comparer = kind.GetProperty("Comparer");
        var constructor = kind.GetConstructor(comparer is null ? [source] : [source, comparer.PropertyType]);
        return constructor is null ? null : new(typeof(List<>).MakeGenericType(source.GenericTypeArguments), constructor, comparer, kind.GetGenericTypeDefinition() == typeof(Stack<>));
    }
}

using System.Collections;
using System.Reflection;

namespace Vessel;

/// <summary>How the lists, sets, queues, stacks and maps of a type are made anew from copies of their items.</summary>
sealed class CollectionKind
{
    static readonly Dictionary<Type, CollectionKind?> known = [];

    readonly Type items;
    readonly ConstructorInfo constructor;
    readonly PropertyInfo? comparer, contents;
    readonly Type? map;   // what the constructor wants the items in, when a list does not do
    readonly bool isStack;

    CollectionKind(Type kind, Type items, PropertyInfo? contents)
    {
        var source = typeof(IEnumerable<>).MakeGenericType(items);
        (this.items, this.contents, comparer) = (typeof(List<>).MakeGenericType(items), contents, kind.GetProperty("Comparer"));
        isStack = kind.GetGenericTypeDefinition() == typeof(Stack<>);
        if (ConstructorFor(source) is { } fromList) constructor = fromList;
        else
        {
            map = typeof(Dictionary<,>).MakeGenericType(items.GenericTypeArguments);
            constructor = ConstructorFor(typeof(IDictionary<,>).MakeGenericType(items.GenericTypeArguments))!;
        }

        ConstructorInfo? ConstructorFor(Type of) => kind.GetConstructor(comparer is null ? [of] : [of, comparer.PropertyType]);
    }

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
        foreach (var item in (IEnumerable)(contents is null ? original : contents.GetValue(original)!))
            if (item is not Delegate) list.Insert(isStack ? 0 : list.Count, Cloning.CopyValue(item, copies));
        var source = map is null ? list : Activator.CreateInstance(map, list);
        constructor.Invoke(room, comparer is null ? [source] : [source, comparer.GetValue(original)]);
    }

    static CollectionKind? Find(Type type)
    {
        var kind = type;
        while (kind is not null && !IsFrameworks(kind)) kind = kind.BaseType;
        if (kind is null) return null;
        var contents = kind.GetProperty("UnorderedItems");   // a queue with priorities is no sequence itself
        var source = (contents?.PropertyType ?? kind).GetInterfaces().FirstOrDefault(static i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IEnumerable<>));
        return source is null ? null : new(kind, source.GenericTypeArguments[0], contents);
    }
}

using System.Collections;
using System.Reflection;

namespace Vessel;

/// <summary>Clones collections of one type: constructs a new list, set, queue, stack or dictionary with copies of the original's items.</summary>
sealed class CollectionCloner
{
    static readonly Dictionary<Type, CollectionCloner?> known = [];

    readonly Type listType;
    readonly ConstructorInfo constructor;
    readonly PropertyInfo? comparer, contents;
    readonly Type? dictionaryType;   // the type of the constructor's argument if that is a dictionary; null for a list
    readonly bool isStack;

    CollectionCloner(Type kind, Type items, PropertyInfo? contents)
    {
        var source = typeof(IEnumerable<>).MakeGenericType(items);
        (listType, this.contents, comparer) = (typeof(List<>).MakeGenericType(items), contents, kind.GetProperty("Comparer"));
        isStack = kind.GetGenericTypeDefinition() == typeof(Stack<>);
        if (ConstructorFor(source) is { } fromList) constructor = fromList;
        else
        {
            dictionaryType = typeof(Dictionary<,>).MakeGenericType(items.GenericTypeArguments);
            constructor = ConstructorFor(typeof(IDictionary<,>).MakeGenericType(items.GenericTypeArguments))!;
        }

        ConstructorInfo? ConstructorFor(Type of) => kind.GetConstructor(comparer is null ? [of] : [of, comparer.PropertyType]);
    }

    /// <summary>Returns the object that clones collections of a type. Null if the type is no generic collection and not derived from one.</summary>
    public static CollectionCloner? For(Type type)
    {
        if (!known.TryGetValue(type, out var kind)) known[type] = kind = Find(type);
        return kind;
    }

    /// <summary>Whether a type is a class of <see cref="System.Collections.Generic"/> itself, not one that is derived from it.</summary>
    public static bool IsFrameworkCollection(Type type) => type is { IsClass: true, IsGenericType: true, Namespace: "System.Collections.Generic" };

    /// <summary>Calls the constructor of an uninitialised collection with copies of the original's items.</summary>
    public void Fill(object uninitialised, object original, Dictionary<object, object> copies)
    {
        var list = (IList)Activator.CreateInstance(listType)!;
        foreach (var item in (IEnumerable)(contents is null ? original : contents.GetValue(original)!))
            if (item is not Delegate) list.Insert(isStack ? 0 : list.Count, Cloning.CopyValue(item, copies));
        var source = dictionaryType is null ? list : Activator.CreateInstance(dictionaryType, list);
        constructor.Invoke(uninitialised, comparer is null ? [source] : [source, comparer.GetValue(original)]);
    }

    static CollectionCloner? Find(Type type)
    {
        var kind = type;
        while (kind is not null && !IsFrameworkCollection(kind)) kind = kind.BaseType;
        if (kind is null) return null;
        var contents = kind.GetProperty("UnorderedItems");   // a PriorityQueue cannot be enumerated itself
        var source = (contents?.PropertyType ?? kind).GetInterfaces().FirstOrDefault(static i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IEnumerable<>));
        return source is null ? null : new(kind, source.GenericTypeArguments[0], contents);
    }
}

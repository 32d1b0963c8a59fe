namespace Tallowmere.Backend.Http;

/// <summary>One service of the back end. It is found by its type: to add one, add its folder.</summary>
abstract class Service
{
    /// <summary>The SQL that makes its tables where they are missing.</summary>
    public virtual string Tables => "";

    /// <summary>What it answers. Of two routes that fit a request, the first does.</summary>
    public abstract Route[] Routes { get; }

    public static Service[] All() =>
    [
        .. typeof(Service).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(Service)))
            .Select(type => (Service)Activator.CreateInstance(type)!),
    ];
}

namespace Tallowmere.Backend.Http;

/// <summary>A service of the back end. All subclasses are found by reflection, so a new one needs no registration.</summary>
abstract class Service
{
    /// <summary>The SQL that creates the service's tables if they do not exist.</summary>
    public virtual string Tables => "";

    /// <summary>The requests that the service answers. If several routes match, the first one is used.</summary>
    public abstract Route[] Routes { get; }

    public static Service[] All() =>
    [
        .. typeof(Service).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(Service)))
            .Select(type => (Service)Activator.CreateInstance(type)!),
    ];
}

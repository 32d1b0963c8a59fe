/*
 * Hooks into three stages in which Json.NET builds the contract of a type. The base
 * CreateObjectContract calls CreateProperties, which in turn calls CreateProperty for the members,
 * so a contract already has its final properties when SetCreator gets it. SetCreator then picks
 * two constructors by reflection and installs a delegate that chooses between them for each object
 * read. That delegate works with positions in the contract's creator parameters, so their order
 * must not change afterwards.
 */
using System.Collections;
using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Quarro.Core.Util;

namespace Tallowmere.Util.Json;

/// <summary>
/// Changes the library's default contracts in two ways. When a list is read, it replaces the one that the constructor has created, instead of
/// being appended to it. And a <see cref="Result"/> is read and written as "success", "error" and the members of its own class; it is created
/// with its constructor for a success or for an error.
/// </summary>
public sealed class CustomContractResolver : DefaultContractResolver
{
    const string successKey = "success", errorKey = "error";
    const BindingFlags instanceMembers = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    protected override JsonProperty CreateProperty(MemberInfo member, MemberSerialization memberSerialization)
    {
        var property = base.CreateProperty(member, memberSerialization);
        // A list without a setter can't be replaced, so it is still filled in place. The ??= lets
        // a setting on the member itself win.
        if (property.Writable && IsList(property.PropertyType)) property.ObjectCreationHandling ??= ObjectCreationHandling.Replace;
        return property;
    }

    protected override JsonObjectContract CreateObjectContract(Type objectType)
    {
        var contract = base.CreateObjectContract(objectType);
        if (typeof(Result).IsAssignableFrom(objectType)) SetCreator(contract);
        return contract;
    }

    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization)
    {
        var properties = base.CreateProperties(type, memberSerialization);
        if (!typeof(Result).IsAssignableFrom(type)) return properties;

        // Members declared by the result base classes are dropped, since the two outcome entries
        // stand for them; those of derived classes follow.
        return
        [
            Outcome("isSuccessful", successKey, typeof(bool)),
            Outcome("errorInfo", errorKey, ErrorType(type)),
            .. properties.Where(static p => !IsOfResultItself(p.DeclaringType!)),
        ];

        JsonProperty Outcome(string field, string key, Type valueType)
        {
            // The field is looked up by name, also in base classes, so renaming it there breaks
            // this without a compiler error.
            var member = ReflectionUtils.GetFieldRecursive(type, field, instanceMembers)!;
            var property = base.CreateProperty(member, MemberSerialization.Fields);
            (property.PropertyName, property.PropertyType) = (key, valueType);
            (property.Readable, property.Writable) = (true, true);
            return property;
        }
    }

    static bool IsOfResultItself(Type type) =>
        type == typeof(Result) || type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Result<>);

    static Type ErrorType(Type type) => ReflectionUtils.IsSubclassOfRawGeneric(type, typeof(Result<>))
        ? typeof(ErrorInfo<>).MakeGenericType(ReflectionUtils.GetGenericArgumentsOfRawGeneric(type, typeof(Result<>)))
        : typeof(ErrorInfo);

    /// <summary>
    /// Strings and dictionaries are enumerable too, but must not count as lists. The type itself is
    /// appended because GetInterfaces leaves it out, which matters if the member is declared as
    /// IDictionary&lt;,&gt;.
    /// </summary>
    static bool IsList(Type? type) => type is not null && type != typeof(string)
        && typeof(IEnumerable).IsAssignableFrom(type) && !typeof(IDictionary).IsAssignableFrom(type)
        && !type.GetInterfaces().Append(type).Any(static i => i.IsGenericType && i.GetGenericTypeDefinition() == typeof(IDictionary<,>));

    // ---- Creating results ----

    void SetCreator(JsonObjectContract contract)
    {
        var type = contract.UnderlyingType;
        var errorType = ErrorType(type);
        var constructors = type.GetConstructors(instanceMembers);
        // Despite the message, this constructor may have parameters; it only must not take the
        // error type.
        var forSuccess = constructors.LastOrDefault(c => !TakesError(c)) ?? throw new InvalidOperationException($"Class {type.Name} must have a default constructor.");
        var forError = constructors.LastOrDefault(TakesError) ?? throw new InvalidOperationException($"Class {type.Name} must have a constructor for error.");

        var parameters = contract.CreatorParameters;
        // Parameters that the library found itself would shift the positions: success must be at 0
        // and error at 1.
        parameters.Clear();
        parameters.AddProperty(new() { PropertyName = successKey, PropertyType = typeof(bool) });
        parameters.AddProperty(new() { PropertyName = errorKey, PropertyType = errorType });
        var successPlaces = ParameterIndices(forSuccess);
        var errorPlaces = ParameterIndices(forError);

        // A missing "success" counts as an error, because only a true value selects the success
        // constructor. With constructors (string name) and (ErrorInfo info), the parameters are
        // success, error, name, and the places are [2] and [1].
        contract.OverrideCreator = values => values[0] is true ? Make(forSuccess, successPlaces, values) : Make(forError, errorPlaces, values);

        bool TakesError(ConstructorInfo constructor) => constructor.GetParameters().Any(p => p.ParameterType == errorType);

        // Returns the index of each constructor parameter among the creator's parameters, and adds missing ones to those.
        int[] ParameterIndices(ConstructorInfo constructor) => [.. constructor.GetParameters().Select(parameter =>
        {
            // The error is matched by type, so its parameter may have any name.
            if (parameter.ParameterType == errorType) return 1;
            var known = parameters.GetProperty(parameter.Name!, StringComparison.Ordinal);
            if (known is null)
            {
                // A member with a matching name passes its JSON settings on to the parameter.
                known = CreatePropertyFromConstructorParameter(contract.Properties.GetClosestMatchProperty(parameter.Name!), parameter);
                parameters.AddProperty(known);
            }
            return parameters.IndexOf(known);
        })];
    }

    /// <summary>
    /// DoNotWrapExceptions lets an exception from the constructor through as it is, without a
    /// TargetInvocationException around it.
    /// </summary>
    static object Make(ConstructorInfo constructor, int[] places, object?[] values) =>
        constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, [.. places.Select(place => values[place])], null);
}

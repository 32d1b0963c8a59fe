using System.Diagnostics.CodeAnalysis;
using Quarro.Core.QLogger;

namespace Tallowmere.Progress;

/// <summary>All configuration records, by id. They are registered while the assets are loaded. Only for the main thread.</summary>
public sealed class ModelDatabase
{
    static Dictionary<string, IModel> models = new(StringComparer.Ordinal);

    ModelDatabase() { }

    /// <summary>Registers a record. Throws if the id is null or already registered.</summary>
    public static void AddModel(IModel model)
    {
        if (model.ModelId is not { } id) throw new ArgumentException("A model needs an id.", nameof(model));
        if (!models.TryAdd(id, model)) throw new InvalidOperationException($"{id} already exists in the db");
    }

    public static bool HasModel(string modelId) => models.ContainsKey(modelId);

    public static bool TryGetModel<T>(string? modelId, [NotNullWhen(true)] out T? model) where T : class
    {
        model = null;
        if (modelId is null) return false;
        if (!models.TryGetValue(modelId, out var found))
        {
            Log<ModelDatabase>.Warn($"Model does not exist: {modelId}");
            return false;
        }
        model = found as T;
        if (model is null) Log<ModelDatabase>.Warn($"Model referenced is not of correct type: {modelId}");
        return model is not null;
    }

    /// <summary>Returns a record that must exist. If it does not, logs an error and returns null.</summary>
    public static T? GetModel<T>(string? modelId) where T : class
    {
        if (!TryGetModel<T>(modelId, out var model)) Log<ModelDatabase>.Error($"Model does not exist: {modelId}");
        return model;
    }

    /// <summary>Returns the record with an id. Returns null without logging anything if there is none, for texts that may have another meaning.</summary>
    public static T? Find<T>(string? text) where T : class => text is null ? null : models.GetValueOrDefault(text) as T;

    /// <summary>Returns a new list of all records of a class or interface, in the order in which they were registered.</summary>
    public static List<T> GetAllOfType<T>() => [.. models.Values.OfType<T>()];

    public static void Shutdown() => models = new(StringComparer.Ordinal);
}

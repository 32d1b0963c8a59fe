using System.Reflection;

namespace Vessel;

/// <summary>Marks a static method that builds a template, and sets the path by which the template is found.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class TemplateAttribute(string path) : Attribute
{
    public string Path => path;
}

/// <summary>Object trees that are built by code and found by path. Each is built when it is requested for the first time, and then cached.</summary>
public static class Templates
{
    static readonly Dictionary<string, Func<SceneObject>> builders = [];
    static readonly Dictionary<string, SceneObject> built = [];

    /// <summary>
    /// Registers all methods of an assembly that are marked with <see cref="TemplateAttribute"/>. They take no arguments, and return an object
    /// outside any scene.
    /// </summary>
    public static void AddFrom(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
            foreach (var method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (method.GetCustomAttribute<TemplateAttribute>() is { } mark)
                    builders[mark.Path] = method.CreateDelegate<Func<SceneObject>>();
    }

    public static void Add(string path, Func<SceneObject> build) => builders[path] = build;

    public static bool Contains(string path) => builders.ContainsKey(path);

    /// <summary>Returns the template with a path, to read or to clone it. Null if there is none, or if it cannot be built, which is logged.</summary>
    public static SceneObject? Find(string path)
    {
        if (built.TryGetValue(path, out var template) && template.Exists()) return template;
        if (!builders.TryGetValue(path, out var build)) return null;
        try { return built[path] = build(); }
        catch (Exception failure)
        {
            EngineLog.Write(LogKind.Error, $"The template '{path}' cannot be built: {failure.Message}", EngineLog.StackOf(failure));
            return null;
        }
    }

    /// <summary>Clears the cache, so that changes to templates do not last beyond a restart of the game.</summary>
    public static void Reset() => built.Clear();
}

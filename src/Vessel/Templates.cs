using System.Reflection;

namespace Vessel;

/// <summary>Marks a static method that builds the template of a resource path.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class TemplateAttribute(string path) : Attribute
{
    public string Path => path;
}

/// <summary>Object trees written in code and found by resource path. Each is built when first asked for, and kept.</summary>
public static class Templates
{
    static readonly Dictionary<string, Func<SceneObject>> builders = [];
    static readonly Dictionary<string, SceneObject> built = [];

    /// <summary>Takes in all marked methods of a program's assembly. Each takes nothing and gives an object outside any scene.</summary>
    public static void AddFrom(Assembly assembly)
    {
        foreach (var type in assembly.GetTypes())
            foreach (var method in type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                if (method.GetCustomAttribute<TemplateAttribute>() is { } mark)
                    builders[mark.Path] = method.CreateDelegate<Func<SceneObject>>();
    }

    public static void Add(string path, Func<SceneObject> build) => builders[path] = build;

    public static bool Contains(string path) => builders.ContainsKey(path);

    /// <summary>
    /// The template itself, to read or to clone. Null when there is none of that path, or, after an error in the log, when it cannot
    /// be built.
    /// </summary>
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

    /// <summary>Forgets what was built, so that nothing changed on a template outlives a restart.</summary>
    public static void Reset() => built.Clear();
}

/*
 * Finds the JSON records in the "content" folder beside the test program, where the file name
 * without its extension is the id, and returns them parsed or as sorted rows for theories.
 */
using Newtonsoft.Json.Linq;

namespace Tallowmere.Tests;

/// <summary>Reads the game's content, and lists its records as data for theories.</summary>
public static class Content
{
    public static string Folder => Path.Combine(AppContext.BaseDirectory, "content");

    public static TheoryData<string> Rulesets => new(Ids("Rulesets"));

    public static TheoryData<string> Levels => new(Ids("Levels"));

    /// <summary>
    /// Unlike the ids above, these are paths relative to "Entities", with subfolders and the
    /// extension.
    /// </summary>
    public static TheoryData<string> Records =>
        new(Directory.GetFiles(Path.Combine(Folder, "Entities"), "*.json", SearchOption.AllDirectories).Select(static path => Path.GetRelativePath(Path.Combine(Folder, "Entities"), path)).Order());

    /// <summary>The ids of all records in a folder.</summary>
    public static IEnumerable<string> Ids(string folder) =>
        Directory.GetFiles(Path.Combine(Folder, "Entities", folder)).Select(static path => Path.GetFileNameWithoutExtension(path)).Order();

    public static JObject Entity(string folder, string id)
    {
        var entity = JObject.Parse(File.ReadAllText(Path.Combine(Folder, "Entities", folder, id + ".json")));
        // Fails the test if a record's own id differs from its file name.
        Assert.Equal(id, (string?)entity["eTID"]);
        return entity;
    }

    /// <summary>
    /// Returns the component as JSON text. The record must have it, otherwise this throws.
    /// </summary>
    public static string Component(string folder, string id, string kind) => Entity(folder, id)["components"]![kind]!.ToString();
}

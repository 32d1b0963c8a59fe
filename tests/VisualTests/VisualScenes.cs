namespace VisualTests;

/// <summary>All visual scenes of this program, sorted by class name.</summary>
static class VisualScenes
{
    public static readonly IReadOnlyList<Type> All =
        [.. typeof(VisualScenes).Assembly.GetTypes().Where(t => t.IsSubclassOf(typeof(VisualScene)) && !t.IsAbstract).OrderBy(t => t.Name)];

    public static VisualScene Make(string name) => (VisualScene)Activator.CreateInstance(All.First(t => t.Name == name))!;

    /// <summary>The folder artifacts/visual of the repository, or of the working folder when this runs elsewhere.</summary>
    public static string PictureFolder { get; } = Path.Combine(Repository.Root ?? Environment.CurrentDirectory, "artifacts", "visual");
}

/// <summary>The repository in which the tests were built.</summary>
static class Repository
{
    /// <summary>The folder that holds Tallowmere.slnx, or null if the tests run outside of the repository.</summary>
    public static string? Root { get; } = Find();

    static string? Find()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (folder is not null && !File.Exists(Path.Combine(folder.FullName, "Tallowmere.slnx"))) folder = folder.Parent;
        return folder?.FullName;
    }
}

using System.Globalization;

namespace Tallowmere.Backend.Data;

/// <summary>Stores emails and messages that a real service would send, as text files that are named after the time.</summary>
sealed class Outbox(BackendOptions options)
{
    public const string FolderName = "outbox";

    public void Put(string to, string subject, string text)
    {
        var folder = Path.Combine(options.Folder, FolderName);
        PrivateFolder.Make(folder);

        // The computer's time, not the clock of the options: names stay unique when a test stops that clock.
        var name = DateTime.UtcNow.ToString("yyyy-MM-dd HH.mm.ss.fffffff'.txt'", CultureInfo.InvariantCulture);
        using var file = new StreamWriter(new FileStream(Path.Combine(folder, name), FileMode.CreateNew));
        file.Write($"To: {to}\nSubject: {subject}\n\n{text}\n");
    }
}

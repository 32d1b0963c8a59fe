using System.Globalization;

namespace Tallowmere.Backend.Data;

/// <summary>Where mails and messages land that a real service would send: text files, named after the time.</summary>
sealed class Outbox(BackendOptions options)
{
    public const string FolderName = "outbox";

    public void Put(string to, string subject, string text)
    {
        var folder = Path.Combine(options.Folder, FolderName);
        PrivateFolder.Make(folder);

        // The time of the machine, not of the options: it tells mails apart that were sent at one moment of a stopped clock.
        var name = DateTime.UtcNow.ToString("yyyy-MM-dd HH.mm.ss.fffffff'.txt'", CultureInfo.InvariantCulture);
        using var file = new StreamWriter(new FileStream(Path.Combine(folder, name), FileMode.CreateNew));
        file.Write($"To: {to}\nSubject: {subject}\n\n{text}\n");
    }
}

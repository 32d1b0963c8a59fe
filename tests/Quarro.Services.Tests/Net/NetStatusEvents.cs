using Quarro.Core.Net;

namespace Quarro.Services.Tests.Net;

static class NetStatusEvents
{
    /// <summary>Adds a word to a list for each event that the status raises.</summary>
    public static void RecordEvents(this NetStatusBase status, List<string> words)
    {
        status.ConnectionUpdated += (_, _) => words.Add("updated");
        status.FirstCheckPerformed += (_, _) => words.Add("first");
        status.WentOnline += (_, _) => words.Add("online");
        status.WentOffline += (_, _) => words.Add("offline");
        status.StatusChanged += (_, _) => words.Add("changed");
    }
}

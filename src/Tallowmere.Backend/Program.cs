using System.Globalization;

namespace Tallowmere.Backend;

/// <summary>
/// Runs the local back end as a program of its own: dotnet run -- [watch] [folder] [port] [port of the real-time channel]. With "watch", it
/// prints the reports that games send to this back end, or to others with the same folder.
/// </summary>
public static class Program
{
    static readonly TimeSpan pollInterval = TimeSpan.FromMilliseconds(200);

    public static async Task Main(string[] arguments)
    {
        var watches = arguments is ["watch", ..];
        if (watches)
            arguments = arguments[1..];

        await using var backend = await BackendServer.Start(new BackendOptions
        {
            Folder = arguments.Length > 0 ? arguments[0] : new BackendOptions().Folder,
            Port = Number(arguments, 1),
            ChannelPort = Number(arguments, 2),
            OnError = Console.Error.WriteLine,
        });
        Console.WriteLine(backend.Address);
        Console.WriteLine(backend.Channel);

        using var end = new CancellationTokenSource();
        Console.CancelKeyPress += (_, press) =>
        {
            press.Cancel = true;
            end.Cancel();
        };
        if (watches)
            await Watch(backend, end.Token);
        else
            await Task.Delay(Timeout.InfiniteTimeSpan, end.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
    }

    static async Task Watch(BackendServer backend, CancellationToken end)
    {
        for (var last = backend.Reports().LastOrDefault()?.Id ?? 0; !end.IsCancellationRequested;)
        {
            foreach (var report in backend.Reports(after: last))
            {
                Console.WriteLine($"{report.Kind} {report.Text}");
                last = report.Id;
            }

            await Task.Delay(pollInterval, end).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        }
    }

    static int Number(string[] arguments, int index) => arguments.Length > index ? int.Parse(arguments[index], CultureInfo.InvariantCulture) : 0;
}

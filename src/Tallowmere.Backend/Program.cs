using System.Globalization;

namespace Tallowmere.Backend;

/// <summary>Runs the local back end as a program of its own: dotnet run -- [folder] [port].</summary>
public static class Program
{
    public static async Task Main(string[] arguments)
    {
        await using var backend = await BackendServer.Start(new BackendOptions
        {
            Folder = arguments.Length > 0 ? arguments[0] : new BackendOptions().Folder,
            Port = arguments.Length > 1 ? int.Parse(arguments[1], CultureInfo.InvariantCulture) : 0,
            OnError = Console.Error.WriteLine,
        });
        Console.WriteLine(backend.Address);

        var end = new TaskCompletionSource();
        Console.CancelKeyPress += (_, press) =>
        {
            press.Cancel = true;
            end.TrySetResult();
        };
        await end.Task;
    }
}

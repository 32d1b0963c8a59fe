namespace Quarro.Core.Tests;

static class Worker
{
    /// <summary>Runs the action on a thread of its own, and waits for it.</summary>
    public static void Run(Action action)
    {
        var worker = new Thread(() => action());
        worker.Start();
        worker.Join();
    }
}

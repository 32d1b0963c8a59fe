namespace Quarro.Core.Tests;

static class EndedTask
{
    /// <summary>The value of a task that must have ended by now.</summary>
    public static T Ended<T>(this Task<T> task)
    {
        Assert.True(task.IsCompleted, "still running");
        return task.GetAwaiter().GetResult();
    }
}

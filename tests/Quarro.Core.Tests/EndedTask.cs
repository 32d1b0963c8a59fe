namespace Quarro.Core.Tests;

static class EndedTask
{
    /// <summary>Returns the result of a task or throws its exception. Fails if the task is still running.</summary>
    public static T Ended<T>(this Task<T> task)
    {
        Assert.True(task.IsCompleted, "still running");
        return task.GetAwaiter().GetResult();
    }
}

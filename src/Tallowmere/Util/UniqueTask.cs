namespace Tallowmere.Util;

/// <summary>
/// A global lock for actions of the player of which only one may run at a time, such as a change of screens. Starting a task returns a
/// receipt, with which the caller ends it.
/// </summary>
public static class UniqueTask
{
    static int receipt;

    public static bool IsTaskInProgress { get; set; }

    /// <summary>Starts a task, unless one is in progress. The receipt belongs to the caller only if the task was started.</summary>
    public static (bool Started, int Receipt) TryStartUniqueTask()
    {
        if (IsTaskInProgress) return (false, receipt);
        IsTaskInProgress = true;
        return (true, ++receipt);
    }

    public static bool ClearTask(int receipt)
    {
        if (receipt != UniqueTask.receipt) return false;
        IsTaskInProgress = false;
        return true;
    }

    public static void Reset() => (receipt, IsTaskInProgress) = (0, false);
}

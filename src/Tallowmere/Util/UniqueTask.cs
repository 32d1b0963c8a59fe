namespace Tallowmere.Util;

/// <summary>
/// Lets only one thing at a time happen that the player has asked for, such as a change of screen. Whoever starts gets a
/// receipt, and ends with it what it started.
/// </summary>
public static class UniqueTask
{
    static int receipt;

    public static bool IsTaskInProgress { get; set; }

    /// <summary>The receipt is the caller's own only if it has started.</summary>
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

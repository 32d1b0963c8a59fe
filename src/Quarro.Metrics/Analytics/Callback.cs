using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Metrics.Analytics;

/// <summary>What follows when a report has been taken, or not.</summary>
static class Callback
{
    /// <param name="actionName">The operation that reports.</param>
    /// <param name="parameter">What it reports.</param>
    /// <param name="onSuccess">Called when it was taken. A refusal is no news.</param>
    public static Action<Task<Result>> GetAction(string actionName, string? parameter, Action? onSuccess = null) => ended =>
    {
        if (ended.IsFaulted) Log<AnalyticsService>.Error(ended.Exception.InnerException, "Task for '{0}:{1}' is faulted", actionName, parameter);
        else if (ended.IsCanceled) Log<AnalyticsService>.Warn("Task for '{0}:{1}' is canceled.", actionName, parameter);
        else if (ended.Result.IsSuccessful) onSuccess?.Invoke();
    };
}

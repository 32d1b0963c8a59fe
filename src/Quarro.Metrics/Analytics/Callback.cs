using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Metrics.Analytics;

/// <summary>Creates callbacks for the outcome of a report.</summary>
static class Callback
{
    /// <param name="actionName">The name of the reporting operation, for the log.</param>
    /// <param name="parameter">The reported value, for the log.</param>
    /// <param name="onSuccess">Called when the report was accepted. A rejection is ignored.</param>
    public static Action<Task<Result>> GetAction(string actionName, string? parameter, Action? onSuccess = null) => ended =>
    {
        if (ended.IsFaulted) Log<AnalyticsService>.Error(ended.Exception.InnerException, "Task for '{0}:{1}' is faulted", actionName, parameter);
        else if (ended.IsCanceled) Log<AnalyticsService>.Warn("Task for '{0}:{1}' is canceled.", actionName, parameter);
        else if (ended.Result.IsSuccessful) onSuccess?.Invoke();
    };
}

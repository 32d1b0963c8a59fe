using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>Raises events so that an exception in one handler is logged, and the other handlers are still called.</summary>
public static class EventsUtil
{
    public static void SafeInvoke(this EventHandler? handler, Logger log, object? sender, EventArgs eventArgs) =>
        InvokeEach(handler, log, (sender, eventArgs), static (subscriber, args) => subscriber(args.sender, args.eventArgs));

    public static void SafeInvoke<T>(this EventHandler<T>? handler, Logger log, object? sender, T eventArgs) =>
        InvokeEach(handler, log, (sender, eventArgs), static (subscriber, args) => subscriber(args.sender, args.eventArgs));

    public static void SafeInvoke(this Action? action, Logger log) =>
        InvokeEach(action, log, default(Unit), static (subscriber, _) => subscriber());

    public static void SafeInvoke<T>(this Action<T>? action, Logger log, T arg) =>
        InvokeEach(action, log, arg, static (subscriber, arg) => subscriber(arg));

    static void InvokeEach<THandler, TArgs>(THandler? handler, Logger log, TArgs args, Action<THandler, TArgs> invoke) where THandler : Delegate
    {
        if (!Preconditions.NotNull(log, "log") || handler is null) return;

        foreach (var subscriber in Delegate.EnumerateInvocationList(handler))
        {
            try { invoke(subscriber, args); }
            catch (Exception e) { log.Error(e, "Encountered exception in event handler: {0}.", $"{subscriber.Method.DeclaringType}.{subscriber.Method.Name}"); }
        }
    }
}

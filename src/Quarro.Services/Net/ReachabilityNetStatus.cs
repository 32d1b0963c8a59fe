using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel.Net;

namespace Quarro.Core.Net;

/// <summary>Determines the connection status from the type of network that the engine reports.</summary>
public sealed class ReachabilityNetStatus : NetStatusCommon
{
    readonly Func<NetworkReachability> internetReachabilityFunc;
    NetworkReachability reachability;
    bool monitoring;

    public ReachabilityNetStatus(Func<NetworkReachability> internetReachabilityFunc, NetSettings settings, ThreadDispatcherBase threadDispatcher) : base(settings, threadDispatcher)
    {
        Preconditions.NotNull(internetReachabilityFunc, "internetReachabilityFunc");
        this.internetReachabilityFunc = internetReachabilityFunc;
    }

    public event EventHandler? LostReachability;
    public event EventHandler? GainedCarrierDataNet;
    public event EventHandler? GainedLocalAreaNet;

    public NetworkReachability Reachability
    {
        get => IsDisposed ? NetworkReachability.NotReachable : reachability;
        set
        {
            if (IsDisposed) return;

            Log<ReachabilityNetStatus>.Trace("Set reachability: {0}", value);
            var old = reachability;
            reachability = value;
            IsOnline = value is not NetworkReachability.NotReachable;
            if (old == value) return;

            var (name, handler) = value switch
            {
                NetworkReachability.NotReachable => ("Lost reachability", LostReachability),
                NetworkReachability.LocalAreaNetwork => ("Gained local area net", GainedLocalAreaNet),
                _ => ("Gained carrier data net", GainedCarrierDataNet),
            };
            if (handler is null) return;
            Log<ReachabilityNetStatus>.Trace("Firing event=({0})", name);
            handler(this, EventArgs.Empty);
        }
    }

    public override Task ActiveCheck()
    {
        Reachability = internetReachabilityFunc();
        return Task.CompletedTask;
    }

    public override void StartPeriodicCheck()
    {
        if (IsDisposed || monitoring) return;
        monitoring = true;
        base.StartPeriodicCheck();
    }

    public override void StopPeriodicCheck()
    {
        monitoring = false;
        base.StopPeriodicCheck();
    }

    /// <summary>Returns the status. Determines it first if no periodic check is running.</summary>
    public bool GetLatestOnlineStatus()
    {
        if (!IsDisposed && !monitoring) IsOnline = internetReachabilityFunc() is not NetworkReachability.NotReachable;
        return IsOnline;
    }
}

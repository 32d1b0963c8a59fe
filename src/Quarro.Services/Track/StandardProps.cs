using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Writes who sends a request, and from what kind of device.</summary>
public abstract class StandardPropsStrategyBase
{
    /// <summary>False, with nothing written, when nobody is signed in.</summary>
    public virtual bool Write(JsonFragment request) => Write(request, writeOverrideSnid: true);

    /// <summary>The same for a request that may have an "overrideSnid" or "qid" of its own, which is then not written twice.</summary>
    public abstract bool Write(JsonFragment request, bool writeOverrideSnid = true, bool writeQid = true);
}

/// <summary>Names the player by network and user.</summary>
public class Draft4StandardPropsStrategy(ServiceClientBase serviceClient) : StandardPropsStrategyBase
{
    public override bool Write(JsonFragment request, bool writeOverrideSnid = true, bool writeQid = true)
    {
        var session = serviceClient.Session;
        if (!Preconditions.NotNull(session, "serviceClient.Session")) return false;

        if (writeOverrideSnid) request.PutIfSet(TrackServiceConstants.OverrideSnid, session.Snid, asText: true);
        if (writeQid) request.PutIfSet(TrackServiceConstants.Qid, session.Qid, asText: true);
        request.PutIfSet(TrackServiceConstants.ClientId, DeviceInfo.ClientId, asText: true);
        return true;
    }
}

/// <summary>Names the player by the app's own id.</summary>
public class Draft5StandardPropsStrategy(ServiceClientBase serviceClient) : StandardPropsStrategyBase
{
    /// <summary>Where such ids come from.</summary>
    protected virtual Snid Network => Snid.Quarro;

    public override bool Write(JsonFragment request, bool writeOverrideSnid = true, bool writeQid = true)
    {
        var session = serviceClient.Session;
        if (!Preconditions.True(session is { HasPlayerId: true }, "serviceClient.Session")) return false;

        if (writeOverrideSnid) request.PutIfSet(TrackServiceConstants.OverrideSnid, Network, asText: true);
        request.PutIfSet(TrackServiceConstants.PlayerId, session!.PlayerId);
        request.PutIfSet(TrackServiceConstants.ClientId, DeviceInfo.ClientId, asText: true);
        return true;
    }
}

/// <summary>As <see cref="Draft5StandardPropsStrategy"/>, for players of the maker's identity service.</summary>
public class QisStandardPropsStrategy(ServiceClientBase serviceClient) : Draft5StandardPropsStrategy(serviceClient)
{
    protected override Snid Network => Snid.QisGameAccount;
}

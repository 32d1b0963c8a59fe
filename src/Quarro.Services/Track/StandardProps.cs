using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Writes the properties that identify the player and the type of client in a request.</summary>
public abstract class StandardPropsStrategyBase
{
    /// <summary>Writes the properties. Returns false, and writes nothing, if nobody is signed in.</summary>
    public virtual bool Write(JsonFragment request) => Write(request, writeOverrideSnid: true);

    /// <summary>Like <see cref="Write(JsonFragment)"/>, but can leave out "overrideSnid" and "qid", for requests that already contain them.</summary>
    public abstract bool Write(JsonFragment request, bool writeOverrideSnid = true, bool writeQid = true);
}

/// <summary>Identifies the player by the network and the user id.</summary>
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

/// <summary>Identifies the player by the player id, which belongs to one app.</summary>
public class Draft5StandardPropsStrategy(ServiceClientBase serviceClient) : StandardPropsStrategyBase
{
    /// <summary>The network that issues these player ids.</summary>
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

/// <summary>Like <see cref="Draft5StandardPropsStrategy"/>, for players of the maker's identity service.</summary>
public class QisStandardPropsStrategy(ServiceClientBase serviceClient) : Draft5StandardPropsStrategy(serviceClient)
{
    protected override Snid Network => Snid.QisGameAccount;
}

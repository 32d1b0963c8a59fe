using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>The player for whom services are called, and the token that authenticates them.</summary>
public class ServiceSession
{
    public ServiceSession(string? password, Qid qid, Snid snid, Snuid snuid, long? deviceIdentifier)
    {
        if (!Preconditions.False(qid.Value == 0, "The Qid passed in cannot be a default Qid")) return;
        Password = password;
        Qid = qid;
        Snid = snid;
        Snuid = snuid;
        DeviceIdentifier = deviceIdentifier;
    }

    /// <summary>Raised whenever a token is set, even if it is the same.</summary>
    public event EventHandler? TokenSet;

    public event EventHandler? PidChanged;

    public string? Password { get; private set; }
    public Qid Qid { get; private set; }
    public Pid PlayerId { get; private set; }
    public Snid Snid { get; private set; }
    public Snuid Snuid { get; private set; }
    public string? Token { get; private set; }
    public DateTime Expires { get; private set; }
    public bool HasToken { get; private set; }
    public bool HasPlayerId { get; private set; }
    public long? DeviceIdentifier { get; private set; }

    /// <summary>Whether there is a token that has not expired.</summary>
    public bool Ready => HasToken && Expires >= TimeUtil.CurrentDateTime();

    public void SetToken(string? token, DateTime expires)
    {
        if (!Preconditions.NotNull(token, "token")) return;

        (Token, Expires, HasToken) = (token, expires, true);
        TokenSet?.Invoke(this, EventArgs.Empty);
    }

    public void SetPlayerId(Pid playerId)
    {
        var changed = playerId != PlayerId;
        (PlayerId, HasPlayerId) = (playerId, true);
        if (changed) PidChanged?.Invoke(this, EventArgs.Empty);
    }
}

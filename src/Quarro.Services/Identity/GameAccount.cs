using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>A player's account in one game, with the user's ids on other networks.</summary>
public sealed class GameAccount : IEquatable<GameAccount>
{
    public GameAccount() { }

    public GameAccount(bool active, int appId, IReadOnlyDictionary<Snid, Qid>? logins, Pid playerId) =>
        (Active, AppId, Logins, PlayerId) = (active, appId, logins ?? new Dictionary<Snid, Qid>(), playerId);

    public int AppId { get; private set; }
    public Pid PlayerId { get; private set; }
    public bool Active { get; private set; }
    public IReadOnlyDictionary<Snid, Qid>? Logins { get; private set; }

    public static GameAccount? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static GameAccount? Parse(JsonReader? reader)
    {
        var account = new GameAccount();
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, "AccountGame",
            ("app_id", r => account.AppId = r.ReadInt() ?? account.AppId),
            ("player_id", r => account.PlayerId = r.ReadNumberText() is { } id ? new(id) : account.PlayerId),
            ("active", r => account.Active = r.ReadBool() ?? account.Active),
            ("logins", r => account.Logins = ParseLogins(r) ?? account.Logins)) ? account : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("app_id", AppId);
        json.Put("player_id", PlayerId.ToString());
        json.Put("active", Active);
        if (Logins is not null) json.PutArray("logins", Logins, static (list, login) => list.Write(JsonRecord.Object(item =>
        {
            item.Put("sn_id", (int)login.Key);
            item.Put("qid", login.Value.ToString());
        })));
    });

    public bool Equals(GameAccount? other) =>
        other is not null && AppId == other.AppId && PlayerId == other.PlayerId && Active == other.Active
        && (Logins ?? NoLogins).SequenceEqual(other.Logins ?? NoLogins);

    public override bool Equals(object? obj) => Equals(obj as GameAccount);

    public override int GetHashCode() =>
        (Logins ?? NoLogins).OrderBy(static login => login.Key).Aggregate(HashCode.Combine(AppId, PlayerId, Active), static (hash, login) => HashCode.Combine(hash, login));

    public override string ToString() => LogText.Body(ToJson().ToString());

    static IReadOnlyDictionary<Snid, Qid> NoLogins { get; } = new Dictionary<Snid, Qid>();

    static Dictionary<Snid, Qid>? ParseLogins(JsonReader reader)
    {
        if (JsonReaderUtils.ParseList(reader, ParseLogin) is not { } found) return null;

        var logins = new Dictionary<Snid, Qid>();
        foreach (var (network, user) in found)
            if (network is not null && user is not null) logins.Add(network.Value, user.Value);

        return logins;
    }

    static (Snid? Network, Qid? User) ParseLogin(JsonReader reader)
    {
        Snid? network = null;
        Qid? user = null;
        JsonRecord.Read(reader, Log<IdentityService>.Instance, "AccountGame.Logins",
            ("sn_id", r => network = NetworkOf(r.ReadInt()) ?? network),
            ("qid", r => user = r.ReadNumberText() is { } id ? new(id) : user));
        return (network, user);
    }

    static Snid? NetworkOf(int? number)
    {
        if (number is null) return null;
        if (Enum.IsDefined((Snid)number)) return (Snid)number;

        Log<IdentityService>.Warn("Unknown snid '{0}' in parsing AccountGame.Logins", number);
        return null;
    }
}

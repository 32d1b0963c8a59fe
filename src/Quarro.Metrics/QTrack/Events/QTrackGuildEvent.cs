using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>Something has become of a guild: a team of players.</summary>
public abstract class QTrackGuildEvent(string what) : CatalogEvent("count.guilds_" + what)
{
    public const string RoleLeader = "LEADER", RoleMember = "MEMBER", RoleSystem = "SYSTEM";
    public const string EnvironmentDev = "dev", EnvironmentStaging = "staging", EnvironmentProduction = "production";

    /// <summary>The guild's.</summary>
    public long Id { get; set; }

    // Of the player who did it.
    public string? Role { get; set; }
    public long Rank { get; set; }

    /// <summary>The guild service's.</summary>
    public string? Environment { get; set; }

    private protected abstract string? Kingdom { get; }

    private protected virtual string? ActingRole => Role;

    protected sealed override TrackEventBuilder Tell(TrackEventBuilder data)
    {
        data.Datum("counter", "game_client").Datum("value", Id).Datum("kingdom", Kingdom)
            .Datum("phylum", RoleAndRank(ActingRole, Rank)).Datum("attribute", Environment);
        TellMore(data);
        return data;
    }

    private protected virtual void TellMore(TrackEventBuilder data) { }

    private protected static string RoleAndRank(string? role, long? rank) => FormattableString.Invariant($"{role}:{rank}");
}

/// <summary>One of several things that can happen; the game says which.</summary>
public abstract class QTrackGuildActionEvent(string what) : QTrackGuildEvent(what)
{
    public string? Action { get; set; }

    private protected override string? Kingdom => Action;
}

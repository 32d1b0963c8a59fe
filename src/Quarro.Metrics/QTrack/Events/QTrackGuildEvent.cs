using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>An event about a guild, which is a team of players.</summary>
public abstract class QTrackGuildEvent(string what) : CatalogEvent("count.guilds_" + what)
{
    public const string RoleLeader = "LEADER";
    public const string RoleMember = "MEMBER";
    public const string RoleSystem = "SYSTEM";
    public const string EnvironmentDev = "dev";
    public const string EnvironmentStaging = "staging";
    public const string EnvironmentProduction = "production";

    /// <summary>The id of the guild.</summary>
    public long Id { get; set; }

    // The role and rank of the player who caused the event.
    public string? Role { get; set; }
    public long Rank { get; set; }

    /// <summary>The environment of the guild service, such as "production".</summary>
    public string? Environment { get; set; }

    private protected abstract string? Kingdom { get; }

    private protected virtual string? ActingRole => Role;

    protected sealed override TrackEventBuilder AddData(TrackEventBuilder data)
    {
        data.Datum("counter", "game_client").Datum("value", Id).Datum("kingdom", Kingdom)
            .Datum("phylum", RoleAndRank(ActingRole, Rank)).Datum("attribute", Environment);
        AddMoreData(data);
        return data;
    }

    private protected virtual void AddMoreData(TrackEventBuilder data) { }

    private protected static string RoleAndRank(string? role, long? rank) => FormattableString.Invariant($"{role}:{rank}");
}

/// <summary>A guild event with several possible actions, one of which the game specifies.</summary>
public abstract class QTrackGuildActionEvent(string what) : QTrackGuildEvent(what)
{
    public string? Action { get; set; }

    private protected override string? Kingdom => Action;
}

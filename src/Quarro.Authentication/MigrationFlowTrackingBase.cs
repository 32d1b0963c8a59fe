namespace Quarro.Authentication;

public enum TrackMigrateState { Assign, Login, Migrate, Rollback }

public enum TrackMigrateInfo { Draft5, Initiate, Fail, Fallback, Success, Qis, None }

public enum TrackMigrateSource { Anon, Fb, Install, None }

public enum TrackMigrateAction { View, Click, Success, Fail }

/// <summary>Sends an analytics event for each step of a migration. Called by games that offer one.</summary>
public abstract class MigrationFlowTrackingBase
{
    public abstract void MigrationStep(TrackMigrateState migrateState, TrackMigrateInfo migrateInfo, TrackMigrateSource migrateSource, string? contextOrError = null);
    public abstract void MigrationStep(TrackMigrateAction migrateAction, string? contextOrError = null);
}

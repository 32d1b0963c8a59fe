/*
 * Logs one counted event for each step of a migration between account systems. Both MigrationStep
 * overloads turn enum values into texts through the static tables and pass them to Count, which
 * numbers the event and hands it to the tracking service. The step number of a migration comes
 * from StepNumber, because it depends on state and info together. For the Facebook reconnect
 * prompt it depends on the action alone, so a table is enough.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Track;

namespace Quarro.Authentication.Impl;

/// <inheritdoc/>
public sealed class MigrationFlowTracking : MigrationFlowTrackingBase
{
    const string CounterMigrate = "qis_migration";
    const string unknownStep = "-3";

    /// <summary>
    /// Stays null when the constructor gets no service. The object can still be used, and Count
    /// then does nothing.
    /// </summary>
    readonly TrackServiceBase? trackService;
    /// <summary>
    /// Numbers the events of this object, so a new object starts at 1 again.
    /// </summary>
    int sessionCounter = 1;

    public MigrationFlowTracking(TrackServiceBase trackService)
    {
        if (Preconditions.NotNull(trackService, "trackService")) this.trackService = trackService;
    }

    public override void MigrationStep(TrackMigrateState migrateState, TrackMigrateInfo migrateInfo, TrackMigrateSource migrateSource, string? contextOrError = null) =>
        Count(states[migrateState], infos[migrateInfo], sources[migrateSource], contextOrError, StepNumber(migrateState, migrateInfo));

    public override void MigrationStep(TrackMigrateAction migrateAction, string? contextOrError = null) =>
        Count("facebook_auth", "reconnect", actions[migrateAction], contextOrError, actionSteps[migrateAction]);

    /// <summary>
    /// When trackService is null, the conditional call skips its arguments too, so sessionCounter
    /// moves only for events that are passed on: the first gets 1, the second 2.
    /// </summary>
    void Count(string kingdom, string phylum, string clazz, string? family, string genus) =>
        trackService?.LogCount(CounterMigrate, sessionCounter++, new Taxonomy(kingdom, phylum, clazz, family, genus));

    static string StepNumber(TrackMigrateState state, TrackMigrateInfo info)
    {
        // The pairs with a known number come before the wider Login or Migrate case, which takes
        // what they leave. For example, Migrate with Success gives 3, while Login with Success
        // logs an error and gives -3.
        switch (state, info)
        {
            case (TrackMigrateState.Assign, _): return "1";
            case (TrackMigrateState.Login, TrackMigrateInfo.Draft5): return "1";
            case (TrackMigrateState.Login, TrackMigrateInfo.Qis): return "";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Initiate): return "2";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Fail or TrackMigrateInfo.Success): return "3";
            case (TrackMigrateState.Migrate, TrackMigrateInfo.Fallback): return "4";
            case (TrackMigrateState.Rollback, _): return "5";
            case (TrackMigrateState.Login or TrackMigrateState.Migrate, _):
                log.Error("Unexpected TrackMigrateInfo: {0} {1}", (int)state, info);
                return unknownStep;
            default:
                log.Error("Unexpected TrackMigrateState: {0}", state);
                return unknownStep;
        }
    }

    /// <summary>
    /// Must stay above the tables: static fields are initialized in the order of their text, and
    /// each table takes this logger in its constructor.
    /// </summary>
    static readonly Logger log = Log<MigrationFlowTracking>.Instance;

    static readonly TrackTexts<TrackMigrateState, string> states = new(log, "unknown_migrate_state_choice")
    {
        [TrackMigrateState.Assign] = "assign",
        [TrackMigrateState.Login] = "login",
        [TrackMigrateState.Migrate] = "migrate",
        [TrackMigrateState.Rollback] = "roll_back",
    };

    static readonly TrackTexts<TrackMigrateInfo, string> infos = new(log, "unknown_migrate_info_choice")
    {
        [TrackMigrateInfo.Draft5] = "draft_5",
        [TrackMigrateInfo.Initiate] = "initiate",
        [TrackMigrateInfo.Fail] = "fail",
        [TrackMigrateInfo.Fallback] = "fall_back",
        [TrackMigrateInfo.Success] = "success",
        [TrackMigrateInfo.Qis] = "qis",
        [TrackMigrateInfo.None] = "",
    };

    static readonly TrackTexts<TrackMigrateSource, string> sources = new(log, "unknown_migrate_source_choice")
    {
        [TrackMigrateSource.Anon] = "anon",
        [TrackMigrateSource.Fb] = "fb",
        [TrackMigrateSource.Install] = "new_install",
        [TrackMigrateSource.None] = "",
    };

    static readonly TrackTexts<TrackMigrateAction, string> actions = new(log, "unknown_migrate_action_choice")
    {
        [TrackMigrateAction.View] = "view",
        [TrackMigrateAction.Click] = "click",
        [TrackMigrateAction.Success] = "success",
        [TrackMigrateAction.Fail] = "fail",
    };

    /// <summary>
    /// Success and Fail share 3 because they are the two possible ends of the same step, after View
    /// and Click.
    /// </summary>
    static readonly TrackTexts<TrackMigrateAction, string> actionSteps = new(log, unknownStep)
    {
        [TrackMigrateAction.View] = "1",
        [TrackMigrateAction.Click] = "2",
        [TrackMigrateAction.Success] = "3",
        [TrackMigrateAction.Fail] = "3",
    };
}

/*
 * Turns lists of players into POST requests to the conversation service. Where a public method has
 * two overloads, one passes null and the other a player as appAuthTarget to a shared private
 * method. That method collects its checks, builds the body and hands both to Request, which
 * converts the response, or to Execute, which reports only success or an error. CheckPlayers adds
 * the checks on the caller and the list. A failed check comes back as a PreconditionFailure
 * result, and no request is sent.
 */
using System.Collections.ObjectModel;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Hides, blocks, ignores, removes and reports other players.
public sealed partial class ConversationService
{
    /// <summary>
    /// The null target makes Target return the absent marker, so "qid" is left out of the body and
    /// the service has to take the player from the request's own sign-in.
    /// </summary>
    public override Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids) =>
        UsersAction("/conversation/hideUsers", conversationId, offensivePids, null);

    public override Task<Result<Conversation, ConversationReadError>> HideUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget) =>
        UsersAction("/conversation/hideUsers", conversationId, offensivePids, appAuthTarget);

    public override Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids) =>
        UsersAction("/conversation/showUsers", conversationId, offensivePids, null);

    public override Task<Result<Conversation, ConversationReadError>> ShowUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget) =>
        UsersAction("/conversation/showUsers", conversationId, offensivePids, appAuthTarget);

    /// <summary>
    /// Blocking and unblocking have no overload without a target, so the caller has to name the
    /// player for whom the application acts.
    /// </summary>
    public override Task<Result<Conversation, ConversationReadError>> BlockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget) =>
        UsersAction("/conversation/blockUsers", conversationId, offensivePids, appAuthTarget);

    public override Task<Result<Conversation, ConversationReadError>> UnblockUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget) =>
        UsersAction("/conversation/unblockUsers", conversationId, offensivePids, appAuthTarget);

    /// <summary>
    /// Shared by the hide, show, block and unblock operations, which differ only in their url. The
    /// players to act on go into "offensiveQIDs" as a list of strings, while "qid" is the player on
    /// whose behalf the request is made. The updated conversation is read from the response.
    /// </summary>
    Task<Result<Conversation, ConversationReadError>> UsersAction(string url, string conversationId, List<Pid> offensivePids, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(conversationId, "conversationId");
        // Passed by ref so that the checks recorded there count in this variable, which Request
        // reads next.
        CheckPlayers(ref checks, offensivePids, appAuthTarget);
        // The arguments of Body are evaluated before Request looks at the checks, so they have to
        // cope with invalid input. Ids returns null for a null list instead of throwing, and
        // Request then refuses the call.
        return Request(checks, url, Body(
            ("id", conversationId),
            ("offensiveQIDs", Ids(offensivePids)),
            ("qid", Target(appAuthTarget))), conversationReadErrors, CreateConversationFromJson);
    }

    public override Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids) =>
        RemoveUsersCommon(conversationId, offensivePids, null);

    public override Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsers(string conversationId, List<Pid> offensivePids, Pid appAuthTarget) =>
        RemoveUsersCommon(conversationId, offensivePids, appAuthTarget);

    /// <summary>
    /// Returns data about the removal instead of the conversation, so it cannot go through
    /// UsersAction. The member for the players is also named "qids" here, not "offensiveQIDs".
    /// </summary>
    Task<Result<ConversationRemoveUsersData, ConversationReadError>> RemoveUsersCommon(string conversationId, List<Pid> offensivePids, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        CheckPlayers(ref checks, offensivePids, appAuthTarget);
        return Request(checks, "/conversation/removePlayers", Body(
            ("id", conversationId),
            ("qids", Ids(offensivePids)),
            ("qid", Target(appAuthTarget))), conversationReadErrors, ConversationRemoveUsersDataFromJson);
    }

    public override Task<Result<Conversation, ConversationReadError>> ReportUsers(ReportUsersParameters parameters)
    {
        // This has to come before the other checks, because they and the body read members of
        // parameters.
        if (!Preconditions.NotNull(parameters, "parameters")) return Refused<Conversation, ConversationReadError>();

        var checks = new MultiPreconditions();
        checks.NotNull(parameters.ConversationId, "conversationId");
        CheckPlayers(ref checks, parameters.OffensivePids, parameters.AppAuthTarget);
        // Categories are sent as bit positions: Nudity | Spam is 2 + 32 = 34, which gives the list
        // 1, 5. With no category set the list is empty and IfNotEmpty leaves the member out, as it
        // does for a null or empty reason.
        return Request(checks, "/conversation/reportUsers", Body(
            ("id", parameters.ConversationId),
            ("offensiveQIDs", Ids(parameters.OffensivePids)),
            ("categoryCodes", IfNotEmpty(parameters.CategoryCodes.ListValue())),
            ("reason", IfNotEmpty(parameters.Reason)),
            ("qid", Target(parameters.AppAuthTarget))), conversationReadErrors, CreateConversationFromJson);
    }

    public override Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids) => AcknowledgeUsersCommon(offensivePids, null);

    public override Task<Result<ConversationReadError>> AcknowledgeUsers(List<Pid> offensivePids, Pid appAuthTarget) => AcknowledgeUsersCommon(offensivePids, appAuthTarget);

    /// <summary>
    /// Uses the same path as GetIgnoredUsersCommon, but sends real player ids and does not read the
    /// list in the response.
    /// </summary>
    Task<Result<ConversationReadError>> AcknowledgeUsersCommon(List<Pid> offensivePids, Pid? appAuthTarget) =>
        ExecuteForPlayers("/conversation/acknowledgeUsers", offensivePids, appAuthTarget);

    public override Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids) => IgnoreUsersCommon(offensivePids, null);

    public override Task<Result<ConversationReadError>> IgnoreUsers(List<Pid> offensivePids, Pid appAuthTarget) => IgnoreUsersCommon(offensivePids, appAuthTarget);

    Task<Result<ConversationReadError>> IgnoreUsersCommon(List<Pid> offensivePids, Pid? appAuthTarget) =>
        ExecuteForPlayers("/conversation/ignoreUsers", offensivePids, appAuthTarget);

    /// <summary>
    /// Serves the operations that apply across conversations, so the body has no "id". The caller
    /// learns only whether the request succeeded, and failures are mapped with the same error table
    /// as for the other operations here.
    /// </summary>
    Task<Result<ConversationReadError>> ExecuteForPlayers(string url, List<Pid> offensivePids, Pid? appAuthTarget)
    {
        var checks = new MultiPreconditions();
        CheckPlayers(ref checks, offensivePids, appAuthTarget);
        return Execute(checks, url, Body(("offensiveQIDs", Ids(offensivePids)), ("qid", Target(appAuthTarget))), conversationReadErrors);
    }

    public override Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers() => GetIgnoredUsersCommon(null);

    public override Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsers(Pid appAuthTarget) => GetIgnoredUsersCommon(appAuthTarget);

    /// <summary>
    /// Returns the ignored players. The service lists them in its response to "acknowledgeUsers", so this request acknowledges the id 0,
    /// which no player has.
    /// </summary>
    Task<Result<ReadOnlyCollection<Pid>, ConversationReadError>> GetIgnoredUsersCommon(Pid? appAuthTarget) =>
        Request(AuthChecks(appAuthTarget), "/conversation/acknowledgeUsers", Body(("offensiveQIDs", "0"), ("qid", Target(appAuthTarget))), conversationReadErrors, reply =>
        {
            // The response is keyed by player, so the lookup needs the id of the player for whom
            // the request was made: the target if one was given, otherwise the player of the
            // session.
            var player = appAuthTarget ?? serviceClient.Session?.PlayerId;
            // The ignored ids are the keys of that player's dictionary; its values are not used.
            // The result is a read-only list built from this response, so it does not follow later
            // changes.
            return CollectionsUtil.GetDictionaryOrDefault(reply, $"{player}").Keys.Select(static ignored => new Pid(ignored)).ToList().AsReadOnly();
        });

    /// <summary>
    /// Adds the checks that the operations on a list of players share. It only records failures in
    /// checks; the caller still has to pass checks on to Request or Execute, which stop the call.
    /// </summary>
    void CheckPlayers(ref MultiPreconditions checks, List<Pid>? offensivePids, Pid? appAuthTarget)
    {
        checks.HasUserOrInternalAuth(serviceClient, appAuthTarget);
        checks.NotNull(offensivePids, "offensivePids");
        // An empty list is refused here, so it can never stand for all players or reach the
        // service as a request without effect.
        checks.False(CollectionsUtil.IsEmpty(offensivePids), "Must provide at least one user.");
    }
}

using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

// Sends, cancels, answers and lists invitations.
public sealed partial class ConversationService
{
    static readonly Dictionary<string, InviteError> inviteErrors = new()
    {
        [accessDenied] = InviteError.InviteAccessDenied,
        [objectDoesNotExist] = InviteError.ConversationDoesNotExist,
    };

    static readonly Dictionary<string, CancelInviteError> cancelInviteErrors = [];

    static readonly Dictionary<string, RespondToInviteError> respondToInviteErrors = new()
    {
        ["conversation.error.badInput|no pending invite available"] = RespondToInviteError.NoInvite,
    };

    public override Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids) => InviteCommon(conversationId, pids, null);

    public override Task<Result<InviteData, InviteError>> Invite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget) =>
        InviteCommon(conversationId, pids, appAuthTarget);

    Task<Result<InviteData, InviteError>> InviteCommon(string? conversationId, IEnumerable<Pid> pids, Pid? appAuthTarget) =>
        Request(InvitationChecks(pids, appAuthTarget), "/conversation/invite", InvitationBody(conversationId, pids, appAuthTarget), inviteErrors, reply => new InviteData(
            GetPidSet(reply, "invitedQIDs"), GetPidSet(reply, "failedInvites"), GetPidSet(reply, "blockedByUsers"), GetPidSet(reply, "blockedUsers"),
            GetPidSet(reply, "existingInvites"), GetPidSet(reply, "subscribedUsers"),
            CollectionsUtil.GetString(reply, "conversationID", conversationId), TimeOrNow(reply, "timestamp")));

    public override Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids) => CancelInviteCommon(conversationId, pids, null);

    public override Task<Result<CancelInviteData, CancelInviteError>> CancelInvite(string? conversationId, IEnumerable<Pid> pids, Pid appAuthTarget) =>
        CancelInviteCommon(conversationId, pids, appAuthTarget);

    Task<Result<CancelInviteData, CancelInviteError>> CancelInviteCommon(string? conversationId, IEnumerable<Pid> pids, Pid? appAuthTarget) =>
        Request(InvitationChecks(pids, appAuthTarget), "/conversation/cancelInvite", InvitationBody(conversationId, pids, appAuthTarget), cancelInviteErrors, reply => new CancelInviteData(
            GetPidSet(reply, "cancelledInvites"), GetPidSet(reply, "failedInvites"), GetPidSet(reply, "unavailableInvites"),
            CollectionsUtil.GetString(reply, "conversationID", conversationId), TimeOrNow(reply, "timestamp")));

    MultiPreconditions InvitationChecks(IEnumerable<Pid> pids, Pid? appAuthTarget)
    {
        var checks = AuthChecks(appAuthTarget);
        checks.NotNull(pids, "pids");
        return checks;
    }

    static Dictionary<string, object?> InvitationBody(string? conversationId, IEnumerable<Pid> pids, Pid? appAuthTarget) =>
        Body(("id", conversationId), ("qids", Ids(pids)), ("qid", Target(appAuthTarget)));

    public override Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId) => AcceptInviteCommon(conversationId, null);

    public override Task<Result<RespondToInviteError>> AcceptInvite(string? conversationId, Pid appAuthTarget) => AcceptInviteCommon(conversationId, appAuthTarget);

    Task<Result<RespondToInviteError>> AcceptInviteCommon(string? conversationId, Pid? appAuthTarget) =>
        Execute(AuthChecks(appAuthTarget), "/conversation/accept", Body(("id", conversationId), ("qid", Target(appAuthTarget))), respondToInviteErrors);

    public override Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId) => DeclineInviteCommon(conversationId, null);

    public override Task<Result<RespondToInviteError>> DeclineInvite(string? conversationId, Pid appAuthTarget) => DeclineInviteCommon(conversationId, appAuthTarget);

    Task<Result<RespondToInviteError>> DeclineInviteCommon(string? conversationId, Pid? appAuthTarget) =>
        Execute(AuthChecks(appAuthTarget), "/conversation/decline", Body(("id", conversationId), ("qid", Target(appAuthTarget))), respondToInviteErrors);

    public override Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites() => GetIncomingPendingInvitesCommon(null);

    public override Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvites(Pid appAuthTarget) => GetIncomingPendingInvitesCommon(appAuthTarget);

    Task<Result<IEnumerable<IncomingInvitation>, PendingInvitesError>> GetIncomingPendingInvitesCommon(Pid? appAuthTarget) =>
        Request<IEnumerable<IncomingInvitation>, PendingInvitesError>(
            AuthChecks(appAuthTarget), "/conversation/getIncomingPendingInvites", Body(("qid", Target(appAuthTarget))), null, CreateIncomingInvitationsFromJson);

    public override Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites() => GetOutgoingPendingInvitesCommon(null);

    public override Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvites(Pid appAuthTarget) => GetOutgoingPendingInvitesCommon(appAuthTarget);

    Task<Result<IEnumerable<OutgoingInvitation>, PendingInvitesError>> GetOutgoingPendingInvitesCommon(Pid? appAuthTarget) =>
        Request<IEnumerable<OutgoingInvitation>, PendingInvitesError>(
            AuthChecks(appAuthTarget), "/conversation/getOutgoingPendingInvites", Body(("qid", Target(appAuthTarget))), null, CreateOutgoingInvitationsFromJson);
}

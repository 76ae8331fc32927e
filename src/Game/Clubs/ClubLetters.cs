namespace GinRummy.Game;

/// <summary>Letters about invitations to clubs, and about what happens in the player's own.</summary>
sealed class ClubLetters(ClubsService clubs, InboxService messages, LocalizationService texts, IServerTimeService serverTime) : ILetterWriter
{
    /// <summary>Since when a mission's reward has been waiting, because the server doesn't say.</summary>
    long? missionDone;

    public IEnumerable<Letter> Write()
    {
        missionDone = clubs.RewardedMission == null ? null : missionDone ?? (long)serverTime.Now;
        foreach (var invitation in clubs.invitations.OrderBy(invitation => invitation.clubId, StringComparer.Ordinal))
        {
            texts.SetLocaleData(
                (LocaleDataKeys.ClubInviteId, invitation.clubId), (LocaleDataKeys.ClubInviteName, invitation.clubName),
                (LocaleDataKeys.ClubInviteUserId, invitation.user?.userId),
                (LocaleDataKeys.ClubInviteUser, texts.NameOf(invitation.user?.profile?.name)));
            var message = messages.GetMessage("club:invite:received:club:" + invitation.clubId);
            var letter = Write("clubInvite", message?.creationDate ?? 0, invitation.clubId);
            yield return letter with { expirationTimestamp = invitation.expireTs };
        }

        if (clubs.membership is { clubInfo: { } club } own)
        {
            texts.SetLocaleData(LocaleDataKeys.ClubInboxName, club.name);
            foreach (var request in own.requestsToJoinReceived)
            {
                if (messages.GetMessage("club:joinrequest:received:" + request.user?.userId) is not { } message) continue;
                texts.SetLocaleData(
                    (LocaleDataKeys.ClubRequestName, request.clubName), (LocaleDataKeys.ClubRequestUserId, request.user?.userId),
                    (LocaleDataKeys.ClubRequestUser, texts.NameOf(request.user?.profile?.name)));
                yield return Write("club.join.request.received", message.creationDate, request.user!.userId);
            }
            if (missionDone is { } time) yield return Write("club.mission.reward.available", time);
            if (messages.GetMessage("club:newfounder") is { } honour) yield return About("club.newfounder", honour);
            if (messages.GetMessage("club:founder:replaced") is { } change) yield return About("club.founder.replaced", change);
        }

        foreach (var (type, kind) in new[]
        {
            (ClubMessages.Kicked, "club.kicked"), (ClubMessages.Accepted, "club.join.request.accepted"),
            ("club:joinrequest:rejected", "club.join.request.rejected"),
        })
            if (messages.messages.Find(message => message.type == type) is { } news)
            {
                texts.SetLocaleData((LocaleDataKeys.ClubInboxId, news.ClubId()), (LocaleDataKeys.ClubInboxName, news.ClubName()));
                yield return About(kind, news);
            }
    }

    Letter Write(string kind, long time, string? about = null) => OwnLetters.Write(texts, kind, time, about);

    /// <summary>A piece of news. Once the player has thrown it away, it doesn't appear again.</summary>
    Letter About(string kind, Message message) => Write(kind, message.creationDate) with { messageId = message.messageId };
}

/// <summary>The player has joined a club through its letter. That letter is already gone, and they may be reading another one.</summary>
sealed class InvitationAcceptedCommand(InboxView view) : ICommand<AcceptInviteSuccessAction>
{
    public void Execute(AppState state, AcceptInviteSuccessAction action) => view.Tell("inbox.joined");
}

partial class LocaleDataKeys
{
    public const string
        ClubInviteId = "club.inbox.invitation.clubId",
        ClubInviteName = "club.inbox.invitation.clubName",
        ClubInviteUserId = "club.inbox.invitation.userId",
        ClubInviteUser = "club.inbox.invitation.userName",
        ClubInboxId = "club.inbox.clubId",
        ClubInboxName = "club.inbox.clubName",
        ClubRequestName = "club.inbox.join.request.clubName",
        ClubRequestUserId = "club.inbox.join.request.userId",
        ClubRequestUser = "club.inbox.join.request.userName";
}

namespace GinRummy.Game;

/// <summary>
/// Writes the letters that follow from the state of the game: boxes that wait to be opened, and news from clubs. They disappear when there
/// is nothing left to do about them.
/// </summary>
sealed class OwnLetters(
    AppInboxService inbox, InboxService messages, ClubsService clubs, InventoryService inventory, ActivityBonusService bonuses,
    LocalizationService texts, IServerTimeService serverTime, Dispatcher dispatcher) : IInitializable
{
    const string Boxes = "pendingSuitcase", Mission = "club.mission.reward.available", Prefix = "appInbox.message.custom.";

    /// <summary>Since when boxes or a mission's reward have been waiting, because the server doesn't say.</summary>
    readonly Dictionary<string, long> since = [];

    public void Initialize()
    {
        clubs.onClubsUpdatedSuccess.AddListener(Update);
        messages.onInboxUpdate.AddListener(Update);
    }

    /// <summary>Marks the letter about waiting boxes as unread again: the player has come home, or has kept some for later.</summary>
    public void Remind() => inbox.SetOwnLetters([.. WriteAll()], Prefix + Boxes);

    public void Update() => inbox.SetOwnLetters([.. WriteAll()]);

    IEnumerable<Letter> WriteAll()
    {
        var boxes = inventory.GetPendingSuitcases();
        var amount = SuitcaseUtil.Count(boxes);
        texts.SetLocaleData((LocaleDataKeys.PendingSuitcaseAmount, amount), (LocaleDataKeys.BoxesWithFree, amount + bonuses.FreeBoxes));
        if (WaitsSince(Boxes, boxes.Count > 0 && dispatcher.AppState.featureFlags?.Contains("DisableMissedChestInboxMessage") != true)
            is { } time)
        {
            var letter = Write(Boxes, time);
            yield return letter with { image = letter.image ?? SuitcaseUtil.GetMediumIconUrl(boxes[0].name) };
        }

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
            if (WaitsSince(Mission, clubs.rewardedMission != null) is { } done) yield return Write(Mission, done);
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

    /// <param name="about">Tells letters of the same kind apart: the id of a club or a player.</param>
    Letter Write(string kind, long time, string? about = null) =>
        Letter.Write(texts, Prefix + kind, Prefix + kind + (about == null ? "" : "." + about), time);

    /// <summary>A piece of news. Once the player has thrown it away, it doesn't appear again.</summary>
    Letter About(string kind, Message message) => Write(kind, message.creationDate) with { messageId = message.messageId };

    long? WaitsSince(string thing, bool waits)
    {
        if (!waits)
        {
            since.Remove(thing);
            return null;
        }
        if (!since.TryGetValue(thing, out var time)) since.Add(thing, time = (long)serverTime.Now);
        return time;
    }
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

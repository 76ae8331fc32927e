namespace GinRummy.Game;

/// <summary>A row of the page.</summary>
abstract record ClubProfileRow;

sealed record ClubPanelRow(ClubInfoDTO club, ClubProfileUserState state, ClubInvitationDTO? request) : ClubProfileRow;

sealed record ClubHeadlineRow(string text, string sign) : ClubProfileRow;

/// <summary>Somebody who has asked to join the club, or was invited.</summary>
/// <param name="mayAnswer">The player can say yes or no.</param>
sealed record ClubRequestRow(ClubInvitationDTO invitation, bool isInvited, bool mayAnswer) : ClubProfileRow;

sealed record ClubMemberRow(ClubMemberInfoDTO member, bool isOwn) : ClubProfileRow;

sealed class ClubProfileView
{
    readonly ListView<ClubProfileRow> list;
    readonly ClubsWait wait;

    public ClubProfileView(
        SceneObject canvas, ClubsService clubs, LocalizationService texts, StyleService styles, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<ClubProfileRow>(row => row switch
        {
            ClubPanelRow => new ClubPanelView(clubs, texts, events),
            ClubHeadlineRow => new ClubHeadlineView(texts),
            ClubRequestRow => new ClubRequestView(texts, styles, events),
            _ => new ClubMemberView(texts, styles, events),
        }, usualLength: 72, gap: 10, before: 16, after: 20).Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        wait = canvas.AddClubsWait();
    }

    public bool IsLeft => list.Object.IsLeft;

    public void Hold() => wait.Hidden(false);
    public void Release() => wait.Hidden();

    /// <summary>Shows a club and its members. Only members see who has asked to join, and who was invited.</summary>
    public void Show(ClubInfoDTO club, ClubsService clubs, string? userId)
    {
        List<ClubProfileRow> rows = [new ClubPanelRow(club, clubs.GetClubProfileUserState(club.clubId),
            clubs.GetPendingJoinRequestData(club.clubId))];
        if (clubs.IsOwnClubId(club.clubId))
        {
            var own = clubs.membership!;
            Add("club.profile.joinRequestsHeadline", "AddFriend",
                own.requestsToJoinReceived.Select(
                    request => new ClubRequestRow(request, isInvited: false, mayAnswer: clubs.IsOwnUserFounder)));
            Add("club.profile.pendingInvitationsHeadline", "Letter",
                own.invitationsToJoinSent.Select(
                    invitation => new ClubRequestRow(invitation, isInvited: true, invitation.allowedToCancel)));
        }
        Add("club.profile.clubMembersHeadline", "Icon_clubs",
            clubs.GetMembersOf(club.clubId).Select(member => new ClubMemberRow(member, member.user?.userId == userId)));
        var isNew = (list.Items.FirstOrDefault() as ClubPanelRow)?.club.clubId != club.clubId;
        // Who taps a club in the list again, because it is slow to open, doesn't want to join it yet.
        list.Renew(row => (row as ClubPanelRow)?.club.clubId ?? (row as ClubRequestRow)?.invitation.user?.userId, () => list.SetItems(rows));
        if (isNew) list.JumpTo(0);

        void Add(string headline, string sign, IEnumerable<ClubProfileRow> people)
        {
            var start = rows.Count;
            rows.AddRange(people);
            if (rows.Count > start) rows.Insert(start, new ClubHeadlineRow(headline, sign));
        }
    }
}

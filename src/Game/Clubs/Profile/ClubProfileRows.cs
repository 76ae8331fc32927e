using SkiaSharp;

namespace GinRummy.Game;

abstract class ClubProfileRowView<T>(float height, LocalizationService texts)
    : PanelRow<ClubProfileRow, T>(height, texts) where T : ClubProfileRow;

/// <summary>Describes the club, with a button for the one thing that the player can do with it.</summary>
sealed class ClubPanelView(ClubsService clubs, LocalizationService texts, IEventStreamDispatcher events)
    : ClubProfileRowView<ClubPanelRow>(Height, texts)
{
    /// <summary>The height of the panel without a description.</summary>
    const float Height = 240;

    const float MostDescription = 72;

    ClubEmblem emblem = null!;
    ClubRankBadge rank = null!;
    Label name = null!, kind = null!, seats = null!, score = null!, description = null!;
    SceneObject buttons = null!;

    protected override void Fill()
    {
        Panel.Show(Look.Dialog);
        emblem = Face.AddClubEmblem(118).At(Corner.TopLeft, 20, -18);
        rank = Face.AddClubRank(60).At(Corner.TopRight, -16, -74);
        var facts = Face.Add("Facts").Along(Edge.Top, 120, 18);
        name = facts.AddPlayersText("", Look.Heading with { Size = 26 }, Corner.Left).Fill(156, 0, 18, 84);
        kind = facts.AddText("", Look.Body with { Colour = Look.Quiet }, Corner.Left).Fill(156, 38, 90, 58);
        seats = facts.AddText("", Look.Body, Corner.Left).Fill(156, 64, 90, 32);
        score = facts.AddText("", Look.Body, Corner.Left).Fill(156, 90, 90, 6);
        name.Fit = kind.Fit = seats.Fit = score.Fit = new(SingleLine: true, Shrinks: true);
        description = Face.AddPlayersText("", Look.Body, Corner.Center).Along(Edge.Top, MostDescription, 152, margin: 24);
        description.Fit = new(Shrinks: true);
        buttons = Face.Add("Buttons").Along(Edge.Bottom, 60, 18, margin: 20);
    }

    protected override void Show(ClubPanelRow row)
    {
        var club = row.club;
        Texts.Describe(row);
        emblem.Show(club.emblem);
        rank.Show(club.leaderboardSeasonWonCounter);
        name.Text = club.name;
        var language = string.IsNullOrEmpty(club.language) ? "" : " · " + Label.Literal(club.language);
        kind.Text = Texts.Say("club.profile.type.value") + language;
        seats.Text = Texts.Say("club.profile.members.value");
        score.Text = Texts.Say("club.profile.trophies");
        description.Text = club.description ?? "";
        var lines = description.Text == "" ? 0 : Math.Min(description.Measure(Axis.Vertical).Preferred, MostDescription);
        description.Along(Edge.Top, lines, 152, margin: 24);
        SetHeight(lines == 0 ? Height : Height + lines + 8);

        buttons.DestroyChildren();
        switch (row.state)
        {
            case ClubProfileUserState.IsFounder:
                AddButton("club.profile.leave", ButtonKind.Quiet, new LeaveClubClickAction(), 0, 0.5f);
                AddButton("club.profile.edit", ButtonKind.Quiet, new ShowCreateClubPopupAction(ClubsPopupMode.Edit), 0.5f, 1);
                break;
            case ClubProfileUserState.IsMember: AddButton("club.profile.leave", ButtonKind.Quiet, new LeaveClubClickAction()); break;
            case ClubProfileUserState.CanJoin: AddJoin(new JoinPublicClubClickAction()); break;
            case ClubProfileUserState.CanAcceptInvite: AddJoin(new AcceptInviteClickAction()); break;
            case ClubProfileUserState.CanSendJoinRequest:
                AddButton("club.profile.joinRequest", ButtonKind.Go, new JoinClubRequestClickAction());
                break;
            case ClubProfileUserState.JoinRequestPending:
                AddButton("club.profile.cancelRequest", ButtonKind.Quiet, new DeclineJoinRequestClickAction(), 0, 0.68f);
                var left = buttons.AddClubsClock(clubs, "club.profile.joinRequestExpireTime").At(Corner.Right, 0);
                left.Show(row.request!.expireTs);
                break;
        }

        // The player may have asked to join before the club was open to all, or invited them.
        void AddJoin(Action join)
        {
            AddButton("club.profile.join", ButtonKind.Go, join, 0, row.request == null ? 1 : 0.5f);
            if (row.request != null)
                AddButton("club.profile.cancelRequest", ButtonKind.Quiet, new DeclineJoinRequestClickAction(), 0.5f, 1);
        }
    }

    void AddButton(string text, ButtonKind kind, Action action, float from = 0, float to = 1)
    {
        var button = buttons.AddButton(text, kind).Fill(from > 0 ? 6 : 0, 0, to < 1 ? 6 : 0, 0).OnClick(() => events.Enqueue(action));
        (button.Object.AnchorMin, button.Object.AnchorMax) = (new(from, 0), new(to, 1));
    }
}

sealed class ClubHeadlineView(LocalizationService texts) : ClubProfileRowView<ClubHeadlineRow>(40, texts)
{
    Label text = null!;
    Image sign = null!;

    protected override void Fill()
    {
        Panel.Show((Picture?)null);
        sign = Face.Add<Image>("Sign").Size(20, 20).At(Corner.Left, 8, -4);
        sign.Tint = Look.Quiet;
        text = Face.AddText("", Look.OnTab with { Colour = Look.Quiet }, Corner.Left).Fill(38, 12, 8, 4);
    }

    protected override void Show(ClubHeadlineRow row)
    {
        sign.Show(row.sign);
        text.SetText(row.text);
    }
}

static class PersonalLeague
{
    /// <summary>The badge of somebody's division, or a grey one if they are in no league yet.</summary>
    public static void ShowLeagueOf(this Image image, UserDTO? user, StyleService styles)
    {
        var badge = styles.GetLeagueBadge(user?.leagues?.divisionId);
        image.Tint = badge == null ? Look.Quiet : SKColors.White;
        image.Show(badge ?? "Icon_leagues");
    }
}

sealed class ClubRequestView(LocalizationService texts, StyleService styles, IEventStreamDispatcher events)
    : ClubProfileRowView<ClubRequestRow>(72, texts)
{
    PlayerTag player = null!;
    Image league = null!;
    Button accept = null!, cancel = null!;

    protected override void Fill()
    {
        MakeButton(() => events.Enqueue(new ShowProfileAction(UserId)));
        player = Face.AddPlayer().Fill(14, 0, 190, 0);
        league = Face.Add<Image>("League").Size(42, 42);
        (cancel, accept) = Face.AddAnswers();
        cancel.OnClick(() => events.Enqueue(Item is ClubRequestRow { isInvited: true }
            ? new CancelInviteClickedAction(UserId) : new DeclineJoinRequestClickAction(UserId)));
        accept.OnClick(() => events.Enqueue(new AcceptJoinRequestClickedAction(UserId)));
    }

    string UserId => Item.invitation.user!.userId;

    protected override void Show(ClubRequestRow row)
    {
        player.Show(Texts.NameOf(row.invitation.user?.profile?.name), row.invitation.user!.profileUrls,
            row.isInvited ? "club.profile.invited" : "club.profile.asking");
        cancel.Hidden(!row.mayAnswer).At(Corner.Right, row.isInvited ? -14 : -76);
        accept.Hidden(!row.mayAnswer || row.isInvited);
        league.At(Corner.Right, !row.mayAnswer ? -18 : row.isInvited ? -80 : -142).ShowLeagueOf(row.invitation.user, styles);
    }
}

sealed class ClubMemberView(LocalizationService texts, StyleService styles, IEventStreamDispatcher events)
    : ClubProfileRowView<ClubMemberRow>(72, texts)
{
    PlayerTag player = null!;
    Label score = null!;
    Image league = null!, founder = null!;

    protected override void Fill()
    {
        MakeButton(() => events.Enqueue(new ShowProfileAction(Item.member.user!.userId)));
        player = Face.AddPlayer().Fill(14, 0, 170, 0);
        founder = player.AddFounderSign();
        league = Face.Add<Image>("League").Size(42, 42).At(Corner.Right, -108);
        score = Face.AddText("", Look.Number, Corner.Right).Size(84, 26).At(Corner.Right, -18);
        score.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ClubMemberRow row)
    {
        var user = row.member.user!;
        Texts.Describe(row.member);
        Panel.Show(row.isOwn ? ClubLook.Own : Look.Panel);
        player.Show(Texts.NameOf(user.profile?.name), user.profileUrls, Texts.Say("club.profile.clubMember.onlineStatus"));
        founder.Hidden(!row.member.IsFounder);
        score.Text = Texts.Say(row.isOwn ? "club.profile.club.user.leaderboard" : "club.profile.club.member.leaderboard");
        // Only the scores of the best members count for the club.
        score.Colour = row.member.leaderboardScoreConsidered ? Look.Gold : Look.Quiet;
        league.ShowLeagueOf(user, styles);
    }
}

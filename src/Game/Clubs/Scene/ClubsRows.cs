using SkiaSharp;

namespace GinRummy.Game;

abstract class ClubsRowView<T>(float height, LocalizationService texts) : PanelRow<ClubsRow, T>(height, texts) where T : ClubsRow;

sealed class FoundClubView(ClubsView view, LocalizationService texts) : ClubsRowView<FoundClubRow>(84, texts)
{
    ClubEmblem emblem = null!;
    Label name = null!, note = null!;
    Image closed = null!;

    protected override void Fill()
    {
        MakeButton(() => view.Open(this));
        emblem = Face.AddClubEmblem(60).At(Corner.Left, 14);
        name = Face.AddPlayersText("", Look.OnTab with { Size = 18 }, Corner.Left).Fill(90, 16, 76, 40);
        note = Face.AddText("", Look.Note, Corner.Left).Fill(90, 44, 76, 16);
        name.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        closed = Face.AddPicture("Lock", 20).At(Corner.Right, -46);
        closed.Tint = Look.Quiet;
        Face.AddArrow();
    }

    protected override void Show(FoundClubRow row)
    {
        emblem.Show(row.club.emblem);
        name.Text = row.club.name;
        Texts.Describe(row);
        note.Text = Texts.Say(row.isInviting ? "clubs.clubList.invited" : "clubs.clubList.members");
        note.Colour = row.isInviting ? Look.Gold : Look.Quiet;
        closed.Hidden(row.club.IsPublic || row.isInviting);
    }
}

/// <summary>Above the ranking: the time that is left, and the club to beat.</summary>
sealed class SeasonView(ClubsView view, ClubsService clubs, LocalizationService texts) : ClubsRowView<SeasonRow>(132, texts)
{
    ClubEmblem emblem = null!;
    ClubRankBadge rank = null!;
    Label title = null!, name = null!, score = null!;
    Countdown end = null!;

    protected override void Fill()
    {
        Panel.Show(Look.Offer);
        MakeButton(() =>
        {
            if (Item.season.previousSeasonWinnerClub is { } winner) view.Open(winner.clubId);
        });
        emblem = Face.AddClubEmblem(92).At(Corner.Left, 18);
        title = Face.AddText("", Look.Note with { Colour = SKColor.Parse("#CFC3FF") }, Corner.Left).Fill(128, 16, 130, 98);
        name = Face.AddText("", Look.Heading, Corner.Left).Fill(128, 38, 70, 62);
        score = Face.AddText("", Look.OnTab, Corner.Left).Fill(128, 72, 70, 30);
        title.Fit = name.Fit = score.Fit = new(SingleLine: true, Shrinks: true);
        rank = Face.AddClubRank(48).At(Corner.Right, -16, -14);
        end = Face.AddClubsClock(clubs, "clubs.ranking.countdown").At(Corner.TopRight, -14, -12);
    }

    protected override void Show(SeasonRow row)
    {
        var winner = row.season.previousSeasonWinnerClub;
        if (winner != null) Texts.Describe(winner);
        emblem.Show(winner?.emblem);
        rank.Show(winner?.leaderboardSeasonWonCounter ?? 0);
        title.Text = Texts.Say(winner == null ? "clubs.ranking.list.noWinner.title" : "clubs.ranking.list.previousWinner.winnerLabel");
        name.Text = Texts.Say(winner == null ? "clubs.ranking.list.noWinner.name" : "clubs.ranking.list.previousWinner.clubName");
        score.Text = winner == null ? "" : Texts.Say("clubs.ranking.list.previousWinner.contribution");
        end.Show(row.season.endTs);
    }
}

sealed class RankedClubView(ClubsView view, LocalizationService texts) : ClubsRowView<RankedClubRow>(76, texts)
{
    ClubEmblem emblem = null!;
    ClubRankBadge won = null!;
    Label rank = null!, name = null!, score = null!;

    protected override void Fill()
    {
        MakeButton(() => view.Open(this));
        rank = Face.AddText("", Look.Heading with { EqualDigits = true }).Size(54, 30).At(Corner.Left, 4);
        emblem = Face.AddClubEmblem(52).At(Corner.Left, 60);
        name = Face.AddPlayersText("", Look.OnTab, Corner.Left).Fill(126, 14, 70, 36);
        score = Face.AddText("", Look.Note, Corner.Left).Fill(126, 40, 70, 14);
        rank.Fit = name.Fit = score.Fit = new(SingleLine: true, Shrinks: true);
        won = Face.AddClubRank(44).At(Corner.Right, -14);
    }

    protected override void Show(RankedClubRow row)
    {
        Texts.Describe(row);
        Panel.Show(row.isOwn ? ClubLook.Own : Look.Panel);
        var isPinned = Object.Above<PinnedRow<ClubsRow>>() != null;
        rank.Text = Texts.Say(isPinned ? "clubs.ranking.sticky.clubRank" : "clubs.ranking.list.clubRank");
        rank.Colour = row.entry.rank <= 3 ? Look.Gold : Look.Quiet;
        emblem.Show(row.entry.clubInfo.emblem);
        name.Text = row.entry.clubInfo.name;
        score.Text = Texts.Say(row.isOwn ? "clubs.ranking.sticky.clubScore" : "clubs.ranking.list.clubScore");
        score.Colour = row.isOwn ? SKColors.White : Look.Quiet;
        won.Show(row.entry.clubInfo.leaderboardSeasonWonCounter);
    }
}

/// <summary>What clubs offer the player, and how to get into one.</summary>
sealed class NoClubView(LocalizationService texts, IEventStreamDispatcher events) : ClubsRowView<NoClubRow>(640, texts)
{
    Invitation invitation = null!;

    protected override void Fill()
    {
        Panel.Show((Picture?)null);
        invitation = Face.Add<Invitation>("Invitation").Fill();
        invitation.Next.OnClick(() => events.Enqueue(Item.level == null
            ? new ClubsNavigationTabAction(ClubsMode.FindClub) : new RequestTableSelectionSceneAction()));
    }

    protected override void Show(NoClubRow row)
    {
        var text = row.level == null ? "clubs.none" : "clubs.locked";
        invitation.Show("ClubInvitation", text + ".title", "clubs.non.member.missions.tab.info.text");
        invitation.Next.SetText(text + ".button");
    }
}

/// <summary>Leads to the player's own club.</summary>
sealed class OwnClubView(ClubsView view, ClubsService clubs, LocalizationService texts) : ClubsRowView<OwnClubRow>(96, texts)
{
    ClubEmblem emblem = null!;
    Label name = null!, note = null!;
    Badge requests = null!;

    protected override void Fill()
    {
        Panel.Show(ClubLook.Own);
        MakeButton(() => view.Open(Item.club.clubId));
        emblem = Face.AddClubEmblem(72).At(Corner.Left, 14);
        name = Face.AddPlayersText("", Look.Heading, Corner.Left).Fill(102, 18, 48, 46);
        note = Face.AddText("", Look.Note with { Colour = SKColors.White }, Corner.Left).Fill(102, 52, 48, 22);
        name.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        Face.AddArrow();
        requests = Face.AddBadge().At(Corner.TopRight, 4, 6);
    }

    protected override void Show(OwnClubRow row)
    {
        emblem.Show(row.club.emblem);
        name.Text = row.club.name;
        Texts.Describe(row, clubs);
        note.Text = Texts.Say("clubs.clubInfoBar.members");
        requests.Show(clubs.pendingJoinRequests == 0 ? "" : Texts.Say("clubs.clubInfoBar.pending.join.requests.notification.badge"));
    }
}

/// <summary>The mission's progress and its rewards. A tap explains them.</summary>
sealed class MissionView(ClubsService clubs, LocalizationService texts, ClubMissionPictures pictures, IPopupService popups)
    : ClubsRowView<MissionRow>(236, texts)
{
    ClubMissionPanel panel = null!;
    Countdown end = null!;

    protected override void Fill()
    {
        MakeButton(() => popups.Show(PopupNames.ClubMissionInfo));
        panel = Face.Add("Mission").Attach(new ClubMissionPanel(Texts, pictures)).Fill();
        end = Face.AddClubsClock(clubs, "clubs.missions.countdown").At(Corner.TopRight, -14, -14);
    }

    protected override void Show(MissionRow row)
    {
        panel.Show(row.mission);
        end.Show(row.mission.endTsInSec);
    }
}

/// <summary>A heading in the list of the mission's contributors.</summary>
sealed class ContributorsView(LocalizationService texts, ClubMissionPictures pictures) : ClubsRowView<ContributorsRow>(62, texts)
{
    Label text = null!, note = null!, reward = null!;
    Image picture = null!;

    protected override void Fill()
    {
        Panel.Show((Picture?)null);
        text = Face.AddText("", Look.OnTab, Corner.Left).Fill(8, 10, 170, 30);
        note = Face.AddText("", Look.Note, Corner.Left).Fill(8, 34, 170, 8);
        // Beside the picture, a box in the text would look like a second one.
        reward = Face.AddText("", Look.Note with { Colour = Look.Gold }, Corner.Right).Fill(300, 38, 8, 4);
        picture = Face.Add<Image>("Reward").Size(36, 36).At(Corner.TopRight, -8, -2);
        text.Fit = note.Fit = reward.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ContributorsRow row)
    {
        Texts.Describe(row.mission);
        text.Text = Texts.Say(row.text);
        note.Text = Texts.Say(row.text + ".second");
        picture.Show(row.rewarded is { } tier ? pictures.Of(tier) : null);
        reward.Text = string.Join("  ", (row.rewarded?.rewards ?? []).Select(Texts.DescribeShort));
    }
}

sealed class ContributorView(LocalizationService texts, IEventStreamDispatcher events) : ClubsRowView<ContributorRow>(64, texts)
{
    Label position = null!, contribution = null!;
    PlayerTag player = null!;
    Image founder = null!;

    protected override void Fill()
    {
        MakeButton(() => events.Enqueue(new ShowProfileAction(Item.member.user!.userId)));
        position = Face.AddText("", Look.Number with { Colour = Look.Quiet }).Size(38, 26).At(Corner.Left, 8);
        player = Face.AddPlayer(46).Fill(52, 0, 110, 0);
        founder = player.AddFounderSign();
        contribution = Face.AddText("", Look.Heading with { EqualDigits = true }, Corner.Right).Size(90, 30).At(Corner.Right, -18);
        position.Fit = contribution.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(ContributorRow row)
    {
        Texts.Describe(row);
        Panel.Show(row.isOwn ? ClubLook.Own : Look.Panel);
        position.Text = Texts.Say("clubs.mission.member.position");
        player.Show(Texts.NameOf(row.member.user?.profile?.name), row.member.user!.profileUrls, Texts.Say("clubs.mission.member.onlineStatus"));
        founder.Hidden(!row.member.IsFounder);
        contribution.Text = Texts.Say(row.isOwn ? "clubs.mission.user.contribution" : "clubs.mission.member.contribution");
    }
}

static class ClubLook
{
    /// <summary>The panel behind the player's own row or club.</summary>
    public static readonly Picture Own = Shapes.Panel(22, SKColor.Parse("#2F6E8F"), SKColor.Parse("#1F4C72"), new(255, 255, 255, 60));

    /// <summary>The panel behind something that the player has chosen.</summary>
    public static readonly Picture Chosen = Shapes.Panel(14, SKColor.Parse("#3C5389"), SKColor.Parse("#2B3E6B"), Look.Gold);

    public static readonly Picture Swatch = Shapes.Pill(SKColors.White);
}

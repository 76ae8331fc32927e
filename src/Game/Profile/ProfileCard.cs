using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Face, name and level, the league and the club. On their own card, players also see how far the next level is.</summary>
sealed class ProfileCardCell(LocalizationService texts, IEventStreamDispatcher events)
    : Row<ProfileCellModel, ProfileCardCellModel>
{
    const float Height = 218;

    AvatarViewInterface avatar = null!;
    Label name = null!;
    OnlineSign status = null!;
    ProgressBar progress = null!;
    Button edit = null!;
    Place league = null!, club = null!;
    ClubEmblem emblem = null!;
    SocialButtonsRow buttons = null!;

    protected override void Created()
    {
        Object.AddPanel().Fill();
        avatar = Object.AddAvatar(96);
        avatar.Object.At(Corner.TopLeft, 18, -18);
        avatar.levelObject.Active = true;
        var top = Object.Add("Who").Along(Edge.Top, 96, 18);
        name = top.AddText("", Look.Heading, Corner.Left).Fill(132, 14, 74, 52);
        name.Fit = new(SingleLine: true, Shrinks: true);
        progress = top.AddProgressBar().Fill(132, 54, 18, 20);
        status = top.Add("Status").Fill(132, 52, 18, 22).Attach(new OnlineSign(Corner.Left));
        edit = Object.AddIconButton("Edit").Size(48, 48).At(Corner.TopRight, -14, -14)
            .OnClick(() => events.Enqueue(new ProfileCardClickAction()));
        var places = Object.Add("Places").Along(Edge.Top, 68, 134, margin: 16);
        league = new(places.Add("League"), 0);
        club = new(places.Add("Club"), 1);
        club.Door.OnClick(() => events.Enqueue(new LoadClubMembersAction(Item.card.club!.clubId)));
        emblem = club.Picture.Object.Parent!.AddClubEmblem(48).At(Corner.Left, 8);
        buttons = Object.Add<SocialButtonsRow>("Buttons");
        buttons.Clicked.AddListener(action => events.Enqueue(new ProfileSocialButtonInteractionAction(action)));
    }

    protected override void Show(ProfileCardCellModel cell)
    {
        var card = cell.card;
        texts.Describe(card);
        var room = card.social?.Buttons.Any() == true ? SocialButtonsRow.HeightOf(card.social) : 0;
        this.Size(Object.Width, room > 0 ? Height + room + 14 : Height);
        buttons.Hidden(room == 0).Along(Edge.Bottom, room, 16, margin: 16);
        if (room > 0) buttons.Show(card.social!);
        avatar.Show(card.profileUrls);
        avatar.levelTextLabel.Text = texts.Say("profile.playerLevel");
        name.Text = texts.Say("profile.playerName");
        // Without a line below it, the name stands beside the middle of the face.
        name.Object.Shift = new(0, card.xp == null && card.onlineStatus == null ? -19 : 0);
        ShowExperience(card.xp);
        status.Hidden(card.xp != null || card.onlineStatus == null).Show(card.onlineStatus);
        edit.Hidden(card.xp == null);
        league.Show("Icon_leagues", texts.NameDivision(card), texts.SayRank(card));
        if (card.divisionBadge is { } badge)
        {
            league.Picture.Tint = SKColors.White;
            league.Picture.Show(badge);
        }
        ShowClub(card.club, card.clubsLevel);
    }

    void ShowExperience(XpDataModel? xp)
    {
        progress.Hidden(xp == null);
        if (xp != null) progress.SetProgress(xp.Progress).SetLabel(texts.Say("playerProfile.xpLevelProgression"));
    }

    void ShowClub(ClubInfoDTO? info, int? level)
    {
        emblem.Hidden(info == null).Show(info?.emblem);
        club.Picture.Hidden(info != null);
        club.Show("Icon_clubs", texts.Say(info == null ? "player.profile.label.noClub" : "player.profile.label.clubName"),
            info != null ? texts.Say("player.profile.label.clubMembers") : level == null ? "" : texts.SayFromLevel(level.Value));
        // Without a bottom bar there may be a match below this profile, and the way to the club would leave it.
        club.Door.Interactable = info != null && Object.Scene.Canvas.Child("Bottom bar")?.Active == true;
    }

    /// <summary>The player's club or league: a sign, a name, and a note.</summary>
    sealed class Place
    {
        readonly Label title, note;

        public Place(SceneObject node, int index)
        {
            node.Fill();
            (node.AnchorMin, node.AnchorMax) = (new(index / 2f, 0), new((index + 1) / 2f, 1));
            var field = node.Add<Image>("Field").Show(Look.Field).Fill(index * 6, 0, 6 - index * 6, 0).Object;
            Door = field.Attach<Button>();
            Door.Interactable = false;
            Picture = field.Add<Image>("Sign").Size(40, 40).At(Corner.Left, 12);
            var lines = field.Add("Texts").Fill(62, 0, 8, 0);
            lines.Attach(new Line { Alignment = Corner.Left, Gap = 2 });
            title = lines.AddText("", Look.UnderPicture, Corner.Left);
            note = lines.AddText("", Look.Note, Corner.Left);
            note.Fit = new(SingleLine: true, Shrinks: true);
        }

        public Image Picture { get; }

        /// <summary>Leads to the club or the league, if there is more to see.</summary>
        public Button Door { get; }

        public void Show(string sign, string name, string more)
        {
            Picture.Show(sign).Tint = Look.Quiet;
            title.Text = name;
            note.Text = more;
            note.Hidden(more == "");
        }
    }
}

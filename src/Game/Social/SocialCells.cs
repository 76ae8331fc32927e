namespace GinRummy.Game;

/// <summary>A tile for a player: face, name, and what can be done with them. A tap on the face opens their profile.</summary>
abstract class PersonCell(SocialView view, LocalizationService texts) : Row<SocialItem>
{
    public const float Height = 204;

    Label name = null!;

    protected SocialView View => view;
    protected AvatarViewInterface Face { get; private set; } = null!;

    /// <summary>The area below the name, for the buttons.</summary>
    protected SceneObject Foot { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(Object.Width, Height);
        var tile = Object.Attach<Button>().WithFeedback().OnClick(() => view.ProfileOpened.Invoke(Item));
        tile.Face = Object.AddPanel("Face").Fill();
        Face = tile.Face.AddAvatar(72);
        Face.Object.At(Corner.Top, 0, -16);
        name = tile.Face.AddPlayersText("", Look.OnTab).Along(Edge.Top, 24, 94, margin: 10);
        name.Fit = new(SingleLine: true);
        Foot = tile.Face.Add("Foot").Along(Edge.Bottom, 80);
    }

    protected override void Show(SocialItem item)
    {
        Face.Show(item.User.Pictures);
        name.Text = texts.NameOf(item.User.profile?.name);
    }

    protected Button AddButton(string text, ButtonKind? kind = null)
    {
        var button = Foot.AddButton(text, kind).Size(130, 42).At(Corner.Bottom, 0, 12);
        var letters = button.Object.Named("Text")!.Get<Label>()!;
        letters.Fill(6, 2, 6, 2).Style = letters.Style with { Size = Look.OnTab.Size };
        return button;
    }
}

sealed class FriendCell(SocialView view, LocalizationService texts) : PersonCell(view, texts)
{
    OnlineSign sign = null!;
    Button play = null!, wait = null!;
    SceneObject newSign = null!;

    protected override void Created()
    {
        base.Created();
        sign = Foot.Add("Status").Along(Edge.Top, 20, -2).Attach(new OnlineSign());
        play = AddButton("friends.play");
        // It leads to the same page, where one can wait for friends who are away or playing.
        wait = AddButton("friends.play", ButtonKind.Quiet);
        wait.Object.Name = "friends.wait";
        foreach (var button in new[] { play, wait }) button.OnClick(() => View.Challenged.Invoke(Item));
        newSign = Object.AddRibbon("friends.new").Object.Parent!.At(Corner.TopLeft, 0, 8);
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Friend;

    protected override void Show(SocialItem item)
    {
        base.Show(item);
        sign.Show(item.User.onlineStatus);
        var isFree = item.User.onlineStatus == BuddyOnlineStatus.Online;
        play.Hidden(!isFree);
        wait.Hidden(isFree);
        newSign.Active = item.User.isNew;
    }
}

/// <summary>Somebody the player has met at the table, and who may become a friend.</summary>
sealed class OpponentCell(SocialView view, LocalizationService texts) : PersonCell(view, texts)
{
    Label status = null!;
    Button add = null!, takeBack = null!;
    SceneObject lastSign = null!;

    protected override void Created()
    {
        base.Created();
        status = Foot.AddText("", Look.Note).Fill(10, 0, 10, 0);
        status.Fit = new(Shrinks: true);
        add = AddButton("social.opponent.tile.button.add").OnClick(() => View.Asked.Invoke(Item));
        takeBack = AddButton("social.opponent.tile.button.sent", ButtonKind.Quiet).OnClick(() => View.Asked.Invoke(Item));
        lastSign = Object.AddRibbon("social.opponent.tile.mostRecent", Tone.Information).Object.Parent!.At(Corner.TopLeft, 0, 8);
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Opponent;

    protected override void Show(SocialItem item)
    {
        base.Show(item);
        Face.ShowLevel(item.User.xp?.status?.level ?? 0);
        var relation = item.User.buddyStatus;
        status.SetText(relation switch
        {
            BuddyStatusType.Friend => "social.opponent.tile.button.buddy",
            BuddyStatusType.InvitationReceived => "social.opponent.tile.button.pending",
            _ => "",
        });
        add.Hidden(relation != BuddyStatusType.NoRelation).SetBusy(item.IsBusy);
        takeBack.Hidden(relation != BuddyStatusType.InvitationSent).SetBusy(item.IsBusy);
        status.Hidden(add.Object.Active || takeBack.Object.Active);
        lastSign.Active = item.IsMostRecent;
    }
}

/// <summary>Somebody wants to be friends with the player.</summary>
sealed class InvitationCell(SocialView view, LocalizationService texts, IServerTimeService serverTime) : Row<SocialItem>
{
    PlayerTag player = null!;
    Button yes = null!, no = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 88);
        var button = Object.Attach<Button>().WithFeedback().OnClick(() => view.ProfileOpened.Invoke(Item));
        button.Face = Object.AddPanel("Face").Fill();
        player = button.Face.AddPlayer(60).Fill(16, 0, 140, 0);
        (no, yes) = Object.AddAnswers();
        yes.OnClick(() => view.Answered.Invoke(Item, true));
        no.OnClick(() => view.Answered.Invoke(Item, false));
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Invitation;

    protected override void Show(SocialItem item)
    {
        var days = item.ValidUntil < 0 ? -1 : TimerUtil.TimeSpanInDays(item.ValidUntil, serverTime.Now);
        texts.SetLocaleData(LocaleDataKeys.PendingBuddyInvitationExpiresIn, days);
        var note = texts.Say("social.invite.tile.message") + (days < 0 ? "" : " · " + texts.Say("social.invite.tile.expires"));
        player.Show(texts.NameOf(item.User.profile?.name), item.User.Pictures, note);
        player.Face.ShowLevel(item.User.xp?.status?.level ?? 0);
        yes.SetBusy(item is { IsBusy: true, IsDeclined: false });
        no.SetBusy(item is { IsBusy: true, IsDeclined: true });
        yes.Object.Interactable = no.Object.Interactable = !item.IsBusy;
    }
}

/// <summary>Reminds the player that they can invite friends to the game.</summary>
sealed class InviteCell(IEventStreamDispatcher events) : Row<SocialItem>
{
    Image picture = null!;
    Label note = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 88);
        Object.AddPanel().Fill();
        picture = Object.Add<Image>("Picture").Size(56, 56).At(Corner.Left, 16);
        var lines = Object.Add("Words").Fill(88, 0, 150, 0);
        lines.Attach(new Line { Alignment = Corner.Left, Gap = 2 });
        lines.AddText("invite.title", Look.OnTab, Corner.Left);
        note = lines.AddText("social.invite.tile.rewards", Look.Note, Corner.Left);
        note.Fit = new(SingleLine: true, Shrinks: true);
        Object.AddButton("social.invite.tile.button", ButtonKind.Quiet).Size(124, 52).At(Corner.Right, -14)
            .OnClick(() => events.Enqueue(new InviteFriendsAction()));
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Invite;

    protected override void Show(SocialItem item)
    {
        picture.Show(item.HasReward ? "Reward_Bundle" : "Friend");
        note.Hidden(!item.HasReward);
    }
}

/// <summary>Shown while more friends are loading.</summary>
sealed class FetchingCell : Row<SocialItem>
{
    protected override void Created()
    {
        this.Size(Object.Width, 72);
        Object.AddSpinner().Size(36, 36);
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Fetching;

    protected override void Show(SocialItem item) { }
}

/// <summary>Shown if more friends couldn't be loaded.</summary>
sealed class FailedCell(SocialView view) : Row<SocialItem>
{
    protected override void Created()
    {
        this.Size(Object.Width, 72);
        Object.AddButton("standby.again", ButtonKind.Quiet).Size(200, 52).OnClick(view.Retried.Invoke);
    }

    public override bool Accepts(SocialItem item) => item.Kind == SocialItemKind.Failed;

    protected override void Show(SocialItem item) { }
}

partial class LocaleDataKeys { public const string PendingBuddyInvitationExpiresIn = "pendingBuddyInvitationExpiresIn"; }

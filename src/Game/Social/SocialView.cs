namespace GinRummy.Game;

/// <summary>Two lists behind two tabs. They slide in and out like pages.</summary>
sealed class SocialView
{
    const int PerLine = 3;

    readonly Dictionary<SocialTabType, GridView<SocialItem>> lists = [];
    readonly Tabs<SocialTabType> tabs;
    readonly Badge news;
    readonly Button invite;
    SocialTabType open;

    public SocialView(
        SceneObject canvas, LocalizationService texts, IServerTimeService serverTime, IPopupService popups, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        foreach (var tab in Enum.GetValues<SocialTabType>())
        {
            var list = lists[tab] = canvas.AddGrid<SocialItem>(PerLine, item => item.Kind switch
            {
                SocialItemKind.Invitation => new InvitationCell(this, texts, serverTime),
                SocialItemKind.Invite => new InviteCell(events),
                SocialItemKind.Friend => new FriendCell(this, texts),
                SocialItemKind.Opponent => new OpponentCell(this, texts),
                SocialItemKind.Fetching => new FetchingCell(),
                _ => new FailedCell(this),
            }, PersonCell.Height, before: 16, after: 20).Fill(20, 152, 20, BottomNavigationView.Height);
            list.PerLine = item => item.Kind is SocialItemKind.Friend or SocialItemKind.Opponent ? PerLine : 1;
            list.Hidden(tab != open);
            var (picture, words) = tab == SocialTabType.Friends ? ("Heart", "friends.none") : ("Reward_Cards", "friends.noOpponents");
            var invitation = list.Object.Add<Invitation>("Invitation").Fill().Hidden();
            invitation.Show(picture, words + ".title", words);
            invitation.Next.SetText("friends.play").LeadsTo(SceneNames.TableSelection)
                .OnClick(() => events.Enqueue(new RequestTableSelectionSceneAction()));
        }
        lists[SocialTabType.Friends].Lines.OnEnd(EndReached.Invoke);
        lists[SocialTabType.Friends].Lines.Swiped.AddListener(Turn);
        lists[SocialTabType.Opponents].Lines.Swiped.AddListener(Turn);

        // The bar at the top, behind which the lists scroll.
        canvas.AddBar(Edge.Top, 152);
        canvas.Attach(new BannerPlace(152));
        var head = canvas.Add("Lists").Along(Edge.Top, 48, 88, margin: 20);
        tabs = head.AddTabs<SocialTabType>().Fill(0, 0, 60, 0);
        invite = head.AddIconButton("AddFriend").Size(48, 48).At(Corner.Right, -56).Hidden()
            .OnClick(() => events.Enqueue(new InviteFriendsAction()));
        head.AddIconButton("Info").Size(48, 48).At(Corner.Right).OnClick(() => popups.Show(PopupNames.SocialInfo));
        news = tabs.Add("social.tab.friends", SocialTabType.Friends).Object.AddBadge().At(Corner.TopRight, -4, 6);
        tabs.Add("social.tab.opponents", SocialTabType.Opponents);
        tabs.Select(open);
        tabs.Selected.AddListener(Show);
        ProfileOpened.AddListener(item => events.Enqueue(new ShowProfileAction(item.User.userId)));
        Challenged.AddListener(item => events.Enqueue(new ShowChallengeAction(item.User)));
    }

    public GridView<SocialItem> Friends => lists[SocialTabType.Friends];

    /// <summary>The player has scrolled to the last friend loaded so far.</summary>
    public Signal EndReached { get; } = new();

    public Signal Retried { get; } = new();

    /// <summary>An invitation, and whether the player accepts it.</summary>
    public Signal<SocialItem, bool> Answered { get; } = new();

    /// <summary>The player wants to befriend an opponent, or to take the invitation back.</summary>
    public Signal<SocialItem> Asked { get; } = new();

    /// <summary>The player turns from the friends to the opponents.</summary>
    public Signal FriendsLeft { get; } = new();

    public bool ShowsFriends => open == SocialTabType.Friends;

    public Signal<SocialItem> ProfileOpened { get; } = new();
    public Signal<SocialItem> Challenged { get; } = new();

    public void OfferInvitations()
    {
        invite.Hidden(false);
        tabs.Fill(0, 0, 116, 0);
    }

    /// <param name="count">How many new friends and invitations there are.</param>
    public void ShowNews(int count) => news.Show(count);

    public void ShowLoading()
    {
        foreach (var list in lists.Values) list.ShowLoading();
    }

    public void ShowFailed()
    {
        foreach (var list in lists.Values) list.ShowFailed(Retried.Invoke);
    }

    public void ShowFriends(IEnumerable<SocialItem> items)
    {
        var list = lists[SocialTabType.Friends];
        if (list.Items.Count == 0) Fill(list, items);
        else list.Move(() => Fill(list, items));
    }

    public void ShowOpponents(IEnumerable<SocialItem> items) => Fill(lists[SocialTabType.Opponents], items);

    static void Fill(GridView<SocialItem> list, IEnumerable<SocialItem> items)
    {
        var all = items.ToList();
        // One or two people look lost in a corner.
        list.LastLine = all.Count(item => list.PerLine(item) == PerLine) < PerLine ? Corner.Center : Corner.Left;
        list.SetItems(all);
        list.Object.Child("Standby")?.Hidden();
        Advise(list);
    }

    /// <summary>
    /// Whoever has nobody here yet reads how to meet people, even if they can also bring some. The same words also fill the room below a
    /// few people. A second "Play" would lead away from them.
    /// </summary>
    static void Advise(GridView<SocialItem> list)
    {
        var isEmpty = list.Items.All(item => item.Kind == SocialItemKind.Invite);
        var top = (float)list.Lines.ContentLength;
        var invitation = list.Object.Child("Invitation")!.Get<Invitation>()!.Fill(0, top, 0, 0);
        invitation.IsShort = !isEmpty;
        invitation.Hidden(list.Object.Height - top < Invitation.ShortHeight);
    }

    public void Refresh(SocialItem item)
    {
        foreach (var list in lists.Values) list.Refresh(item);
    }

    void Turn(int way)
    {
        var next = open - way;
        if (lists.ContainsKey(next)) Select(next);
    }

    public void Select(SocialTabType tab) => tabs.Select(tab);

    void Show(SocialTabType tab)
    {
        if (tab == open) return;
        if (ShowsFriends) FriendsLeft.Invoke();
        var side = tab > open ? 1 : -1;
        lists[open].Hidden();
        open = tab;
        var list = lists[tab].Hidden(false);
        // Only rows that have been in sight have their true heights.
        if (list.Items.Count > 0) Advise(list);
        list.SlideIn(from: side * 160);
        list.PlaySound("swipe");
    }
}

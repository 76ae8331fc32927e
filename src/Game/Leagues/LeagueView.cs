namespace GinRummy.Game;

/// <summary>The lists scroll behind the head, which names the division.</summary>
sealed class LeagueView
{
    const float Margin = 20, GlideSeconds = 0.5f, Follow = 0.04f;

    readonly SceneObject canvas;
    readonly LeagueHead head;
    readonly ListView<LeagueItem> group, best;
    readonly Button up;
    readonly Invitation invitation;
    readonly InventoryService inventory;
    readonly RewardPictures pictures;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;
    readonly LeagueIntro intro;
    int own = -1, ownAmongBest = -1;

    public LeagueView(
        SceneObject canvas, InventoryService inventory, RewardPictures pictures, LocalizationService texts, StyleService styles,
        IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.inventory, this.pictures, this.texts, this.events) = (canvas, inventory, pictures, texts, events);
        canvas.AddBackdrop(Look.Night);
        group = AddList(styles);
        best = AddList(styles).Hidden();
        best.Object.Name = "Best";
        up = canvas.AddIconButton("Next").Size(48, 48).At(Corner.Bottom, 30, BottomNavigationView.Height + RankRow.Height + 16).Hidden()
            .OnClick(ScrollUp);
        up.Face!.Turned(90);
        head = new(canvas, texts, popups);
        head.Tabs.MaySelect = _ => IsComplete;
        head.Tabs.Toggles.onToggleClick.AddListener(mode => events.Enqueue(new LeaguesNavigationTabAction(mode)));
        invitation = canvas.Add<Invitation>("Invitation").Fill(Margin, TopMenuBarView.Height, Margin, BottomNavigationView.Height).Hidden();
        invitation.Next.SetText("leagues.play").LeadsTo(SceneNames.TableSelection)
            .OnClick(() => events.Enqueue(new RequestTableSelectionSceneAction()));
        intro = new(canvas, head);
    }

    ListView<LeagueItem> AddList(StyleService styles)
    {
        var list = canvas.AddList<LeagueItem>(item => item switch
        {
            ZoneItem => new ZoneRow(texts),
            PromotionTeaserItem => new PromotionTeaserRow(pictures, texts, events),
            LeaderItem => new LeaderRow(this),
            _ => new RankRow(this, pictures, styles),
        }, RankRow.Height, gap: 6, before: 10, after: 14).Fill(Margin, LeagueHead.Height, Margin, BottomNavigationView.Height);
        list.Scrolled.AddListener(() =>
        {
            if (list.Object.Active) up?.Hidden(!IsComplete || list.Offset < list.ViewLength / 2);
        });
        return list;
    }

    /// <summary>The player has seen where they stand, and may look around.</summary>
    public bool IsComplete { get; private set; }

    /// <summary>The season on the screen. Null: the league hasn't been loaded yet.</summary>
    public string? SeasonId { get; private set; }

    /// <summary>The player is in no group, and is told how to join.</summary>
    public bool IsInviting => invitation.Object.Active;

    /// <summary>The text that greets a player who comes for the first time.</summary>
    public string Greeting { set => intro.Greeting = value; }

    public string Write(long number) => texts.LocalizeNumber(number);

    public void ShowLoading() => group.ShowLoading();

    public void ShowFailed(System.Action retry)
    {
        if (!IsComplete) group.ShowFailed(retry);
    }

    public void ShowLocked() => Invite("LeagueBadge4", "leagues.locked.title", "leagues.locked.body");

    /// <summary>Says how the player can join the league.</summary>
    void Invite(string picture, string title, string body)
    {
        foreach (var it in new IPlaced[] { group, best, up }) it.Hidden();
        head.Hide();
        invitation.Hidden(false).Show(picture, title, body);
    }

    /// <param name="isFirstTime">The player hasn't seen this season yet.</param>
    /// <param name="positionBefore">Where the player stood when they last looked. 0: they haven't seen this season's ranking yet.</param>
    public void Show(LeagueDataResponseLeague league, LeaguesDivisionLeaderboardDTO? ranking, bool isFirstTime, int positionBefore = 0)
    {
        SeasonId = league.seasonId;
        texts.Describe(league);
        if (!league.IsActive)
        {
            Invite(LeagueUtil.GetBadge(league.divisionId) ?? "LeagueBadge1", "leagues.join.title", "leagues.join.body");
            head.ShowOutside(league.endTs);
            return;
        }
        if (IsInviting) TurnTo(LeaguesMode.Division);
        invitation.Hidden();
        var rows = LeagueList.Of(league, inventory, texts);
        own = rows.FindIndex(item => item is RankItem { IsOwn: true });
        head.Show(league);
        ShowBest(ranking);
        if (IsComplete) Move(rows);
        else Enter(rows, league, isFirstTime, positionBefore).Forget();
    }

    async Task Enter(List<LeagueItem> rows, LeagueDataResponseLeague league, bool isFirstTime, int positionBefore)
    {
        await intro.Show(league, isFirstTime);
        var hasMoved = own >= 0 && positionBefore > 0 && positionBefore != league.Place;
        var before = hasMoved ? LeagueList.Of(league.Before(positionBefore), inventory, texts) : rows;
        group.Show(before, none: "leagues.none");
        if (hasMoved) group.JumpTo(before.FindIndex(item => item is RankItem { IsOwn: true }), 0.6f, 0.5f);
        foreach (var (i, row) in group.Rows.Index())
        {
            row.Object.Opacity = 0;
            _ = row.FadeTo(1, 0.2f).After(i * Follow);
            _ = canvas.Stage.Tweens.Value(-24, 0, 0.3f, y => row.Object.Shift = new(0, y), row).Ease(Easing.OutCubic).After(i * Follow);
        }
        await canvas.Stage.Delay(group.Rows.Count * Follow + 0.3f);
        if (canvas.IsLeft) return;
        IsComplete = true;
        if (hasMoved) Move(rows);
        else group.Pin(own);
        events.Enqueue(new RankListAnimationCompleteAction());
    }

    /// <summary>Lets all rows move to their new places, with the player's own in sight.</summary>
    void Move(List<LeagueItem> rows)
    {
        var hasChanged = !rows.SequenceEqual(group.Items);
        group.Move(() => group.SetItems(rows));
        group.Pin(own);
        // The server may list only the best.
        if (!hasChanged || own < 0) return;
        group.GlideTo(own, GlideSeconds, 0.5f, 0.5f);
        canvas.PlaySound("swipe");
    }

    void ShowBest(LeaguesDivisionLeaderboardDTO? ranking)
    {
        var rows = LeagueList.Of(ranking, inventory, texts);
        ownAmongBest = rows.FindIndex(item => item is RankItem { IsOwn: true });
        best.Show(rows, none: "leagues.best.none", picture: "Crown");
        best.Pin(ownAmongBest);
    }

    public void TurnTo(string mode)
    {
        if (mode is not (LeaguesMode.Division or LeaguesMode.Leaderboard)) return;
        head.Tabs.Select(mode);
        var (shown, other) = mode == LeaguesMode.Division ? (group, best) : (best, group);
        other.Hidden();
        if (shown.Object.Active) return;
        shown.Hidden(false).Object.Opacity = 0;
        shown.FadeTo(1, 0.2f);
        up.Hidden(shown.Offset < shown.ViewLength / 2);
    }

    ListView<LeagueItem> Current => best.Object.Active ? best : group;

    /// <summary>
    /// A tap on a row opens that player's profile. If the player's own row is held at the edge of the list, a tap on it leads to its place.
    /// </summary>
    public void Tap(Row<LeagueItem> row)
    {
        if (!Current.Rows.Contains(row))
        {
            Current.GlideTo(Current == best ? ownAmongBest : own, GlideSeconds, 0.5f, 0.5f);
            events.Enqueue(new OwnPlayerClickedAction());
        }
        else events.Enqueue(new ShowProfileAction((row.Item as LeaderItem)?.player.userId ?? ((RankItem)row.Item).userId));
    }

    void ScrollUp()
    {
        Current.GlideTo(0, GlideSeconds);
        events.Enqueue(new TopClickedAction());
    }

    public void TapRewards(RankItem row)
    {
        if (row.Rewards.Find(reward => SuitcaseUtil.IsSuitcase(reward.name)) is { } box)
            events.Enqueue(new SuitcaseInfoRequestedAction(box.name));
    }

    // The parts of the page that the lesson points at.

    public LeagueHead Head => head;

    /// <summary>Jumps to the last such row instead of gliding there, since some players tap through the lesson quickly.</summary>
    public IPlaced? ScrollTo(Predicate<LeagueItem> matches)
    {
        var index = group.Items.ToList().FindLastIndex(matches);
        group.JumpTo(index, 0.3f, 0.5f);
        return group.RowOf(index);
    }

    /// <returns>The player's row, held at the edge of the list.</returns>
    public IPlaced? ScrollAwayFromOwn()
    {
        group.JumpTo(0);
        return group.Object.Child("Pinned");
    }
}

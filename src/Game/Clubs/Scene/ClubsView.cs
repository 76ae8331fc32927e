namespace GinRummy.Game;

sealed class ClubsView
{
    readonly SceneObject search, foot;
    readonly Tabs<string> tabs;
    readonly TextField searchField;
    readonly Button searchButton, startButton, lockedButton, upButton;
    readonly ListView<ClubsRow> list;
    readonly ClubsWait wait;
    readonly ClubsContent content;
    readonly ClubsService clubs;
    readonly LocalizationService texts;
    readonly NavigationHistory history;
    readonly IEventStreamDispatcher events;

    public ClubsView(
        SceneObject canvas, ClubsContent content, ClubsService clubs, LocalizationService texts, ClubMissionPictures pictures, IPopupService popups,
        NavigationHistory history, IEventStreamDispatcher events)
    {
        (this.content, this.clubs, this.texts, this.history, this.events) = (content, clubs, texts, history, events);
        canvas.AddBackdrop(Look.Night);
        // News leaves the tabs and the search free.
        canvas.Attach(new BannerPlace(TopMenuBarView.Height + 128));
        var page = canvas.Add("Page").Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        page.Attach<SwipeReceiverComponent>().onSwipe.AddListener(Swipe);

        // The bar behind which the list scrolls. It reaches further down while the search is shown.
        page.AddBar(Edge.Top, 68);
        search = page.Add("Search").Size(500, 48).At(Corner.Top, 0, -72).Hidden();
        search.AddBar(Edge.Top, 56);
        searchField = search.AddField(texts.Say("clubs.clubList.find.placeholder"), limit: 40).Size(436, 48).At(Corner.Left);
        searchField.KeepsFocus = true;
        searchField.Changed.AddListener(text => events.Enqueue(new SearchClubInputChangedAction(text)));
        searchField.Submitted.AddListener(Search);
        searchButton = search.AddIconButton("Search").Size(52, 48).At(Corner.Right).OnClick(() => Search(searchField.Text));

        tabs = page.AddTabs<string>().Size(440, 48).At(Corner.Top, -30, -12);
        foreach (var mode in ClubsMode.All)
        {
            texts.SetLocaleData(LocaleDataKeys.ClubsModeName, mode);
            tabs.Add(texts.Say("clubs.tab.label"), mode);
        }
        tabs.Selected.AddListener(mode =>
        {
            if (mode != Mode) events.Enqueue(new ClubsNavigationTabAction(mode));
        });
        page.AddIconButton("Info").Size(48, 48).At(Corner.Top, 226, -12).OnClick(() => popups.Show(PopupNames.ClubsInfo));

        list = page.AddList<ClubsRow>(row => row switch
        {
            FoundClubRow => new FoundClubView(this, texts),
            SeasonRow => new SeasonView(this, clubs, texts),
            RankedClubRow => new RankedClubView(this, texts),
            NoClubRow => new NoClubView(texts, events),
            OwnClubRow => new OwnClubView(this, clubs, texts),
            MissionRow => new MissionView(clubs, texts, pictures, popups),
            ContributorsRow => new ContributorsView(texts, pictures),
            _ => new ContributorView(texts, events),
        }, usualLength: 84, gap: 10, before: 8, after: 16).Fill(0, 68, 0, 0);
        foot = page.Add("Foot").Along(Edge.Bottom, 80).Hidden();
        foot.AddBar(Edge.Bottom, 80);
        startButton = foot.AddButton("clubs.clubList.find.create.button");
        lockedButton = foot.AddButton("clubs.locked.title", ButtonKind.Quiet);
        foreach (var button in new[] { startButton, lockedButton })
            button.Size(320, 60).At(Corner.Bottom, 0, 12).OnClick(() => events.Enqueue(new CreateClubButtonClickedAction()));
        upButton = page.AddIconButton("Next").Size(52, 52).At(Corner.BottomRight, -20, 84).Hidden()
            .OnClick(() => list.GlideTo(0, 0.2f).Forget());
        upButton.Face!.Turned(90);
        list.Scrolled.AddListener(() => upButton.Hidden(list.Offset <= 0.4f * list.ViewLength));
        wait = page.AddClubsWait();
    }

    /// <summary>The page that is shown; null before the first one.</summary>
    public string? Mode { get; private set; }

    /// <summary>The player's club as it is shown.</summary>
    public string? ClubId { get; private set; }

    /// <summary>The mission whose reward was waiting for the player when the page was last updated.</summary>
    public string? RewardedMission { get; private set; }

    public bool IsHeld => wait.Object.Active;
    public bool IsLeft => wait.Object.IsLeft;

    /// <summary>Blocks all touches until an answer arrives.</summary>
    public void Hold(bool isSearching = false)
    {
        wait.Hidden(false);
        if (isSearching) searchButton.SetBusy();
    }

    public void Release()
    {
        wait.Hidden();
        searchButton.SetBusy(false);
    }

    public void ShowFailed()
    {
        if (list is { Items.Count: 0, Object.IsDestroyed: false }) list.ShowFailed(() => events.Enqueue(new ReloadClubsAction()));
    }

    /// <summary>Fills the page that the player has chosen. If they come back from a club, it scrolls to that club.</summary>
    public void Show(AppState state)
    {
        var (data, rows) = (state.clubsSceneData, content.Rows(state));
        var (isNew, isBack) = (data.selectedClubsTab != Mode, Mode == null && history.GetPreviousNonPopup() == SceneNames.ClubProfile);
        (Mode, ClubId, RewardedMission) = (data.selectedClubsTab, clubs.clubId, clubs.RewardedMission?.id);
        var level = state.ClubsLevel();
        texts.SetLocaleData(
            (LocaleDataKeys.ClubsModeName, Mode), (LocaleDataKeys.ClubMissionName, clubs.CurrentMission?.name),
            (LocaleDataKeys.ClubFormerMission, clubs.membership?.missions?.previous?.name), (LocaleDataKeys.ClubsLevel, level ?? 0));
        tabs.Select(Mode!);
        var isSearch = Mode == ClubsMode.FindClub;
        search.Active = isSearch;
        if (isSearch && searchField.Text != (data.currentSearchClubInputText ?? ""))
            searchField.SetSilently(data.currentSearchClubInputText);

        foot.Active = isSearch;
        startButton.Hidden(level != null);
        lockedButton.Hidden(level == null);
        list.Fill(0, isSearch ? 128 : 68, 0, isSearch ? 80 : 0);
        var none = !isSearch ? "clubs.ranking.none" : data.searchedClubs == null ? "clubs.search.none" : "clubs.search.noResult";
        if (isNew) Fill();
        else list.Renew(ClubOf, Fill);
        if (isSearch && data.searchedClubs is { } searched && clubs.SearchResult == null)
        {
            if (clubs.IsSearching) list.ShowLoading();
            else list.ShowFailed(() => Search(searched));
        }

        list.Pin(rows.FindIndex(row => row is RankedClubRow { isOwn: true }));
        var selected = isBack ? rows.FindIndex(row => ClubOf(row) is { } id && id == data.selectedClubProfileId) : 0;
        if (isNew) list.JumpTo(Math.Max(0, selected), 0.5f, 0.5f);

        void Fill() => list.Show(rows, none, isSearch ? "Search" : "Icon_clubs");
    }

    /// <summary>Shows other clubs than before, such as those that a search has found, from the first one on.</summary>
    public void ShowFound(AppState state)
    {
        Show(state);
        list.JumpTo(0);
    }

    static string? ClubOf(ClubsRow row) => row switch
    {
        FoundClubRow found => found.club.clubId,
        RankedClubRow ranked => ranked.entry.clubInfo.clubId,
        _ => null,
    };

    public void Open(string clubId) => events.Enqueue(new LoadClubMembersAction(clubId));

    /// <summary>
    /// Opens a club. The player's own club may be pinned to the edge of the list, and then scrolls the list to its place instead.
    /// </summary>
    public void Open(Row<ClubsRow> row)
    {
        if (list.Rows.Contains(row)) Open(ClubOf(row.Item)!);
        else list.GlideTo(list.Items.ToList().IndexOf(row.Item), 0.2f, 0.5f, 0.5f).Forget();
    }

    void Search(string text)
    {
        if (string.IsNullOrWhiteSpace(text)) searchField.Focus();
        else if (!IsHeld) events.Enqueue(new SearchClubAction(text));
    }

    void Swipe(SwipeDirection direction)
    {
        var index = Array.IndexOf(ClubsMode.All, Mode) + (direction == SwipeDirection.Left ? 1 : -1);
        if (Mode == null || index < 0 || index >= ClubsMode.All.Length) return;
        tabs.PlaySound("swipe");
        events.Enqueue(new ClubsNavigationTabAction(ClubsMode.All[index]));
    }
}

partial class LocaleDataKeys
{
    public const string ClubsModeName = "clubs.mode.name", ClubFormerMission = "clubs.mission.previous.name.value";
}

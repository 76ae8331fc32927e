namespace GinRummy.Game;

/// <summary>Where the player chooses a table, from one variant at a time. One tap leads to a match.</summary>
sealed class TablesScene : SceneScreen<TablesView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, TablesReducer, EnterTablesCommand>()
        .Add<SelectedGameModeUpdateAction, TablesReducer, ChangeModeCommand>()
        .AddCommand<GoToTableSelectionDeeplinkAction, ShowLinkedTableCommand>()
        .AddCommand<TableStakeOutOfFundsAction, TableStakeOutOfFundsCommand>()
        .AddCommand<MaxTrophyTryAnotherTableAction, FindTableWithTrophiesCommand>()
        .Add<RequestTablePurchaseAction, TablePurchaseReducer, ShowTablePurchaseCommand>()
        .AddCommand<TablesReloadedAction, ShowReloadedTablesCommand>()
        .AddCommand<WinStreakChangedAction, RefreshTablesCommand>()
        .AddCommand<LeagueDataReadyAction, RefreshTablesCommand>()
        .AddCommand<UserDataTakenAction, RefreshTablesCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, RefreshTablesCommand>()
        .AddCommand<InventoryUpdateSuccessAction, RefreshTablesCommand>()
        .AddCommand<TableSelectionCollectionEndAction, RefreshTablesCommand>()
        .AddCommand<NewTableTappedAction, OpenNewTableCommand>()
        .AddCommand<TableUnlockFinishedAction, TrackOpenedTablesCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar();
        bindings.Single<TableOpenings>();
    }
}

/// <summary>The player has switched to the tables of another variant, and will play by its rules.</summary>
sealed record SelectedGameModeUpdateAction(GameVariant gameMode) : Action;

sealed class TablesReducer(TableStakes stakes) : IReducer<SceneReadyAction>, IReducer<SelectedGameModeUpdateAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action) => state with { selectedGameMode = stakes.FindMode(state) };

    public AppState Reduce(AppState state, SelectedGameModeUpdateAction action) =>
        state with { selectedGameMode = action.gameMode };
}

/// <summary>Opens the list where the player most likely wants to play, after showing the tables that have been opened for them.</summary>
sealed class EnterTablesCommand(
    TablesView view, TableStakes stakes, TablesService tables, TableOpenings openings, TableReload reload, WinStreakService streak,
    OnboardingService onboarding, TopMenuBarView topBar, SceneService scenes, ITrackingService tracking, LeanplumService marketing,
    DispatcherConfig scene, IEventStreamDispatcher events) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (scenes.Previous != null) topBar.ShowBackButton();
        var isNew = onboarding.IsDue(OnboardingFlag.TableStakes);
        var isReplay = isNew && onboarding.IsRepeated(OnboardingFlag.TableStakes);
        var linked = openings.Wanted = stakes.TakeLinked();
        var isFirstVisit = !stakes.HaveBeenSeen;
        stakes.HaveBeenSeen |= !isReplay;
        stakes.ChooseForPlayer(state, linked);
        view.SetModes([.. (state.gameModes ?? []).Where(stakes.Has)], state.selectedGameMode);
        view.Show(stakes.Of(state, state.selectedGameMode));
        view.Enter(linked ?? stakes.FindDefault(state.selectedGameMode),
            glides: isFirstVisit && state.match is { table: null, tower: null });
        if (streak.IsOutdated) streak.Update().Forget();
        if (stakes.SecondsOfAlbum is > 0 and var left) view.After(left, () => events.Enqueue(new TableSelectionCollectionEndAction()));
        if (isReplay)
        {
            Teach(isReplay: true).Forget();
            return;
        }
        tracking.Track("Enter_Table_Selection", 1, null);
        if (reload.IsDue)
        {
            events.Enqueue(new ReloadTablesAction("xp"));
            LetMarketingIn(scene.Next<TablesReloadedAction>()).Forget();
        }
        else if (openings.Show("xp") || !isNew) LetMarketingIn(Task.CompletedTask).Forget();
        else Teach(isReplay: false).Forget();
    }

    /// <summary>What marketing shows would cover the tables that open, or the lesson.</summary>
    async Task LetMarketingIn(Task loaded)
    {
        await loaded;
        if (!view.IsOpen) await scene.Next<TableUnlockFinishedAction>();
        marketing.Track("CRM_Ready", new() { ["scene"] = "table_selection" });
    }

    /// <summary>Explains the tables. A player who repeats this lesson doesn't play a match, and goes back to the list of lessons.</summary>
    async Task Teach(bool isReplay)
    {
        onboarding.SetDone(OnboardingFlag.TableStakes);
        var table = isReplay ? null : tables.selectedTableId;
        await view.Teach(table, isReplay, step => tracking.Track($"Table_Tutorial_{step + 1:00}", 2, new()
        {
            ["table_tutorial_version"] = 3,
            ["tutorial_type"] = onboarding.TypeOf(OnboardingFlag.TableStakes),
        }));
        if (isReplay && !view.IsLeft) scenes.Back();
    }
}

/// <summary>The album has ended, so matches no longer bring packs.</summary>
sealed record TableSelectionCollectionEndAction : Action;

sealed class RefreshTablesCommand(TablesView view, TableStakes stakes) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Refresh(stakes.Of(state, view.Mode));
}

sealed class ChangeModeCommand(TablesView view, TableStakes stakes) : ICommand<SelectedGameModeUpdateAction>
{
    public void Execute(AppState state, SelectedGameModeUpdateAction action) =>
        view.TurnTo(action.gameMode, stakes.Of(state, action.gameMode));
}

sealed class TablesView
{
    readonly SceneObject canvas, head;
    readonly ListView<TableStake> list;
    readonly Tabs<GameVariant> tabs;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;
    GameVariant[] modes = [];

    public TablesView(SceneObject canvas, LocalizationService texts, CollectionsStyleService packs, IAssetManager assets,
        IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.texts, this.events) = (canvas, texts, events);
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<TableStake>(_ => new TableTile(this, texts, packs, assets), TableTile.Height, before: 12, after: 16)
            .Fill(0, 152, 0, BottomNavigationView.Height);
        list.Swiped.AddListener(way => ChangeMode(Array.IndexOf(modes, Mode) - way));
        // The bar at the top, behind which the tables scroll.
        canvas.AddBar(Edge.Top, 152);
        canvas.Attach(new BannerPlace(152));
        head = canvas.Add("Modes").Size(TableTile.Width, 48).At(Corner.Top, 0, -88);
        tabs = head.AddTabs<GameVariant>().Fill(0, 0, 60, 0);
        head.AddIconButton("Info").Size(48, 48).At(Corner.Right).OnClick(() => popups.Show(PopupNames.TableInfo));
        tabs.Toggles.onToggleClick.AddListener(clicked => ChangeMode(Array.IndexOf(modes, clicked)));
    }

    /// <summary>The variant whose tables are shown.</summary>
    public GameVariant Mode { get; private set; }

    public void SetModes(GameVariant[] all, GameVariant selected)
    {
        (modes, Mode) = (all, selected);
        foreach (var one in all) tabs.Add($"tableStakes.tab.{(string?)one}", one);
        tabs.Select(selected);
    }

    void ChangeMode(int index)
    {
        if (index >= 0 && index < modes.Length && modes[index] != Mode) events.Enqueue(new SelectedGameModeUpdateAction(modes[index]));
    }

    /// <summary>
    /// Whether the tables and the tabs can be tapped. While the list is scrolling by itself, a tap could hit the wrong table.
    /// </summary>
    public bool IsOpen
    {
        get => list.Object.Touchable;
        set => list.Object.Touchable = tabs.Object.Touchable = value;
    }

    public bool IsLeft => canvas.IsLeft;

    /// <summary>Begins at a table, or at the top of the list and scrolls there.</summary>
    public void Enter(string? table, bool glides)
    {
        if (glides) GlideTo(table).Forget();
        else JumpTo(table);
        // Players who tap "Play" again because nothing has happened yet would pay for whichever table appears under their finger.
        list.Object.IgnoreTaps();
    }

    public void Tell(string text) => canvas.Tell(text);

    public void After(float seconds, System.Action then) => canvas.After(seconds, then);

    public void Show(IEnumerable<TableStake> tables) => list.Show(tables, none: "tables.none");

    /// <summary>Shows the tables as they are now.</summary>
    public void Refresh(IEnumerable<TableStake> tables) => list.Renew(stake => stake.table.id, () => Show(tables));

    /// <summary>Slides in the tables of another variant from the side where its tab is. They can be tapped right away.</summary>
    public void TurnTo(GameVariant next, IEnumerable<TableStake> tables)
    {
        var side = Math.Sign(Array.IndexOf(modes, next) - Array.IndexOf(modes, Mode));
        Mode = next;
        tabs.Select(next);
        list.Stop();
        Show(tables);
        list.PlaySound("swipe");
        list.SlideIn(from: side * 160);
    }

    void JumpTo(string? table)
    {
        if (Find(table) is >= 0 and var index) list.JumpTo(index, 0.5f, 0.5f);
    }

    public Task GlideTo(string? table, float seconds = 0.5f) =>
        Find(table) is >= 0 and var index ? list.GlideTo(index, seconds, 0.5f, 0.5f) : Task.CompletedTask;

    int Find(string? table) => list.Items.ToList().FindIndex(stake => stake.table.id == table);

    public void Choose(TableTile tile)
    {
        var (table, mode) = (tile.Item.table, tile.Item.mode);
        if (!table.IsLocked()) events.Enqueue(new OpenTableAction(table, mode));
        else if (table.ShouldBeUnlocked()) events.Enqueue(new NewTableTappedAction(table));
        else if (tile.Item.price == null) tile.Refuse();
        else
            events.Enqueue(new RequestTablePurchaseAction(
                [.. list.Items.Take(tile.Index + 1).Where(stake => stake.price != null).Select(stake => stake.table)]));
    }

    /// <summary>
    /// Explains the list to players who choose a table for the first time. At first, all tables pass by. The last tap is already on one.
    /// </summary>
    /// <param name="table">The table to point at. Without one, and if it isn't there or open, that is the first open one.</param>
    /// <param name="isReplay">The player is only repeating the lesson, and doesn't choose a table.</param>
    public async Task Teach(string? table, bool isReplay, Action<int> begin)
    {
        await canvas.Stage.NextFrame();
        list.JumpTo(list.Items.Count);
        GlideTo(FindGoal(), seconds: 1.5f).Forget();
        await canvas.Teach(
            [
                Step("Step 01 - Intro"),
                Step("Step 02 - Game Modes", answers: !isReplay) with { About = head, IsChoice = true },
                Step("Step 03 - Tables") with { Find = FindOpen },
                .. isReplay ? [] : new[] { Step("Step 04 - Play", answers: true) with { Find = FindOpen } },
            ], begin);

        LessonStep Step(string name, bool answers = false) => new("tables.lesson", Answers: answers)
        {
            Begun = () => texts.SetLocaleData(LocaleDataKeys.TablesLessonStep, name),
        };

        Row<TableStake>? FindOpen()
        {
            var goal = FindGoal();
            JumpTo(goal);
            return list.RowOf(Find(goal)) is { Item.isOpen: true } row ? row : null;
        }

        // The player may have switched to a variant that lacks the table.
        string? FindGoal() => list.Items.MaxBy(stake => (stake.isOpen, stake.table.id == table))?.table.id;
    }

    /// <summary>Shows how a table opens. Completes at once if the table isn't visible.</summary>
    public async Task Open(string table)
    {
        await GlideTo(table);
        if (Find(table) is not (>= 0 and var index) || list.RowOf(index) is not TableTile tile) return;
        await tile.Open();
        if (tile.Item?.table.id == table) list.Replace(tile.Index, tile.Item with { isOpen = true });
    }
}

partial class LocaleDataKeys { public const string TablesLessonStep = "tableStakes.onboarding.step"; }

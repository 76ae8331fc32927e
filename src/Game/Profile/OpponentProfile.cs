namespace GinRummy.Game;

/// <summary>
/// Another player's profile, over whatever is on the screen. It has the same bars as the screen below, so
/// that it gives nobody a way out of a match.
/// </summary>
sealed class OpponentProfilePopup : PopupScreen<OpponentProfileView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, EnterOpponentProfileCommand>()
        .Add<ProfileDataReadyAction, ProfileDataReducer, ShowProfileDataCommand>()
        .AddCommand<ProfileDataFailedAction, ShowProfileDataCommand>()
        .MapItems()
        .MapSocial()
        .AddCommand<LoadClubMembersAction, WaitForClubCommand>()
        .AddCommand<ClubRequestFailedAction, WaitForClubCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar("opponentProfile");
        bindings.Single<ProfileContent>();
        bindings.Single(screen => screen.Resolve<OpponentProfileView>().List);
    }
}

sealed class OpponentProfileView
{
    readonly SceneObject canvas;
    readonly IEventStreamDispatcher events;
    readonly ClubsWait wait;

    public OpponentProfileView(SceneObject canvas, LocalizationService texts, InventoryService inventory, IAssetManager assets,
        IEventStreamDispatcher events)
    {
        (this.canvas, this.events) = (canvas, events);
        canvas.AddBackdrop(Look.Night).Object.Attach<TouchBlocker>();
        List = new(canvas, texts, inventory, assets, events);
        List.Object.Fill(20, TopMenuBarView.Height, 20, BottomNavigationView.Height);
        wait = canvas.AddClubsWait();
    }

    public ProfileList List { get; }

    /// <summary>The player's club is being loaded, and nothing else can be tapped.</summary>
    public bool IsHeld { set => wait.Hidden(!value); }

    /// <summary>Replaces both bars with a way back.</summary>
    public void HideBars()
    {
        canvas.Child("Top bar")!.Active = canvas.Child("Bottom bar")!.Active = false;
        canvas.AddHeader("profile.title").OnClick(() => events.Enqueue(new BackButtonAction()));
        List.Object.Fill(20, TopMenuBarView.Height, 20, 0);
    }
}

sealed class EnterOpponentProfileCommand(
    OpponentProfileView view, TopMenuBarView topBar, RequestPlayerProfileProcess profile, LocalizationService texts,
    ITrackingService tracking, Stage stage)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        topBar.Setup();
        // Until the profile is here, the heading mustn't be about the last one.
        texts.Describe(new ProfileCardViewData());
        if (stage.Scenes[state.currentScene ?? ""]?.Canvas.Child("Bottom bar") == null) view.HideBars();
        view.List.ShowLoading();
        profile.Execute(state.playerIdForProfile!).Forget();
        tracking.Track("Enter_Profile", 1, new() { ["own_profile"] = false });
    }
}

/// <summary>Shows that the club is coming, unless the player has yet to reach the level for clubs.</summary>
sealed class WaitForClubCommand(OpponentProfileView view) : ICommand<LoadClubMembersAction>, ICommand<ClubRequestFailedAction>
{
    public void Execute(AppState state, LoadClubMembersAction action) => view.IsHeld = state.ClubsLevel() == null;
    public void Execute(AppState state, ClubRequestFailedAction action) => view.IsHeld = false;
}

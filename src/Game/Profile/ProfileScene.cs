namespace GinRummy.Game;

/// <summary>The player's own profile, and the place to change it.</summary>
sealed class ProfileScene : SceneScreen<ProfileView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, OwnProfileReducer, EnterProfileCommand>()
        .AddCommand<SceneReadyAction, RememberLeagueCommand>()
        .Add<ProfileDataReadyAction, ProfileDataReducer, ShowProfileDataCommand>()
        .AddCommand<ProfileDataFailedAction, ShowProfileDataCommand>()
        .AddCommand<UserDataTakenAction, RenewProfileCommand>()
        .AddCommand<ClubsChangedAction, RenewProfileCommand>()
        .AddCommand<ProfileCardClickAction, EditProfileCommand>()
        .AddCommand<ProfileCardClickAction, RenewProfileCommand>()
        .AddCommand<PlayerEditingCancelAction, EditProfileCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, EditProfileCommand>()
        .AddCommand<SaveProfileToBackendAction, SaveProfileCommand>()
        .AddCommand<ProfileSavedAction, ShowSavedProfileCommand>()
        .AddCommand<ProfilePlayerIdClickedAction, CopyPlayerIdCommand>()
        .MapItems()
        .AddCommand<BackButtonAction, ProfileBackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar("playerProfile");
        bindings.Single<AccountOffer>();
        bindings.Single<ProfileContent>();
        bindings.Single(screen => screen.Resolve<ProfileView>().List);
    }
}

sealed class OwnProfileReducer : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action) => state with { playerIdForProfile = state.userProfile?.serverUserId };
}

sealed class EnterProfileCommand(ProfileList list, RequestPlayerProfileProcess profile, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        list.ShowLoading();
        profile.Execute(state.playerIdForProfile!).Forget();
        tracking.Track("Enter_Profile", 1, new() { ["own_profile"] = true });
    }
}

/// <summary>
/// After a night, for example, the player may have another place in the league. And whoever edits their profile may have done so in another
/// window since it was loaded, which this one mustn't undo.
/// </summary>
sealed class RenewProfileCommand(RequestPlayerProfileProcess profile) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => profile.Execute(state.userProfile!.serverUserId!).Forget();
}

sealed class ProfileView
{
    public ProfileView(
        SceneObject canvas, AccountOffer account, LocalizationService texts, InventoryService inventory, IAssetManager assets,
        IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        List = new(canvas, texts, inventory, assets, events);
        List.Object.Fill(20, TopMenuBarView.Height, 20, BottomNavigationView.Height);
        Editor = new(
            canvas.Add("Editor").Fill(20, TopMenuBarView.Height, 20, BottomNavigationView.Height), texts, inventory, events, account);
        IsEditing = false;
    }

    public ProfileList List { get; }
    public ProfileEditor Editor { get; }

    public bool IsEditing
    {
        get => Editor.Object.Active;
        set => (Editor.Object.Active, List.Object.Active) = (value, !value);
    }
}

sealed class CopyPlayerIdCommand(ProfileView view, Stage stage) : ICommand<ProfilePlayerIdClickedAction>
{
    public void Execute(AppState state, ProfilePlayerIdClickedAction action)
    {
        stage.Window.Clipboard = state.userProfile?.serverUserId ?? "";
        view.List.Object.Tell("profile.copied");
    }
}

/// <summary>From the editor back to the profile, and from there to where the player came from.</summary>
sealed class ProfileBackCommand(ProfileView view, SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!state.online) return;
        if (view.IsEditing) view.IsEditing = false;
        else scenes.Back();
    }
}

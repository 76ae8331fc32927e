namespace GinRummy.Game;

static class ProfileInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<ProfileService>();
        bindings.Single<PlayerStatisticsService>();
        bindings.Single<RequestPlayerProfileProcess>();
        bindings.Transient<ProfileButton>();
        bindings.Screen<ProfileScene>(SceneNames.PlayerProfile, SceneKind.OpensByName);
        bindings.Screen<OpponentProfilePopup>(PopupNames.OpponentProfile);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, ProfileReducer, ShowPlayerNameCommand>()
        .AddCommand<UserDataTakenAction, FollowProfileAvatarCommand>()
        .AddCommand<UserDataReadyAction, KeepStatisticsCommand>()
        .AddCommand<ProfileDataReadyAction, KeepStatisticsCommand>()
        .Add<ShowProfileAction, ShowProfileReducer, ShowProfileCommand>();
}

sealed class ProfileReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) => state with
    {
        userProfile = new(action.userData.userId, action.userData.profile)
        {
            customerServiceUserCategories = action.userData.customerServiceUserCategories,
        },
    };
}

sealed class ShowPlayerNameCommand(LocalizationService texts) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) =>
        texts.SetLocaleData(LocaleDataKeys.PlayerName, state.userProfile!.name ?? texts.LocalizeString("guest"));
}

partial class LocaleDataKeys { public const string PlayerName = "playerName"; }

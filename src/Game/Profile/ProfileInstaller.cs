namespace GinRummy.Game;

static class ProfileInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single(_ => ConfigFiles.Read<ProfileConfig>(nameof(ProfileConfig)));
        bindings.Single<ProfileService>();
        bindings.Single<PlayerStatisticsService>();
        bindings.Single<PlayerAchievementService>();
        bindings.Single<RequestPlayerProfileProcess>();
        bindings.Single<SaveProfileProcess>();
        bindings.Transient<ProfileButton>();
        bindings.Screen<ProfileScene>(SceneNames.PlayerProfile, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<OpponentProfilePopup>(PopupNames.OpponentProfile);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<UserDataReadyAction, ProfileReducer>()
        .Add<ProfileSavedAction, ProfileReducer, ShowPlayerNameCommand>()
        .AddCommand<UserDataTakenAction, ShowPlayerNameCommand>()
        .AddCommand<UserDataTakenAction, FollowProfileAvatarCommand>()
        .AddCommand<UserDataReadyAction, KeepStatisticsCommand>()
        .AddCommand<UserDataReadyAction, KeepAchievementsCommand>()
        .AddCommand<ProfileDataReadyAction, KeepStatisticsCommand>()
        .AddReducer<ActivateInventoryItemAction, ActiveFaceReducer>()
        .AddCommand<UpdateInventoryAction, FindLinkedFaceCommand>()
        .Add<ShowProfileAction, ShowProfileReducer, ShowProfileCommand>();
}

sealed class ProfileReducer : IReducer<UserDataReadyAction>, IReducer<ProfileSavedAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) => state with
    {
        userProfile = new(action.userData.userId, action.userData.profile)
        {
            customerServiceUserCategories = action.userData.customerServiceUserCategories,
        },
    };

    public AppState Reduce(AppState state, ProfileSavedAction action)
    {
        var (player, name) = (state.userProfile ??= new(), action.name is "" ? null : action.name);
        if (name != null && !action.IsRefused(before: player.name)) player.shouldUpdateProfile = false;
        (player.name, player.avatarUrl) = (name, action.avatarUrl);
        return state;
    }
}

sealed class ShowPlayerNameCommand(LocalizationService texts, OnboardingService onboarding) : ICommand<Action>
{
    /// <summary>The search for their first opponent calls newcomers "You". They stay that until they get home or choose a name.</summary>
    public void Execute(AppState state, Action action)
    {
        if (action is ProfileSavedAction || !onboarding.IsFtueActive())
            texts.SetLocaleData(LocaleDataKeys.PlayerName, texts.NameOf(state.userProfile?.name));
    }
}

partial class LocaleDataKeys { public const string PlayerName = "playerName"; }

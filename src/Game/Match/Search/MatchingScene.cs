namespace GinRummy.Game;

/// <summary>Finds an opponent for the chosen table, or waits for the invited friend.</summary>
sealed class MatchingScene : SceneScreen<MatchingView>
{
    protected override void Install(Bindings bindings)
    {
        bindings.Single<MatchingPresenter>();
        bindings.Single(scene => scene.Resolve<MatchingView>().Table);
    }

    protected override void Map(DispatcherConfig config)
    {
        MapSearch(config);
        MapFailures(config);
    }

    static void MapSearch(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, FurnishTableCommand>()
        .AddCommand<SceneReadyAction, LoadStickersCommand>()
        .Add<SceneReadyAction, SearchReducer, EnterMatchingCommand>()
        .AddCommand<PlayButtonClickedAction, ShowInterstitialCommand>()
        .Add<ContinueMatchingAction, SearchReducer, StartSearchCommand>()
        .AddCommand<StartChallengeTriggeredAction, StartSearchCommand>()
        .AddCommand<ChallengeJoinTriggeredAction, StartSearchCommand>()
        .AddCommand<LobbyTableCreatedAction, OpponentFoundCommand>()
        .AddCommand<UserProfileLoadedAction, OpponentFoundCommand>()
        .AddCommand<LobbyStartGameAction, OpponentFoundCommand>()
        .AddCommand<LoadIngameAction, LoadIngameCommand>()
        .AddReducer<SceneRemoveAction, SearchReducer>();

    static void MapFailures(DispatcherConfig config) => config
        .AddCommand<LobbyErrorAction, OnLobbyErrorCommand>()
        .AddCommand<LobbyDirectChallengeCanceledAction, OnLobbyErrorCommand>()
        .AddCommand<LobbyTableRemovedAction, OnLobbyErrorCommand>()
        .AddCommand<LobbyKickAction, OnLobbyErrorCommand>()
        .Add<OfflineAction, SearchFailedReducer, EndSearchCommand>()
        .Add<EnterBackgroundAction, SearchFailedReducer, EndSearchCommand>()
        .Add<LobbyConnectionErrorAction, SearchFailedReducer, EndSearchCommand>()
        .Add<GenericMatchmakingErrorAction, SearchFailedReducer, EndSearchCommand>()
        .AddCommand<GenericMatchmakingErrorConfirmedAction, LeaveMatchingCommand>()
        .AddCommand<AbortMatchingAction, LeaveMatchingCommand>()
        .AddCommand<BackButtonAction, LeaveMatchingCommand>()
        .AddCommand<SceneRemoveAction, LeaveMatchingCommand>();
}

partial class SceneNames
{
    public const string Matchmaking = "Matching_4";
}

namespace GinRummy.Game;

static class MatchInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<TablesService>();
        bindings.Single<LobbyService>();
        bindings.Push("availableResults", push => new GameResultAvailableAction(push.Text("competitionId")));
        bindings.Template("StickerWords", StickerArt.Words);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, MatchSettingsReducer>()
        .Add<UserDataReadyAction, TableSelectionReducer, SetTablesCommand>()
        .AddReducer<LobbyTableCreatedAction, GameStateReducer>()
        .AddReducer<LobbyStartGameAction, GameStateReducer>()
        .Add<GameResultReadyAction, GameResultReadyReducer, UpdateTablesCommand>()
        .AddReducer<GameResultErrorAction, GameResultErrorReducer>()
        .AddCommand<ShowGenericErrorAction, SetMatchTypeCommand>()
        .AddCommand<OpponentNotConnectedConfirmedAction, HandleOpponentNotConnectedCommand>();
}

partial class LocaleDataKeys
{
    public const string
        OpponentName = "opponentName",
        PlayerScore = "playerScore",
        OpponentScore = "opponentScore",
        TargetScore = "targetScore",
        Deadwood = "deadwood",
        MatchType = "matchType",
        AutoRefundsForGamesDisabled = "autoRefundsForGamesDisabled";
}

partial class SceneNames
{
    public const string Matchmaking = "Matching_4";
}

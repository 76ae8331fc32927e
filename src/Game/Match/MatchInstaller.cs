namespace GinRummy.Game;

static class MatchInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<LobbyService>();
        bindings.Single<RequestGameResultProcess>();
        bindings.Screen<MatchingScene>(SceneNames.Matchmaking, SceneKind.MindsNetwork);
        bindings.Screen<NoOpponentFoundPopup>(PopupNames.NoOpponentFound);
        bindings.Screen<ChallengeDeclinedPopup>(PopupNames.ChallengeDeclined);
        bindings.Push("availableResults", push => new GameResultAvailableAction(push.Text("competitionId")));
        bindings.Template("StickerWords", StickerArt.Words);
        foreach (var scene in SceneNames.Gameplay) bindings.Screen<GameScene>(scene, SceneKind.GamePlay | SceneKind.MindsNetwork);
        bindings.Screen<LeaveGamePopup>(PopupNames.LeaveGame);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, MatchSettingsReducer>()
        .AddReducer<UserDataReadyAction, StickerLimitReducer>()
        .AddReducer<LobbyTableCreatedAction, GameStateReducer>()
        .AddReducer<LobbyStartGameAction, GameStateReducer>()
        .AddReducer<UserProfileLoadedAction, OpponentProfileLoadedReducer>()
        .AddCommand<GameResultAvailableAction, RequestGameResultCommand>()
        .AddReducer<GameResultReadyAction, GameResultReadyReducer>()
        .AddCommand<UpdateCurrentSceneAction, PlayMenuMusicCommand>()
        .AddCommand<ShowGenericErrorAction, SetMatchTypeCommand>()
        .Add<OpponentNotConnectedConfirmedAction, OpponentNotConnectedReducer, HandleOpponentNotConnectedCommand>();
}

partial class LocaleDataKeys
{
    public const string
        MatchVariant = "gameMode",
        OpponentName = "opponentName",
        PlayerScore = "playerScore",
        OpponentScore = "opponentScore",
        TargetScore = "targetScore",
        RoundBonus = "roundBonus",
        GinBonus = "ginBonus",
        BigGinBonus = "bigGinBonus",
        UndercutBonus = "undercutBonus",
        Deadwood = "deadwood",
        MatchType = "matchType",
        MatchStreak = "matchStreak",
        HasOpponentTimedOut = "hasOpponentTimedOut",
        HasMatchBegun = "hasMatchBegun",
        IsInFirstRound = "isInFirstRound",
        TrophiesAtStake = "trophiesAtStake",
        IsEntryAtStake = "isEntryAtStake",
        IsChallenge = "isChallenge",
        IsChallengeHost = "isChallengeHost",
        IsSpecialEvent = "isSpecialEvent",
        ChallengeCanceled = "challengeCanceled",
        AutoRefundsForGamesDisabled = "autoRefundsForGamesDisabled";
}

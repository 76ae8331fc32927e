namespace GinRummy.Game;

/// <summary>The player has made all choices and wants to play.</summary>
sealed record PlayButtonClickedAction : Action;

/// <summary>Searches for an opponent, for the first time or again after nobody was found.</summary>
sealed record ContinueMatchingAction : Action;

/// <summary>Invites a friend, who has already been set as the opponent of the next match.</summary>
sealed record StartChallengeTriggeredAction : Action;

/// <summary>Accepts a friend's invitation.</summary>
sealed record ChallengeJoinTriggeredAction : Action;

/// <summary>The players have seen each other, and the table may open.</summary>
sealed record LoadIngameAction : Action;

partial struct AppState
{
    /// <summary>The last search ended without a match. If the lobby names a table after that, it isn't opened.</summary>
    public bool searchFailed;

    /// <summary>The player has made all choices, and waits for an opponent.</summary>
    public bool isSearching;
}

sealed class SearchReducer : IReducer<SceneReadyAction>, IReducer<ContinueMatchingAction>, IReducer<SceneRemoveAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action) =>
        state with { searchFailed = false, isSearching = state.match.isChallenge };

    public AppState Reduce(AppState state, ContinueMatchingAction action)
    {
        (state.gameState.opponentId, state.gameState.opponentProfile) = (null, null);
        return state with { searchFailed = false, isSearching = true };
    }

    public AppState Reduce(AppState state, SceneRemoveAction action) => state with { isSearching = false };
}

/// <summary>
/// Shows the players that are known so far. After the choice of a table, the player starts the search; else it begins at once.
/// </summary>
sealed class EnterMatchingCommand(
    MatchingView view, MatchingPresenter presenter, TablesService tables, LocalizationService texts, IEventStreamDispatcher events,
    Stage stage) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        presenter.ShowPlayer(state);
        tables.Describe(state.match.table, texts);
        if (state.match.isChallenge)
        {
            presenter.ShowOpponent(state);
            events.Enqueue(state.match.isHost ? new StartChallengeTriggeredAction() : new ChallengeJoinTriggeredAction());
        }
        else if (!Offer(state)) events.Enqueue(new ContinueMatchingAction());
        view.Start();
        // Get ready now for the cards, because the table deals as soon as it opens.
        CardPictures.Load(stage).Forget();
        Protocol.Prepare().Forget();
    }

    /// <summary>Lets the player start the search, unless all has been chosen before.</summary>
    /// <returns>Whether the search waits for the player.</returns>
    bool Offer(AppState state)
    {
        if (state.match.IsFirst) view.ShowHost();
        if (state.match.skipsBoosters) return false;
        view.Offer();
        return true;
    }
}

sealed class StartSearchCommand(
    MatchingView view, LobbyService lobby, TablesService tables, SubscriptionService subscriptions, LocalizationService texts,
    IPopupService popups)
    : ICommand<ContinueMatchingAction>, ICommand<StartChallengeTriggeredAction>, ICommand<ChallengeJoinTriggeredAction>
{
    public void Execute(AppState state, ContinueMatchingAction action)
    {
        popups.Close(PopupNames.NoOpponentFound);
        texts.SetLocaleData(LocaleDataKeys.OpponentName, "");
        view.StartSearch();
        lobby.RequestAutomatch(AutoMatchParameter.Of(state, tables, subscriptions.Active?.config?.id));
    }

    public void Execute(AppState state, StartChallengeTriggeredAction action)
    {
        view.StartChallenge();
        var isRematch = state.match.startedFrom == ResultFlowMatchType.ResultFlowRematch;
        lobby.RequestDirectChallenge(state.match.variant, state.gameState.opponentId, isRematch,
            isRematch ? state.match.startedFrom : ResultFlowMatchType.NewMatch);
    }

    public void Execute(AppState state, ChallengeJoinTriggeredAction action)
    {
        view.StartChallenge();
        lobby.JoinDirectChallenge(state.match.challengeId);
    }
}

/// <summary>Introduces the opponent, and takes both players to the table when it is ready.</summary>
sealed class OpponentFoundCommand(
    MatchingView view, MatchingPresenter presenter, ProfileService profiles, LobbyService lobby, LocalizationService texts)
    : ICommand<LobbyTableCreatedAction>, ICommand<UserProfileLoadedAction>, ICommand<LobbyStartGameAction>
{
    public void Execute(AppState state, LobbyTableCreatedAction action)
    {
        view.KeepPlayer();
        texts.Describe(state.match.variant);
        if (state.gameState.opponentId is { } opponent) profiles.LoadUserWithAction(opponent).Forget();
    }

    public void Execute(AppState state, UserProfileLoadedAction action)
    {
        if (!state.gameState.IsAgainst(action.profile)) return;
        presenter.ShowOpponent(state);
        view.Introduce();
    }

    public void Execute(AppState state, LobbyStartGameAction action)
    {
        lobby.Disconnect();
        // If the opponent's profile didn't arrive, they are shown as a guest.
        if (state.gameState.opponentProfile == null) presenter.ShowOpponent(state);
        view.Introduce();
        view.GoToTable();
    }
}

sealed class LoadIngameCommand(SceneService scenes, TablesService tables) : ICommand<LoadIngameAction>
{
    public void Execute(AppState state, LoadIngameAction action)
    {
        if (!state.searchFailed) scenes.Open(SceneNames.GetGameplayScene(tables.GetTier(state.match)), addToHistory: false);
    }
}

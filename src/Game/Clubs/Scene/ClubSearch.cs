namespace GinRummy.Game;

/// <summary>The text in the search field has changed. Nothing is searched yet.</summary>
sealed record SearchClubInputChangedAction(string searchString) : Action;

sealed record SearchClubAction(string searchString) : Action;

/// <summary>The search has ended, perhaps without finding a club.</summary>
sealed record ClubSearchResultUpdateAction : Action;

sealed record ClubSearchFailedAction(string errorCode) : Action;

sealed class SearchTextReducer : IReducer<SearchClubInputChangedAction>, IReducer<SearchClubAction>
{
    public AppState Reduce(AppState state, SearchClubInputChangedAction action)
    {
        state.clubsSceneData.currentSearchClubInputText = action.searchString;
        if (string.IsNullOrWhiteSpace(action.searchString)) state.clubsSceneData.searchedClubs = null;
        return state;
    }

    public AppState Reduce(AppState state, SearchClubAction action)
    {
        state.clubsSceneData.currentSearchClubInputText = state.clubsSceneData.searchedClubs = action.searchString;
        return state;
    }
}

/// <summary>When the field is emptied, the suggestions come back.</summary>
sealed class SearchClubInputChangedCommand(ClubsView view) : ICommand<SearchClubInputChangedAction>
{
    public void Execute(AppState state, SearchClubInputChangedAction action)
    {
        if (string.IsNullOrWhiteSpace(action.searchString)) view.ShowFound(state);
    }
}

sealed class SearchClubCommand(ClubsView view, ClubsService clubs, IEventStreamDispatcher events) : ICommand<SearchClubAction>
{
    public void Execute(AppState state, SearchClubAction action) => Search(action.searchString).Forget();

    async Task Search(string text)
    {
        view.Hold(isSearching: true);
        Action outcome = new ClubSearchResultUpdateAction();
        try { await clubs.ClubSearchRequest(text); }
        catch (ClubsException error) { outcome = new ClubSearchFailedAction(error.Message); }
        // Whoever has left isn't told of a failure. If they are back from a club by now, the page shows them how the search has ended.
        events.Enqueue(view.IsLeft ? new ClubsChangedAction() : outcome);
    }
}

sealed class ClubSearchFailedCommand(LocalizationService texts, IEventStreamDispatcher events) : ICommand<ClubSearchFailedAction>
{
    public void Execute(AppState state, ClubSearchFailedAction action) => events.Enqueue(new ShowGenericMessageAction(
        GenericMessagePopupData.Read(texts, "clubs.search.club.popup.failed", new ClubSearchResultUpdateAction())));
}

sealed class ShowFoundClubsCommand(ClubsView view) : ICommand<ClubSearchResultUpdateAction>
{
    public void Execute(AppState state, ClubSearchResultUpdateAction action)
    {
        view.Release();
        view.ShowFound(state);
    }
}

namespace GinRummy.Game;

/// <summary>Everything that a player's page shows has been loaded.</summary>
sealed record ProfileDataReadyAction(LoadPlayerProfileResponseUser data) : Action;

sealed record ProfileDataFailedAction(string playerId) : Action;

/// <summary>Loads what a player's page shows.</summary>
sealed class RequestPlayerProfileProcess(ProfileService profiles, IEventStreamDispatcher events)
{
    public async Task Execute(string playerId)
    {
        try { events.Enqueue(new ProfileDataReadyAction(await profiles.LoadUserProfile(playerId))); }
        catch (ResponseException error)
        {
            Log.Warn($"Failed to load profile for player {playerId}: {error.Message}");
            events.Enqueue(new ProfileDataFailedAction(playerId));
        }
    }
}

partial struct AppState
{
    /// <summary>The player whose page is open, as they were when it was filled.</summary>
    public LoadPlayerProfileResponseUser? lastLoadedProfileUserData;
}

sealed class ProfileDataReducer : IReducer<ProfileDataReadyAction>
{
    /// <summary>A late answer about somebody else doesn't count, or the buttons of this page would be about them.</summary>
    public AppState Reduce(AppState state, ProfileDataReadyAction action) =>
        action.data.userId == state.playerIdForProfile ? state with { lastLoadedProfileUserData = action.data } : state;
}

/// <summary>Fills the page that is open. A late answer may be about a different player.</summary>
sealed class ShowProfileDataCommand(ProfileList list, ProfileContent content, RequestPlayerProfileProcess profile)
    : ICommand<ProfileDataReadyAction>, ICommand<ProfileDataFailedAction>
{
    public void Execute(AppState state, ProfileDataReadyAction action)
    {
        if (action.data.userId == state.playerIdForProfile) list.Show(content.Cells(state, action.data));
    }

    public void Execute(AppState state, ProfileDataFailedAction action)
    {
        if (action.playerId == state.playerIdForProfile) list.ShowFailed(Retry);

        void Retry()
        {
            list.ShowLoading();
            profile.Execute(action.playerId).Forget();
        }
    }
}

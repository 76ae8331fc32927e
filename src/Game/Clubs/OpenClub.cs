namespace GinRummy.Game;

partial class SceneNames { public const string ClubProfile = "ClubProfile"; }

/// <summary>The player wants to see a club. This opens it from wherever it is shown.</summary>
sealed record LoadClubMembersAction(string clubId) : Action;

sealed record ClubRequestFailedAction(string clubId, string errorCode) : Action;

sealed class LoadClubMembersReducer : IReducer<LoadClubMembersAction>
{
    public AppState Reduce(AppState state, LoadClubMembersAction action)
    {
        state.clubsSceneData.selectedClubProfileId = action.clubId;
        return state;
    }
}

sealed class LoadClubMembersCommand(
    ClubsService clubs, SceneService scenes, IPopupService popups, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<LoadClubMembersAction>
{
    public void Execute(AppState state, LoadClubMembersAction action)
    {
        if (state.ClubsLevel() is { } level) events.Enqueue(texts.TellLocked(level));
        // The player's own club is already loaded, and the page of a club loads other clubs itself.
        else if (clubs.IsOwnClubId(action.clubId) || state.currentScene == SceneNames.ClubProfile)
            scenes.Open(SceneNames.ClubProfile);
        else Load(action.clubId).Forget();
    }

    async Task Load(string clubId)
    {
        var (scene, isOnProfile) = (scenes.currentSceneName, popups.IsVisible(PopupNames.OpponentProfile));
        try
        {
            await clubs.ClubRequest(clubId);
            // The player may have moved on in the meantime, or have closed the profile that leads to the club.
            if (scenes.currentSceneName == scene && (!isOnProfile || popups.IsVisible(PopupNames.OpponentProfile)))
                scenes.Open(SceneNames.ClubProfile);
        }
        catch (ClubsException error) { events.Enqueue(new ClubRequestFailedAction(clubId, error.Message)); }
    }
}

sealed class ClubRequestFailedCommand(ClubTrouble trouble) : ICommand<ClubRequestFailedAction>
{
    public void Execute(AppState state, ClubRequestFailedAction action) => trouble.Tell(state,
        action.errorCode == ClubsResultCode.ClubDoesNotExist ? AppError.ClubDoesNotExist : AppError.LoadingClubMembersFailed);
}

static class ClubLock
{
    /// <summary>The level that unlocks the clubs; null: they are unlocked already.</summary>
    public static int? ClubsLevel(this AppState state) => state.features?.Find(feature => feature.item == "clubs")?.level;

    public static ShowGenericMessageAction TellLocked(this LocalizationService texts, int level)
    {
        texts.SetLocaleData(LocaleDataKeys.ClubsLevel, level);
        return new(GenericMessagePopupData.Read(texts, "clubs.popup.featureLocked"));
    }
}

partial class LocaleDataKeys { public const string ClubsLevel = "clubs.levelToUnlockFeature"; }

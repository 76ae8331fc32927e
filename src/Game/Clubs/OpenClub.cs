namespace GinRummy.Game;

partial class SceneNames { public const string ClubProfile = "ClubProfile"; }

/// <summary>The player wants to see a club. This opens it from wherever it is shown.</summary>
sealed record LoadClubMembersAction(string clubId) : Action;

sealed record ClubRequestFailedAction(string errorCode) : Action;

sealed class LoadClubMembersReducer : IReducer<LoadClubMembersAction>
{
    public AppState Reduce(AppState state, LoadClubMembersAction action)
    {
        state.clubsSceneData.selectedClubProfileId = action.clubId;
        return state;
    }
}

sealed class LoadClubMembersCommand(
    ClubsService clubs, SceneService scenes, Stage stage, LocalizationService texts, IEventStreamDispatcher events)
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

    /// <summary>Players who have gone on in the meantime aren't led to the club, and needn't know if it couldn't be loaded.</summary>
    async Task Load(string clubId)
    {
        var wishedFrom = stage.Scenes[PopupNames.OpponentProfile] ?? stage.Scenes[scenes.currentSceneName!];
        try
        {
            var club = await clubs.ClubRequest(clubId);
            if (wishedFrom?.IsLeft == true) return;
            clubs.ViewedClub = club;
            scenes.Open(SceneNames.ClubProfile);
        }
        catch (ClubsException error)
        {
            if (wishedFrom?.IsLeft != true) events.Enqueue(new ClubRequestFailedAction(error.Message));
        }
    }
}

sealed class ClubRequestFailedCommand(IEventStreamDispatcher events) : ICommand<ClubRequestFailedAction>
{
    public void Execute(AppState state, ClubRequestFailedAction action) => events.Enqueue(new ShowGenericErrorAction(
        action.errorCode == ClubsResultCode.ClubDoesNotExist ? AppError.ClubDoesNotExist : AppError.LoadingClubMembersFailed));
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

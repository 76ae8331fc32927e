namespace GinRummy.Game;

/// <summary>The player's level, and what it opens.</summary>
static class ExperienceInstaller
{
    public static void Install(Bindings bindings) => bindings.Map(Map);

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, ExperienceReducer, ShowExperienceCommand>()
        .AddCommand<UserDataReadyAction, TrackUnlockedFeaturesCommand>()
        .AddReducer<LobbyStartGameAction, ExperienceReducer>()
        .Add<GameResultReadyAction, ExperienceReducer, ShowExperienceCommand>()
        .AddCommand<GameResultReadyAction, ReloadAfterLevelUpCommand>();
}

sealed class ExperienceReducer : IReducer<UserDataReadyAction>, IReducer<LobbyStartGameAction>, IReducer<GameResultReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var xp = action.userData.xp;
        state.currentUserXpData = XpDataModel.UpdateModel(state.currentUserXpData, xp?.status) ?? new();
        state.features = xp?.requirements?.features;
        var known = state.openFeatures ?? [];
        state.openFeatures = xp?.unlockedFeatures ?? known;
        state.unlockedFeatures = [.. state.openFeatures.Except(known)];
        state.doubleUp = DoubleUpModel.ReadDoubleUpModel(xp);
        state.booster =
            BoosterModel.ReadBoosterModel(xp, action.userData.inbox.Exists(message => message.messageId == "xp:unlock:feature:booster"));
        if (xp != null) state.leaguesXp = LeagueXpModel.ReadLeagueXpModel(xp);
        return state;
    }

    public AppState Reduce(AppState state, LobbyStartGameAction action) => state with { xpBeforeMatch = state.currentUserXpData };

    /// <summary>The match may have opened something; if so, the player has a message about it.</summary>
    public AppState Reduce(AppState state, GameResultReadyAction action)
    {
        var result = action.gameResult;
        state.previousUserXpData = state.xpBeforeMatch ?? state.currentUserXpData;
        state.currentUserXpData = XpDataModel.UpdateModel(state.currentUserXpData, result.gameOutcomes?.xpOutcome?.status);
        // This may have been the result of the match before.
        state.xpBeforeMatch = state.currentUserXpData;
        if (IsNew("leagues")) state.leaguesXp = default;
        if (result.xp?.requirements == null) return state;
        state.doubleUp = DoubleUpModel.ReadDoubleUpModel(result.xp);
        var booster = BoosterModel.ReadBoosterModel(result.xp, IsNew("booster"));
        state.booster = booster.unlockLevel > 0 ? booster : booster with { unlockLevel = state.booster?.unlockLevel ?? 0 };
        return state;

        bool IsNew(string feature) => result.inbox.Exists(message => message.messageId == $"xp:unlock:feature:{feature}");
    }
}

sealed class ShowExperienceCommand(LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        texts.SetLocaleData(LocaleDataKeys.PlayerXpLevel, state.currentUserXpData!.currentXpLevel);
        texts.SetLocaleData(LocaleDataKeys.BoosterUnlocked, state.booster!.isUnlocked);
        texts.SetLocaleData(LocaleDataKeys.BoosterUnlockLevel, state.booster.unlockLevel);
    }
}

/// <summary>
/// Reloads the player's document, because a new level opens features and offers. This doesn't wait for the player to see the result: they
/// may leave the match or the result early, and have reached the level all the same.
/// </summary>
sealed class ReloadAfterLevelUpCommand(LoadUserDataProcess userData) : ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (state.currentUserXpData?.currentXpLevel > state.previousUserXpData?.currentXpLevel) userData.Reload().Forget();
    }
}

sealed class TrackUnlockedFeaturesCommand(ITrackingService tracking, LeanplumService marketing, IPopupService popups)
    : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        // At the start, the game doesn't know yet what was open before.
        if (state.IsStarting) return;
        var reason = popups.IsVisible(PopupNames.Subscription) ? "subscription" : "xp";
        foreach (var feature in state.unlockedFeatures!) tracking.TrackUnlock(marketing, feature, reason);
    }
}

static class UnlockTracking
{
    /// <summary>Reports that the player can use something from now on.</summary>
    /// <param name="reason">"xp" for a new level, "subscription" or "direct_purchase".</param>
    public static void TrackUnlock(this ITrackingService tracking, LeanplumService marketing, string content, string reason = "xp")
    {
        var parameters = new Dictionary<string, object?> { ["content"] = content, ["unlock_reason"] = reason };
        tracking.Track("Unlock_Content", 2, parameters);
        marketing.Track("Unlock_Content", parameters);
    }
}

partial class LocaleDataKeys
{
    public const string PlayerXpLevel = "playerXpLevel", BoosterUnlocked = "boosterUnlocked";
}

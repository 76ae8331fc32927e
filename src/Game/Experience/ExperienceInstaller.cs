namespace GinRummy.Game;

/// <summary>The player's level, and what it opens.</summary>
static class ExperienceInstaller
{
    public static void Install(Bindings bindings) => bindings.Map(Map);

    static void Map(DispatcherConfig app) => app.Add<UserDataReadyAction, ExperienceReducer, ShowExperienceCommand>();
}

sealed class ExperienceReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var xp = action.userData.xp;
        state.currentUserXpData = XpDataModel.UpdateModel(state.currentUserXpData, xp?.status) ?? new();
        state.features = xp?.requirements?.features;
        state.unlockedFeatures = xp?.unlockedFeatures.Except(state.unlockedFeatures ?? []).ToArray();
        state.doubleUp = DoubleUpModel.ReadDoubleUpModel(xp);
        state.booster = BoosterModel.ReadBoosterModel(xp, action.userData.inbox.Exists(message => message.messageId == "xp:unlock:feature:booster"));
        if (xp != null) state.leaguesXp = LeagueXpModel.ReadLeagueXpModel(xp);
        return state;
    }
}

sealed class ShowExperienceCommand(LocalizationService texts) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.PlayerXpLevel, state.currentUserXpData!.currentXpLevel);
        texts.SetLocaleData(LocaleDataKeys.BoosterUnlocked, state.booster!.isUnlocked);
    }
}

partial class LocaleDataKeys
{
    public const string PlayerXpLevel = "playerXpLevel", BoosterUnlocked = "boosterUnlocked";
}

namespace GinRummy.Game;

partial struct AppState
{
    /// <summary>Whether home shows the missions at all.</summary>
    public readonly bool HasMissions => featureFlags?.Contains("FEATURE_MISSIONS_ENABLED") == true;
}

/// <summary>Leads to the missions, and counts the rewards that wait there.</summary>
sealed class MissionsShortcut(MissionService missions, InboxService inbox, LocalizationService texts) : IHomeShortcut
{
    public string Name => "Missions";

    public HomeItem? Find(AppState state)
    {
        if (!state.HasMissions || missions.data is not { } data) return null;
        texts.SetLocaleData(LocaleDataKeys.MissionsUnlockLevel, missions.unlockLevel);
        texts.SetLocaleData(LocaleDataKeys.MissionsToClaim, data.ToClaim);
        texts.SetLocaleData(LocaleDataKeys.MissionsDone, data.missions.Count(mission => mission.IsFinished));
        texts.SetLocaleData(LocaleDataKeys.MissionsOfDay, data.missions.Count);
        texts.SetLocaleData(LocaleDataKeys.HomeShortcutsMissionsNotificationFormat,
            !missions.IsUnlocked ? "" : data.ToClaim > 0
                ? "missionsClaimable" : inbox.HasMessage(MissionMessages.New) ? "newMissions" : "");
        return new("Missions", "home.shortcuts.missions.label",
            texts.Say(missions.IsUnlocked ? "home.shortcuts.missions.note" : "home.shortcuts.missions.label.locked"),
            new TakeShortcutAction(SceneNames.Missions))
        {
            Tracked = "open_missions", IsEnabled = missions.IsUnlocked, Badge = texts.Say("home.shortcuts.missions.notification"),
        };
    }
}

/// <summary>Home shows that the missions are open now, so the message about it has done its work.</summary>
sealed class SeeMissionsUnlockedCommand(InboxService inbox) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (state.HasMissions && inbox.HasMessage(MissionMessages.Unlocked)) inbox.RemoveEntries(MissionMessages.Unlocked);
    }
}

/// <summary>A link leads to the missions. With the argument "action=openInfo" they are explained there.</summary>
sealed record GoToMissionsDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class FollowMissionsLinkCommand(MissionService missions, SceneService scenes, LocalizationService texts, Toasts toasts)
    : ICommand<GoToMissionsDeeplinkAction>
{
    public void Execute(AppState state, GoToMissionsDeeplinkAction action)
    {
        if (!missions.IsUnlocked)
        {
            texts.SetLocaleData(LocaleDataKeys.MissionsUnlockLevel, missions.unlockLevel);
            toasts.Tell("missions.locked");
            return;
        }
        missions.OpensInfo = action.arguments.GetValueOrDefault("action") == "openInfo";
        scenes.Open(SceneNames.Missions);
    }
}

partial class LocaleDataKeys
{
    public const string
        MissionsToClaim = "missionsToClaim",
        MissionsUnlockLevel = "missionsUnlockLevel",
        MissionsDone = "missionsDone",
        MissionsOfDay = "missionsOfDay",
        HomeShortcutsMissionsNotificationFormat = "home.shortcuts.missions.notification.format";
}

namespace GinRummy.Game;

static class MissionsInstaller
{
    public static void Install(Bindings bindings) => bindings.Push("missions", push =>
    {
        var status = push.Part("status");
        return new MissionProgressUpdatedAction(status.Text("missionId"), checked((int)status.Number("progress")));
    });
}

partial class LocaleDataKeys
{
    public const string
        MissionsToClaim = "missionsToClaim",
        MissionsUnlockLevel = "missionsUnlockLevel",
        HomeShortcutsMissionsNotificationFormat = "home.shortcuts.missions.notification.format";
}

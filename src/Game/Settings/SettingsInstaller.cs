namespace GinRummy.Game;

/// <summary>What players can set to their liking.</summary>
static class SettingsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Transient<SettingsButton>();
        bindings.Screen<SettingsScene>(SceneNames.Settings, SceneKind.OpensByName);
        bindings.Screen<NotificationsPopup>(PopupNames.Notifications);
        bindings.Link("goto=settings", _ => new GoToSceneDeeplinkAction(SceneNames.Settings), LinkScenes.Usual);
        bindings.Link("goto=notifications", _ => new ShowNotificationsAction(), LinkScenes.Usual);
        bindings.Map(app => app.AddCommand<ShowNotificationsAction, ShowNotificationsCommand>());
    }
}

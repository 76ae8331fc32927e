namespace GinRummy.Game;

/// <summary>Explains what the game does while the player is away.</summary>
sealed class NotificationsPopup : PopupScreen<NotificationsView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, PopupBackCommand>();
}

partial class PopupNames
{
    public const string Notifications = "Popup_Notifications";
}

sealed record ShowNotificationsAction : Action;

sealed class ShowNotificationsCommand(IPopupService popups) : ICommand<ShowNotificationsAction>
{
    public void Execute(AppState state, ShowNotificationsAction action) => popups.Show(PopupNames.Notifications);
}

sealed class NotificationsView
{
    public NotificationsView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddPicture("Bell", 72);
        panel.AddTitle("notifications.title");
        panel.AddBody("notifications.body");
        panel.AddButton("notifications.ok").OnClick(Close);
        panel.AddCloseButton().OnClick(Close);

        void Close() => events.Enqueue(new BackButtonAction());
    }
}

namespace GinRummy.Game;

/// <summary>Nobody else wants to play at this table now. The player can search again.</summary>
sealed class NoOpponentFoundPopup : PopupScreen<NoOpponentFoundView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<LeaveMatchingAction, LeaveMatchingCommand>();
}

partial class PopupNames { public const string NoOpponentFound = "Popup_Matching_NoOpponentFound"; }

sealed class NoOpponentFoundView
{
    public NoOpponentFoundView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("matching.nobody.title");
        panel.AddBody("matching.nobody.body");
        var (leave, search) = panel.AddChoice("matching.nobody.leave", "matching.nobody.search");
        leave.OnClick(() => events.Enqueue(new LeaveMatchingAction()));
        search.OnClick(() => events.Enqueue(new ContinueMatchingAction()));
        panel.AddCloseButton().OnClick(() => events.Enqueue(new LeaveMatchingAction()));
    }
}

namespace GinRummy.Game;

/// <summary>The match with a friend isn't going to happen.</summary>
sealed class ChallengeDeclinedPopup : PopupScreen<ChallengeDeclinedView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowDeclinedChallengeCommand>()
        .AddCommand<CloseChallengeDeclinedPopupAction, LeaveChallengeCommand>();
}

partial class PopupNames { public const string ChallengeDeclined = "Popup_ChallengeDeclined"; }

sealed record CloseChallengeDeclinedPopupAction : Action;

sealed class ChallengeDeclinedView
{
    public ChallengeDeclinedView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        Friend = panel.AddPlace(96).AddAvatar(96);
        panel.AddTitle("challenge.declined.title");
        panel.AddBody("challenge.declined.body");
        panel.AddButton("challenge.declined.button").OnClick(Close);
        panel.AddCloseButton().OnClick(Close);

        void Close() => events.Enqueue(new CloseChallengeDeclinedPopupAction());
    }

    public AvatarViewInterface Friend { get; }
}

sealed class ShowDeclinedChallengeCommand(ChallengeDeclinedView view, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var friend = state.gameState.opponentProfile;
        texts.SetLocaleData(LocaleDataKeys.ChallengeCanceled, state.match.isHost);
        texts.SetLocaleData(LocaleDataKeys.OpponentName, texts.NameOf(friend?.name));
        view.Friend.Show(AvatarHelper.GetPublicProfile(friend?.publicInventory, friend?.avatarUrl));
    }
}

sealed class LeaveChallengeCommand(SceneService scenes) : ICommand<CloseChallengeDeclinedPopupAction>
{
    public void Execute(AppState state, CloseChallengeDeclinedPopupAction action) => scenes.Open(SceneNames.Social, addToHistory: false);
}

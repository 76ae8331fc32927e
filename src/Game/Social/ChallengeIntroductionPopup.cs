namespace GinRummy.Game;

/// <summary>Explains matches with friends. It opens by itself the first time, and later when the player asks for it.</summary>
sealed class ChallengeIntroductionPopup : PopupScreen<ChallengeIntroductionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, TrackChallengeInfoCommand>()
        .AddCommand<CloseChallengeIntroductionPopupAction, CloseChallengeIntroductionCommand>()
        .AddCommand<BackButtonAction, CloseChallengeIntroductionCommand>();
}

partial class PopupNames { public const string ChallengeIntroduction = "Popup_ChallengeIntroduction"; }

sealed record CloseChallengeIntroductionPopupAction : Action;

sealed class ChallengeIntroductionView
{
    public ChallengeIntroductionView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("challenge.introduction.title");
        panel.AddBody("challenge.introduction.body");
        panel.AddTopic("Friend", "challenge.introduction.friend.title", "challenge.introduction.friend");
        panel.AddTopic("Fan", "challenge.introduction.rules.title", "challenge.introduction.rules");
        panel.AddTopic("ChipsSingle", "challenge.introduction.fee.title", "challenge.introduction.fee");
        panel.AddEnd("challenge.introduction.button", Close);

        void Close() => events.Enqueue(new CloseChallengeIntroductionPopupAction());
    }
}

sealed class TrackChallengeInfoCommand(OnboardingService onboarding, ITrackingService tracking) : ICommand<OpenPopupAction>
{
    /// <summary>The introduction that opens by itself doesn't count.</summary>
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (!onboarding.IsDue(OnboardingFlag.Challenge)) tracking.Track("Open_Info", 1, new() { ["feature"] = "challenges" });
    }
}

sealed class CloseChallengeIntroductionCommand(Popup popup, OnboardingService onboarding) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        onboarding.SetDone(OnboardingFlag.Challenge);
        popup.Close();
    }
}

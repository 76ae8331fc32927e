namespace GinRummy.Game;

/// <summary>
/// A match against a script, on the same table as all others. The player can take their time: there is no clock, and no connection that
/// could be lost.
/// </summary>
sealed class FirstGameScene : SceneScreen<GameViewInterface>
{
    protected override void Install(Bindings bindings)
    {
        GameScene.InstallTable(bindings);
        bindings.Single<ScriptedGameService>();
        bindings.Single<GinGameService>();
        StickerInstaller.Install(bindings);
        bindings.Single<TeacherView>();
        bindings.Single<Teacher>();
    }

    protected override void Map(DispatcherConfig config)
    {
        GameServerInstaller.MapGameState(config);
        StickerInstaller.Map(config);
        GameScene.MapDeal(config);
        GameScene.MapTurns(config);
        config
            .AddCommand<SceneReadyAction, BeginFirstGameCommand>()
            .AddCommand<GameConnectedAction, BeginFirstGameCommand>()
            .AddCommand<GameConnectedAction, RememberFirstGameCommand>()
            .AddCommand<KnockButtonClickedAction, RememberFirstGameCommand>()
            .AddCommand<SetTutorialStepAction, SetTutorialStepCommand>()
            .AddCommand<GameTutorialConfirmAction, GameTutorialConfirmCommand>()
            .AddCommand<OpenIngameSettingsAction, OpenIngameSettingsCommand>()
            .AddCommand<BackButtonAction, LeaveFirstGameCommand>()
            .AddCommand<LeaveGameAction, LeaveFirstGameCommand>()
            .AddCommand<GameEndedAction, EndMatchCommand>()
            .Add<GameLayoffCompleteAction, FirstGameOutcomeReducer, LeaveFirstGameCommand>();
    }
}

partial class SceneNames
{
    public const string FirstGame = "Gameplay_Tutorial";
}

/// <summary>Sets up the table, and begins when the script has been loaded.</summary>
sealed class BeginFirstGameCommand(GameView view, Teacher presenter, IGameServerService server, GinGameService game,
    OnboardingService onboarding, ITrackingService tracking)
    : ICommand<SceneReadyAction>, ICommand<GameConnectedAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        view.SetMeldProtectionTutorialEnabled(false);
        presenter.StartTutorial();
        server.Connect(new(null, null, null, null, ""));
    }

    public void Execute(AppState state, GameConnectedAction action)
    {
        game.Loaded();
        tracking.TrackTutorial("Game_Tutorial_Start", onboarding);
    }
}

/// <summary>Remembers what is still to be explained in matches, and that the first game was won, in case the program is closed now.</summary>
sealed class RememberFirstGameCommand(OnboardingService onboarding, ILocalStorage storage)
    : ICommand<GameConnectedAction>, ICommand<KnockButtonClickedAction>
{
    public void Execute(AppState state, GameConnectedAction action)
    {
        foreach (var isDue in ExplainRoundEndCommand.FirstTimes) storage.Set(isDue, true);
    }

    public void Execute(AppState state, KnockButtonClickedAction action)
    {
        if (!onboarding.IsRepeated(OnboardingFlag.Tutorial)) onboarding.SetFTUETutorialFinished();
    }
}

sealed class SetTutorialStepCommand(Teacher presenter) : ICommand<SetTutorialStepAction>
{
    public void Execute(AppState state, SetTutorialStepAction action) => presenter.SetTutorialStep(action.value);
}

/// <summary>The player has read what the teacher said.</summary>
sealed record GameTutorialConfirmAction : Action;

/// <summary>Tells the script that it may go on.</summary>
sealed class GameTutorialConfirmCommand(GinGameService game) : ICommand<GameTutorialConfirmAction>
{
    public void Execute(AppState state, GameTutorialConfirmAction action) => game.TutorialConfirm();
}

/// <summary>
/// No server tells how the first game has ended, so its outcome is made of the points at the table. Whoever repeats it sees no result, and
/// may go back to that of a match.
/// </summary>
sealed class FirstGameOutcomeReducer(OnboardingService onboarding) : IReducer<GameLayoffCompleteAction>
{
    public AppState Reduce(AppState state, GameLayoffCompleteAction action)
    {
        if (onboarding.IsRepeated(OnboardingFlag.Tutorial)) return state;
        var (own, other) = (state.gameState.playerScore, state.gameState.opponentScore);
        return state with { gameOutcomes = new() { gameOutcome = new(own > other, own, other) }, outcomeOf = null };
    }
}

/// <summary>
/// Newcomers who have played to the end see that they have won. Whoever leaves early, or repeats the game, goes back to where it was
/// started.
/// </summary>
sealed class LeaveFirstGameCommand(
    Scene scene, GameViewInterface table, SceneService scenes, OnboardingService onboarding, ITrackingService tracking)
    : ICommand<BackButtonAction>, ICommand<LeaveGameAction>, ICommand<GameLayoffCompleteAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (table.stickerMenu.IsOpen) table.stickerMenu.Hide();
        else Execute(state, new LeaveGameAction());
    }

    public void Execute(AppState state, LeaveGameAction action) => Leave(SceneNames.HomeOnboarding, "Game_Tutorial_Abort", []);

    public void Execute(AppState state, GameLayoffCompleteAction action) =>
        Leave(SceneNames.Result, "Game_Tutorial_Finish", new() { ["finished_ingame_tutorial"] = true });

    void Leave(string newcomersScene, string eventName, Dictionary<string, object?> details)
    {
        if (scene.IsLeft) return;
        tracking.TrackTutorial(eventName, onboarding, details);
        if (onboarding.IsRepeated(OnboardingFlag.Tutorial))
        {
            scenes.Back();
            return;
        }
        onboarding.SetFTUETutorialFinished();
        scenes.Open(newcomersScene, addToHistory: false);
    }
}

static class TutorialTracking
{
    public static void TrackTutorial(this ITrackingService tracking, string eventName, OnboardingService onboarding,
        Dictionary<string, object?>? details = null) => tracking.Track(eventName, 2, new(details ?? [])
        {
            ["game_tutorial_version"] = 3,
            ["tutorial_type"] = onboarding.TypeOf(OnboardingFlag.Tutorial),
        });
}

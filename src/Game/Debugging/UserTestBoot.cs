namespace GinRummy.Game;

/// <summary>
/// The loading screen for user tests, in which people are watched while they play. It shows the player's id, so that what the game reports
/// about them can be found.
/// </summary>
sealed class UserTestBootScene : BootScene
{
    protected override void Map(DispatcherConfig config)
    {
        base.Map(config);
        config.AddReducer<UserTestStartAppAction, UserTestStartReducer>()
            .AddReducer<AppSetupProcessCompleteAction, UserTestStartReducer>();
    }

    protected override void Install(Bindings bindings)
    {
        base.Install(bindings);
        bindings.Single<UserTestNote>();
    }
}

/// <summary>The player wants to go to the tables, and not home.</summary>
sealed record UserTestStartAppAction : Action;

sealed class UserTestStartReducer : IReducer<UserTestStartAppAction>, IReducer<AppSetupProcessCompleteAction>
{
    public AppState Reduce(AppState state, UserTestStartAppAction action) => state with { deeplinkScene = SceneNames.TableSelection };

    /// <summary>The day's bonus waits until the player comes home.</summary>
    public AppState Reduce(AppState state, AppSetupProcessCompleteAction action) =>
        state is { nextScene: SceneNames.DailyBonus, deeplinkScene: SceneNames.TableSelection }
            ? state with { nextScene = state.deeplinkScene } : state;
}

/// <summary>The player's id, and a button that leads straight to the tables instead of home.</summary>
sealed class UserTestNote : IScreenPart
{
    readonly Label player;
    readonly Button start;

    public UserTestNote(SceneObject canvas, IEventStreamDispatcher events)
    {
        player = canvas.AddText("", Look.Body).Size(440, 28).At(Corner.Bottom, 0, 384);
        start = canvas.AddButton("userTest.start").Size(260, 64).At(Corner.Bottom, 0, 292);
        start.Object.Interactable = false;
        start.OnClick(() =>
        {
            start.SetBusy();
            events.Enqueue(new UserTestStartAppAction());
        });
    }

    public void Map(DispatcherConfig config) => config.AddListener<UserDataReadyAction>((_, _) =>
    {
        player.SetText("userTest.player");
        start.Object.Interactable = true;
    });
}

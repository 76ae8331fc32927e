namespace GinRummy.Game.Tests;

public sealed class DebuggingTests : IDisposable
{
    readonly GameStage game = new(bindings =>
    {
        bindings.Single<DeeplinkDispatcher>();
        bindings.Single<TestStateStorage>();
        bindings.Single<TestLinks>();
    });

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_link_for_the_next_start_is_sent_then_and_only_once_whatever_it_contains()
    {
        const string Link = "com.velloran.cardgame://?goto=a::b##c&text=100%25 ÿ";
        var sent = new List<string>();
        game.App.AddListener<RawDeeplinkAction>((action, _) => sent.Add(action.deeplink));
        game.Game.Resolve<DeeplinkDispatcher>().Initialize();

        game.Game.Resolve<TestLinks>().Queue(Link, -1);
        game.Game.Resolve<TestStateStorage>().Save();
        game.Test.Play(1);
        Assert.Empty(sent);
        foreach (var _ in new int[2]) Start();
        Assert.Equal([Link], sent);

        // This link is queued without being saved, so it isn't sent at the next start.
        game.Game.Resolve<TestLinks>().Queue(Link, -1);
        Start();
        game.Game.Resolve<TestLinks>().Queue("com.velloran.cardgame://?goto=home", 2);
        game.Test.Play(1.9);
        Assert.Single(sent);
        game.Test.Play(0.3);
        Assert.Equal(2, sent.Count);

        void Start()
        {
            new StartupDebugCommand(game.Game.Resolve<TestStateStorage>(), game.Game.Resolve<TestLinks>())
                .Execute(new(), new(new() { allowDebug = true }));
            game.Test.Play(0.3);
        }
    }

    [Fact]
    public void Builds_for_players_have_no_tools_for_testers()
    {
        Assert.True(VLBuildConfig.Read().IsForPlayers);
        using var players = Container.Build(game.Test.Stage,
            bindings => GameInstaller.Install(bindings, new(Task.FromResult("")), new Device(game.Folder)));
        Assert.DoesNotContain(players.Resolve<IEnumerable<ScreenEntry>>(), entry => entry.Name == SceneNames.Debug);
    }

    [Fact]
    public void A_feature_can_be_switched_off_and_on()
    {
        var (reducer, state) = (new DebugReducer(), new AppState { featureFlags = ["Social"] });
        foreach (var flags in new[] { new string[0], ["Social"] })
        {
            state = reducer.Reduce(state, new DebugTriggeredAction(DebugAction.TriggerAddFeatureFlag, "Social"));
            Assert.Equal(flags, state.featureFlags!);
            // It stays as it is when the player's document is loaded again.
            state = reducer.Reduce(state with { featureFlags = ["Social"] }, new UserDataReadyAction(new(), new(), null));
            Assert.Equal(flags, state.featureFlags!);
        }
    }
}

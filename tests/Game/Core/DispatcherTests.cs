using System.Collections.Concurrent;

namespace GinRummy.Game.Tests;

public sealed class DispatcherTests : IDisposable
{
    readonly GameStage game = new(bindings => bindings.Single<Witness>());
    public void Dispose() => game.Dispose();

    List<string> Log => game.Game.Resolve<Witness>().Log;

    [Fact]
    public void Reducers_run_before_commands_and_follow_ups_wait_their_turn()
    {
        game.App.AddCommand<First, Note>().AddReducer<First, Rename>().AddReducer<First, Rename>().AddCommand<First, EnqueueThird>()
            .AddCommand<Second, Note>().AddCommand<Third, Note>();
        game.App.AddCommand<Start, EnqueueFirstAndSecond>();
        game.Enqueue(new Start());
        Assert.Equal(["First xx", "Second xx", "Third xx"], Log);
    }

    [Fact]
    public void A_failing_handler_stops_neither_the_others_nor_the_next_action()
    {
        game.App.AddReducer<First, Rename>().AddReducer<First, BreakingReducer>().AddReducer<First, Rename>()
            .AddCommand<First, BreakingCommand>().AddCommand<First, Note>();
        game.App.AddListener<First>((_, _) => throw new InvalidOperationException());
        game.App.AddListener<First>((_, _) => Log.Add("heard"));
        var errors = new ConcurrentQueue<string>();
        EngineConsole.Written += Note;
        game.Enqueue(new First());
        EngineConsole.Written -= Note;
        game.Enqueue(new First());
        Assert.Equal(["First xx", "heard", "First xxxx", "heard"], Log);
        Assert.Contains(errors, error => error.StartsWith("Error") && error.Contains("BreakingReducer failed"));

        void Note(ConsoleLine line) => errors.Enqueue($"{line.Severity} {line.Text}");
    }

    [Fact]
    public void A_single_action_stops_at_the_newest_popup_that_handles_it()
    {
        var (scene, older, newer) = (Table("scene"), Table("older"), Table("newer"));
        game.Dispatcher.SetSceneConfig(scene);
        game.Dispatcher.AddPopupConfig(older);
        game.Dispatcher.AddPopupConfig(newer);
        newer.AddListener<Once>((_, _) => Log.Add("newer listens"));
        older.AddCommand<Once, Note>();
        scene.AddCommand<Once, Note>().AddCommand<Second, Note>();
        newer.AddCommand<Second, Note>();
        Log.Clear();
        game.Enqueue(new Once());
        Assert.Equal(["newer listens", "Once "], Log);
        Log.Clear();
        game.Enqueue(new Second());
        Assert.Equal(2, Log.Count);
    }

    [Fact]
    public void Screens_are_only_told_of_their_own_opening_and_closing()
    {
        var (first, second, popup) = (Table("first"), Table("second"), Table("popup"));
        game.Dispatcher.SetSceneConfig(first);
        game.Dispatcher.AddPopupConfig(popup);
        game.Dispatcher.RemovePopupConfig(popup);
        game.Dispatcher.SetSceneConfig(second);
        game.Dispatcher.SetSceneConfig(null);
        Assert.Equal(["first ready", "popup open", "popup closed", "first removed", "second ready", "second removed"], Log);
    }

    [Fact]
    public void Actions_for_a_screen_that_has_ended_are_dropped_silently()
    {
        var screen = game.Game.Open(bindings => bindings.Single<DispatcherConfig>());
        var table = screen.Resolve<DispatcherConfig>().AddReducer<First, Rename>().AddCommand<First, Note>();
        screen.Dispose();
        var lines = new ConcurrentQueue<string>();
        EngineConsole.Written += Note;
        table.Enqueue(new First());
        EngineConsole.Written -= Note;
        Assert.DoesNotContain(lines, line => line.Contains("Rename failed") || line.Contains("Note failed"));
        Assert.Empty(Log);

        void Note(ConsoleLine line) => lines.Enqueue(line.Text);
    }

    [Fact]
    public void A_button_that_does_nothing_fails_in_tests()
    {
        game.Dispatcher.SetSceneConfig(Table("scene"));
        game.Dispatcher.AddPopupConfig(Table("popup").AddCommand<Second, Note>());
        foreach (var action in new Action[] { new First(), new Second() })
            game.Test.Canvas.AddButton(action.ToString()).OnClick(() => game.Enqueue(action)).Size(200, 80);
        // An answer may come when its screen has gone.
        game.Enqueue(new First());
        game.Test.Play(1).Tap("Second");
        game.Test.Find("Second").Destroy();
        Assert.Throws<AggregateException>(() => game.Test.Play(1).Tap("First"));
        Assert.EndsWith("First", Assert.Single(game.Test.TakeErrors()).Message);
    }

    [Fact]
    public void Listeners_are_removed_after_the_action_unless_they_are_added_again()
    {
        System.Action<First, AppState> once = null!;
        once = (_, _) =>
        {
            Log.Add("heard");
            game.App.RemoveListener(once);
        };
        game.App.AddListener(once);
        game.App.AddListener(once);
        game.Enqueue(new First());
        game.Enqueue(new First());
        Assert.Equal(["heard"], Log);
        game.App.AddListener(once);
        game.App.RemoveListener(once);
        game.App.AddListener(once);
        game.Enqueue(new First());
        Assert.Equal(["heard", "heard"], Log);
    }

    DispatcherConfig Table(string name)
    {
        var config = game.Game.Open(bindings => bindings.Single<DispatcherConfig>()).Resolve<DispatcherConfig>();
        config.AddListener<SceneReadyAction>((_, _) => Log.Add($"{name} ready"));
        config.AddListener<SceneRemoveAction>((_, _) => Log.Add($"{name} removed"));
        config.AddListener<OpenPopupAction>((_, _) => Log.Add($"{name} open"));
        config.AddListener<ClosePopupAction>((_, _) => Log.Add($"{name} closed"));
        return config;
    }

    sealed class Witness { public List<string> Log { get; } = []; }

    sealed record Start : Action;
    sealed record First : Action;
    sealed record Second : Action;
    sealed record Third : Action;
    sealed record Once : Action, ISingleAction;

    sealed class Rename : IReducer<First>
    {
        public AppState Reduce(AppState state, First action)
        {
            state.version += "x";
            return state;
        }
    }

    sealed class Note(Witness witness) : ICommand<Action>
    {
        public void Execute(AppState state, Action action) => witness.Log.Add($"{action} {state.version}");
    }

    sealed class EnqueueFirstAndSecond(IEventStreamDispatcher events) : ICommand<Start>
    {
        public void Execute(AppState state, Start action)
        {
            events.Enqueue(new First());
            events.Enqueue(new Second());
        }
    }

    sealed class EnqueueThird(IEventStreamDispatcher events) : ICommand<First>
    {
        public void Execute(AppState state, First action) => events.Enqueue(new Third());
    }

    sealed class BreakingReducer : IReducer<First>
    {
        public AppState Reduce(AppState state, First action) => throw new InvalidOperationException();
    }

    sealed class BreakingCommand : ICommand<First>
    {
        public void Execute(AppState state, First action) => throw new InvalidOperationException();
    }
}

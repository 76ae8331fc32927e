namespace GinRummy.Game.Tests;

public sealed class LoadingProgressTests : IDisposable
{
    readonly GameStage game = new(bindings => bindings.Single<LoadingProgressService>().Lazy());
    readonly List<string> shown = [];
    public void Dispose() => game.Dispose();

    [Fact]
    public void The_bar_shows_finished_steps_and_its_words_change_with_time()
    {
        game.Game.Resolve<LocalizationService>().ParseAndUpdate("""
            <texts>
              <text key="boot.loading.loadingStep">Step {boot.loadingStep}</text>
              <text key="boot.loading.patienceMessage">Patience</text>
            </texts>
            """, "");
        game.App.AddListener<SetupLoadingBarAction>((_, _) => shown.Add("begins"));
        game.App.AddListener<LoadingProgressUpdateAction>(
            (update, _) => shown.Add(FormattableString.Invariant($"{update.currentProgress:0.0} {update.loadingText}")));
        game.App.AddListener<LoadingPatienceTimeoutAction>((timeout, _) => shown.Add(timeout.message!));
        game.App.AddListener<LoadingProgressResetAction>((_, _) => shown.Add("again"));
        var progress = game.Game.Resolve<LoadingProgressService>();
        progress.StepComplete();
        game.Test.Play(5);
        Assert.Equal(["begins", "0.0 Step 0", "0.1 Step 0", "0.1 Step 1"], Take());
        game.Test.Play(21);
        Assert.Equal(["0.1 Step 2", "0.1 Step 3", "0.1 Step 4", "Patience"], Take());
        progress.Reset();
        Assert.Equal(["0.0 Step 0", "again"], Take());
        for (var step = 0; step < 11; step++) progress.StepComplete();
        Assert.Equal("1.0 Step 0", Take()[^1]);
        progress.Dispose();
        game.Test.Play(30);
        Assert.Empty(shown);
    }

    List<string> Take()
    {
        var taken = shown.ToList();
        shown.Clear();
        return taken;
    }
}

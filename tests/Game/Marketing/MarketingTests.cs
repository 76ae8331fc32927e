namespace GinRummy.Game.Tests;

public sealed class MarketingTests : IDisposable
{
    readonly GameStage game;
    readonly List<string> told = [];
    readonly int thread = Environment.CurrentManagedThreadId;

    public MarketingTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            foreach (var table in new[] { 1, 2 }) bindings.Screen<PlainScene>(SceneNames.GetGameplayScene(table), SceneKind.GamePlay);
        });
        EngineConsole.Written += Hear;
    }

    LeanplumService Marketing => game.Game.Resolve<LeanplumService>();

    /// <summary>Other tests write to the same log.</summary>
    void Hear(ConsoleLine line)
    {
        if (Environment.CurrentManagedThreadId == thread && line.Text.Contains("LoggedService.cs"))
            told.Add(line.Text[line.Text.IndexOf("Not sent to ", StringComparison.Ordinal)..]["Not sent to ".Length..]);
    }

    public void Dispose()
    {
        EngineConsole.Written -= Hear;
        game.Dispose();
    }

    [Theory]
    [InlineData(3, 5, 9, "gameStart, levelFourReached, 10GamesFinished, gameStart")]
    [InlineData(4, 5, 5, "gameStart, gameStart")]
    [InlineData(6, 8, 3, "gameStart, level_7_reached, gameStart, 5GamesFinished, fifth_game_played")]
    public void Each_milestone_is_reported_once(int before, int now, int games, string steps)
    {
        Load(games);
        game.Open(SceneNames.GetGameplayScene(1));
        Finish(before);
        game.Open(SceneNames.GetGameplayScene(2));
        // The statistics didn't know of the first match until now, and include the second one before its result comes.
        Load(games + 2);
        Finish(now);
        Assert.Equal(steps, string.Join(", ", told.Select(line => line.Split(' ')[1])));

        void Load(int matches) => game.Game.Resolve<PlayerStatisticsService>()
            .SetData([new() { category = "alltime", statsList = [new() { name = "matchesPlayed", value = $"{matches}" }] }]);

        void Finish(int level) => game.Game.Resolve<TrackMilestonesCommand>().Execute(
            new() { previousUserXpData = new() { currentXpLevel = level }, currentUserXpData = new() { currentXpLevel = now } },
            new GameResultReadyAction(new()));
    }

    [Fact]
    public void Events_are_reported_in_groups_and_not_at_all_once_reports_are_switched_off()
    {
        Marketing.StoreEvent("match", "first", new() { ["chips"] = 5 });
        Marketing.StoreEvent("match", "second");
        Marketing.StoreEvent("other", "third");
        Assert.Empty(told);
        Marketing.TrackStored("match");
        Marketing.TrackStored("match");
        Marketing.ClearStoredEvents("other");
        Marketing.TrackStored("other");
        Assert.Equal(["Leanplum: first, chips 5", "Leanplum: second"], told);

        game.Game.Resolve<ILocalStorage>().Set(WorldSettings.CrmMessages, false);
        Marketing.Track("fourth");
        Assert.Equal(2, told.Count);
    }

    [Fact]
    public void A_still_picture_skips_no_frames_but_a_slow_animation_does()
    {
        var performance = game.Game.Resolve<PerformanceService>();
        game.Test.Stage.FrameRate = 30;
        performance.Start();
        Assert.Equal(0, performance.SkippedFrames);
        game.Test.Frame().Frame(60);
        Assert.Equal(60, performance.Duration, 0.1);
        Assert.Equal(0, performance.SkippedFrames, 0.01);

        game.Test.Canvas.FadeTo(0, 30);
        game.Test.Frame();
        performance.Start();
        for (var frame = 0; frame < 150; frame++) game.Test.Frame(1 / 15.0);
        Assert.Equal(0.5, performance.SkippedFrames, 0.01);
    }
}

namespace GinRummy.Game.Tests;

public sealed class MarketingTests : IDisposable
{
    readonly GameStage game;
    readonly List<string> told = [];
    readonly int thread = Environment.CurrentManagedThreadId;

    public MarketingTests()
    {
        game = GameStage.WithHome(_ => { });
        EngineConsole.Written += Hear;
    }

    LeanplumService Marketing => game.Game.Resolve<LeanplumService>();

    /// <summary>Other tests write to the same log.</summary>
    void Hear(ConsoleLine line)
    {
        if (Environment.CurrentManagedThreadId == thread && line.Text.Contains("LoggedService.cs"))
            told.Add(line.Text[(line.Text.IndexOf(' ') + 1)..]);
    }

    public void Dispose()
    {
        EngineConsole.Written -= Hear;
        game.Dispose();
    }

    [Theory]
    [InlineData(3, 5, 9, "levelFourReached, 10GamesFinished")]
    [InlineData(4, 5, 5, "")]
    [InlineData(6, 8, 4, "level_7_reached, 5GamesFinished, fifth_game_played")]
    public void Each_milestone_is_reported_once(int before, int now, int games, string steps)
    {
        game.Game.Resolve<PlayerStatisticsService>()
            .SetData([new() { category = "alltime", statsList = [new() { name = "matchesPlayed", value = $"{games}" }] }]);
        var state =
            new AppState { previousUserXpData = new() { currentXpLevel = before }, currentUserXpData = new() { currentXpLevel = now } };
        game.Game.Resolve<TrackMilestonesCommand>().Execute(state, new GameResultReadyAction(new()));
        Assert.Equal(steps, string.Join(", ", told.Select(line => line.Split(' ')[1])));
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

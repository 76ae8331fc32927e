namespace GinRummy.Game.Tests;

public sealed class TimerTests : IDisposable
{
    readonly GameStage game = new();
    public void Dispose() => game.Dispose();

    TimerService Timers => game.Game.Resolve<TimerService>();

    [Fact]
    public void A_timer_fires_once_and_never_immediately()
    {
        var fired = new List<string>();
        game.App.AddListener<Rung>((_, _) => fired.Add("action"));
        Timers.StartTimer(1, new Rung());
        Timers.StartTimer(0, () => fired.Add("zero"));
        Timers.Stop(Timers.StartTimer(0.5f, () => fired.Add("stopped"))!);
        Assert.Null(Timers.StartTimer(-1, new Rung()));
        Assert.Empty(fired);
        game.Test.Play(0.9);
        Assert.Equal(["zero"], fired);
        game.Test.Play(3);
        Assert.Equal(["zero", "action"], fired);
    }

    [Fact]
    public void A_countdown_reports_each_second_and_lets_the_game_sleep_in_between()
    {
        var told = new List<long>();
        var countdown = Timers.StartCountdown(2.5);
        countdown.onCountdownTick.AddListener(told.Add);
        countdown.onCountdownFinished.AddListener(() => told.Add(-1));
        Assert.Empty(told);
        game.Test.Frame().Frame();
        Assert.InRange(game.Test.Stage.UntilNextFrame.TotalSeconds, 0.4, 0.5);
        game.Test.Play(3);
        Assert.Equal([3, 2, 1, 0, -1], told);
        Assert.False(countdown.GetIsRunning());

        told.Clear();
        countdown = Timers.StartCountdown(-5);
        countdown.onCountdownFinished.AddListener(() => told.Add(-1));
        Timers.StartCountdown(0.5).Stop();
        game.Test.Play(1);
        Assert.Equal([-1], told);
    }

    [Fact]
    public void A_text_follows_its_countdown_through_minutes_and_seconds_to_the_end()
    {
        var texts = game.Game.Resolve<LocalizationService>();
        texts.LoadAppLocale("en-US");
        texts.ParseAndUpdate("""<texts><text key="offer">{{timeFormat.short}}</text></texts>""", "");
        Timers.StartCountdown(60, "offer");
        var shown = new List<string?>();
        for (var second = 0; second <= 61; second++)
        {
            if (texts.LocalizeString("offer") is var text && (shown.Count == 0 || shown[^1] != text)) shown.Add(text);
            game.Test.Play(1);
        }
        Assert.Equal(["1:00", .. Enumerable.Range(0, 60).Select(second => $"0:{59 - second:00}")], shown);
        Assert.Equal("finished", texts.GetLocaleData("offer.timeformat"));

        Timers.StartCountdown(TimeSpan.FromHours(49.5).TotalSeconds, "offer");
        Assert.Equal("2d 1h", texts.LocalizeString("offer"));
        Assert.Equal(178_200L, texts.GetLocaleData("offer.countdownseconds"));
    }

    sealed record Rung : Action;
}

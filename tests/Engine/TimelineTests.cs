namespace GinRummy.Engine.Tests;

public class TimelineTests
{
    readonly TestStage test = new();

    [Fact]
    public void A_timeline_tells_its_marks_and_its_end_once()
    {
        var coins = 0;
        var panel = test.Canvas.Add("Panel");
        var timeline =
            panel.Attach(new Timeline(new Clip(2).Fade(0).From(1).Ease(Easing.Linear).Call(1, _ => coins++)) { PlaysWhenShown = true });
        var paused = 0;
        timeline.Paused.AddListener(() => paused++);
        test.Frame();
        var (half, end) = (timeline.WhenPlayed(0.5f), timeline.WhenPlayed());
        test.Play(0.8);
        timeline.Pause();
        test.Play(5);
        Assert.Equal((0, false), (coins, half.IsCompleted));
        Assert.Equal(0.6f, panel.Opacity, 0.02f);
        timeline.Play();
        test.Play(0.3);
        Assert.Equal((1, true, false), (coins, half.IsCompleted, end.IsCompleted));
        test.Play(2);
        Assert.Equal((1, true, 2), (coins, end.IsCompleted, paused));
        Assert.Equal((0f, 2f), (panel.Opacity, timeline.Time));

        timeline.Play();
        var cut = timeline.WhenPlayed();
        test.Play(0.5);
        panel.Active = false;
        Assert.True(cut.IsCompleted);
        Assert.Equal(1, coins);
        panel.Active = true;
        panel.Active = false;
        test.Frame();
        Assert.False(timeline.IsPlaying);
        var never = timeline.WhenPlayed();
        panel.Destroy();
        test.Frame();
        Assert.True(never.IsCompleted);
    }

    [Fact]
    public void Particles_live_their_lives_and_then_let_the_stage_rest()
    {
        var sparks = test.Canvas.Add<Particles>("Sparks");
        sparks.Burst(30);
        test.Play(0.2);
        Assert.Equal(30, sparks.Live.Length);
        foreach (ref var spark in sparks.Live) spark.Position = new(7, 7);
        sparks.Speed = 0;
        test.Frame(1e-6);
        Assert.InRange(sparks.Live[29].Position.X, 6.9f, 7.1f);
        test.Play(1);
        Assert.Equal(0, sparks.Live.Length);
        test.Play(0.1);
        Assert.True(test.Stage.UntilNextFrame.TotalSeconds > 10);
    }
}

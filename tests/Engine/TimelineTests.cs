namespace GinRummy.Engine.Tests;

public class TimelineTests
{
    readonly TestStage test = new();

    [Fact]
    public void Waiting_for_a_timeline_ends_when_it_does_or_when_it_is_hidden()
    {
        var (coins, panel) = (0, test.Canvas.Add("Panel"));
        var timeline = panel.Attach(new Timeline(new Clip(2).Fade(0).From(1).Ease(Easing.Linear).Call(1, _ => coins++)));
        var (quarter, end) = (timeline.WhenPlayed(0.25f), timeline.Over);
        test.Play(0.4);
        Assert.False(quarter.IsCompleted);
        test.Play(0.4);
        Assert.Equal((0, true, false), (coins, quarter.IsCompleted, end.IsCompleted));
        Assert.Equal(0.6f, panel.Opacity, 0.02f);
        test.Play(1.3);
        Assert.Equal((1, true, 0f), (coins, end.IsCompleted, panel.Opacity));
        Assert.True(test.Stage.UntilNextFrame.TotalSeconds > 10);

        var cut = panel.Add("Inner").Attach(new Timeline(new Clip(2))).WhenPlayed(0.5f);
        test.Play(0.5);
        Assert.False(cut.IsCompleted);
        panel.Active = false;
        Assert.True(cut.IsCompleted);
    }

    [Fact]
    public void Particles_disappear_after_a_while_and_then_let_the_stage_rest()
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

    [Fact]
    public void Particles_reach_their_target_at_the_end_of_their_lives_and_each_is_heard()
    {
        var target = test.Canvas.Add("Target").At(200, 100);
        var sparks = test.Canvas.Add("Sparks").Attach(new Particles { Target = target, FreePart = 0.5f });
        var (born, died) = (0, 0);
        sparks.Born.AddListener(() => born++);
        sparks.Died.AddListener(() => died++);
        sparks.Burst(3);
        test.Frame(1e-6);
        foreach (ref var spark in sparks.Live) spark.StartLife = spark.Life = 1;
        var start = sparks.Live[0];
        test.Play(0.4);
        Assert.Equal(start.Position.X + 0.4f * start.Velocity.X, sparks.Live[0].Position.X, 3f);
        test.Play(0.58);
        Assert.InRange((sparks.Live[0].Position - target.WorldPosition).Length(), 0, 40);
        Assert.Equal((3, 0), (born, died));
        test.Play(0.1);
        Assert.Equal(3, died);
    }
}

using System.Numerics;

namespace GinRummy.Engine.Tests;

public class TweenTests
{
    readonly TestStage test = new();

    SceneObject Card => field ??= test.Canvas.Add("Card");

    [Fact]
    public void A_card_flies_to_its_place_and_reports_its_arrival()
    {
        var events = new List<string>();
        Card.SlideTo(new(100, 40), 0.5f).Ease(Easing.Linear).After(0.25f).OnStart(() => events.Add("start")).Then(() => events.Add("end"));
        test.Play(0.2);
        Assert.Equal(Vector2.Zero, Card.LocalPosition);
        Assert.Empty(events);
        test.Play(0.3);
        Assert.Equal(50, Card.LocalPosition.X, 3f);
        test.Play(0.3);
        Assert.Equal(new(100, 40), Card.LocalPosition);
        Assert.Equal(["start", "end"], events);
        Assert.Equal(0, test.Stage.Tweens.Count);
    }

    [Fact]
    public void Axes_move_independently_and_a_moving_target_is_reached()
    {
        var target = test.Canvas.Add("Target");
        target.SlideXTo(200, 0.4f);
        Card.FlyTo(target, 0.5f);
        test.Play(0.6);
        Assert.Equal(target.WorldPosition, Card.WorldPosition);
        Card.MoveXTo(10, 0.1f);
        Card.SlideYTo(20, 0.2f);
        Card.TurnTo(90, 0.1f);
        Card.FadeTo(0.5f, 0.1f);
        Card.ScaleTo(2, 0.1f);
        test.Play(0.3);
        Assert.Equal(10, Card.WorldPosition.X, 0.001f);
        Assert.Equal(20, Card.LocalPosition.Y, 0.001f);
        Assert.Equal((90f, 0.5f, new Vector2(2)), (Card.Rotation, Card.Opacity, Card.Scale));
    }

    [Fact]
    public void A_new_movement_takes_over_the_card_and_the_old_one_still_ends_on_time()
    {
        var ends = new List<string>();
        Card.SlideTo(new(300, 0), 0.5f).Then(() => ends.Add("old"));
        test.Play(0.1);
        Card.SlideTo(new(0, 100), 0.2f).Then(() => ends.Add("new"));
        Card.ScaleTo(2, 0.2f);
        test.Play(0.25);
        Assert.Equal((new(0, 100), new Vector2(2)), (Card.LocalPosition, Card.Scale));
        Assert.True(test.Stage.Tweens.Count == 1 && !test.Stage.Tweens.IsMoving(Card));
        test.Play(0.2);
        Assert.Equal(new(0, 100), Card.LocalPosition);
        Assert.Equal(["new", "old"], ends);
    }

    [Fact]
    public void A_card_that_is_held_is_not_moved()
    {
        var ended = 0;
        Card.SlideTo(new(300, 0), 0.3f).Then(() => ended++);
        test.Play(0.1);
        Card.IsHeld = true;
        Card.LocalPosition = new(7, 7);
        Card.SlideTo(new(0, 100), 0.3f).Then(() => ended++);
        Card.TurnTo(30, 0.2f);
        test.Play(0.25);
        Assert.Equal((new(7, 7), 30f), (Card.LocalPosition, Card.Rotation));
        Card.IsHeld = false;
        test.Play(0.3);
        Assert.Equal((new(7, 7), 2), (Card.LocalPosition, ended));
    }

    [Fact]
    public void A_cancelled_tween_does_not_call_back_and_one_whose_object_is_gone_still_completes()
    {
        var called = 0;
        var cancelled = Card.MoveXTo(500, 1).Then(() => called++);
        var waiting = cancelled.Task;
        test.Stage.Post(async () => await cancelled);
        test.Play(0.1);
        Card.StopTweens();
        test.Play(2);
        Assert.True(waiting.IsCanceled);
        Assert.NotEqual(500, Card.WorldPosition.X);

        var flight = Card.MoveXTo(500, 1).Then(() => called++);
        var landed = flight.Task;
        test.Play(0.1);
        Card.Destroy();
        test.Frame();
        Assert.True(landed.IsCompletedSuccessfully);
        Assert.True(Card.MoveXTo(0, 1).Task is var late && !late.IsCompleted);
        test.Frame();
        Assert.True(late.IsCompletedSuccessfully);
        Assert.Equal(0, called);
    }

    [Fact]
    public void An_old_handle_does_not_affect_the_tween_that_replaced_it()
    {
        var first = Card.FadeTo(0, 0.1f);
        test.Play(0.2);
        var second = Card.FadeTo(1, 0.1f);
        first.Cancel();
        Assert.False(first.IsRunning);
        Assert.True(second.IsRunning);
        test.Play(0.2);
        Assert.Equal(1, Card.Opacity);
    }

    [Fact]
    public void Numbers_arrive_exactly_and_calls_repeat_until_they_are_cancelled()
    {
        var chips = 0L;
        test.Stage.Tweens.CountUp(0, 9_007_199_254_740_993, 0.2f, value => chips = value);
        var rings = 0;
        Tween bell = default;
        bell = test.Stage.Tweens.Call(0.1f, () => { if (++rings == 5) bell.Cancel(); }).Repeat();
        test.Play(2);
        Assert.Equal(9_007_199_254_740_993, chips);
        Assert.Equal(5, rings);
    }

    [Fact]
    public void Movements_allocate_no_memory_and_a_delayed_call_lets_the_stage_sleep()
    {
        test.Stage.Tweens.Call(5, () => { });
        test.Play(0.1);
        Assert.InRange(test.Stage.UntilNextFrame.TotalSeconds, 4, 5);
        for (var i = 0; i < 52; i++) test.Canvas.Add($"{i}").MoveTo(new(i, i), 100);
        test.Play(0.1);
        // If garbage is collected just then, some kilobytes are counted that nobody has allocated.
        Assert.InRange(Math.Min(Measure(), Measure()), 0, 100);

        long Measure()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            for (var i = 0; i < 60; i++) test.Stage.Advance();
            return (GC.GetAllocatedBytesForCurrentThread() - before) / 60;
        }
    }

    [Theory]
    [InlineData(nameof(Easing.Linear)), InlineData(nameof(Easing.InOutSine)), InlineData(nameof(Easing.OutSine))]
    [InlineData(nameof(Easing.InQuad)), InlineData(nameof(Easing.InCubic)), InlineData(nameof(Easing.OutCubic))]
    [InlineData(nameof(Easing.InOutCubic)), InlineData(nameof(Easing.InQuint))]
    [InlineData(nameof(Easing.InBack)), InlineData(nameof(Easing.OutBack))]
    public void Easings_lead_from_start_to_end(string name)
    {
        var ease = typeof(Easing).GetMethod(name)!.CreateDelegate<Func<float, float>>();
        Assert.Equal(0, ease(0), 0.00001f);
        Assert.Equal(1, ease(1), 0.00001f);
        var slowStart = ease(0.1f) < 0.1f;
        Assert.Equal(name.StartsWith("In"), slowStart);
    }

    [Fact]
    public void A_curve_goes_through_its_points_and_never_beyond()
    {
        var curve = new Curve((0, 0), (0.4f, 1), (0.6f, 1), (1, 0.2f));
        Assert.Equal([0, 0, 1, 1, 0.2f, 0.2f], new[] { -1, 0, 0.4f, 0.6f, 1, 2 }.Select(curve.At));
        Assert.All(Enumerable.Range(0, 101), i => Assert.InRange(curve.At(i / 100f), 0, 1.00001f));
        Assert.InRange(curve.At(0.2f), 0.4f, 0.8f);
    }
}

using System.Collections;
using SkiaSharp;

namespace GinRummy.Engine.Tests;

public class StageTests
{
    readonly TestStage test = new();

    [Fact]
    public void The_stage_uses_the_clock_it_was_given()
    {
        var rang = 0;
        test.Stage.Routines.Start(Ring());
        test.Play(600);
        Assert.Equal(10, rang);

        IEnumerator Ring()
        {
            while (true)
            {
                yield return Wait.Seconds(59.9f);
                rang++;
            }
        }
    }

    [Fact]
    public void Routines_wait_for_frames_time_conditions_tasks_and_each_other()
    {
        var steps = new List<string>();
        var ready = false;
        var task = new TaskCompletionSource();
        var routine = test.Stage.Routines.Start(Outer());
        Assert.Equal(["begin"], steps);
        test.Frame();
        Assert.Equal("inner", steps[^1]);
        test.Play(0.5);
        Assert.Equal("inner", steps[^1]);
        test.Play(0.6);
        Assert.Equal("inner done", steps[^1]);
        ready = true;
        test.Frame();
        Assert.Equal("condition", steps[^1]);
        task.SetResult();
        test.Frame();
        Assert.Equal("task", steps[^1]);
        test.Stage.Routines.Stop(routine);
        Assert.Equal("cleaned", steps[^1]);
        Assert.True(routine.IsDone);

        IEnumerator Outer()
        {
            steps.Add("begin");
            try
            {
                yield return null;
                yield return Inner();
                yield return Wait.Until(() => ready);
                steps.Add("condition");
                yield return task.Task;
                steps.Add("task");
                yield return Wait.Seconds(1000);
                steps.Add("never");
            }
            finally
            {
                steps.Add("cleaned");
            }
        }

        IEnumerator Inner()
        {
            steps.Add("inner");
            yield return Wait.Seconds(1);
            steps.Add("inner done");
        }
    }

    [Fact]
    public void An_error_ends_only_its_routine_and_those_waiting_for_it()
    {
        var broken = test.Stage.Routines.Start(Break());
        var waiting = test.Stage.Routines.Start(For(broken));
        test.Stage.Routines.Start(BreakWhileWaiting());
        var other = test.Stage.Routines.Start(EachFrame());
        Assert.Throws<AggregateException>(() => test.Play(0.1));
        Assert.Equal(["broken", "broken too"], test.TakeErrors().Select(error => error.Message));
        test.Play(0.1);
        Assert.True(broken.IsDone && waiting.IsDone && waiting.Error != null && !other.IsDone);

        static IEnumerator Break()
        {
            yield return null;
            throw new InvalidOperationException("broken");
        }

        static IEnumerator BreakWhileWaiting() { yield return Wait.Until(() => throw new InvalidOperationException("broken too")); }
        static IEnumerator For(Routine routine) { yield return routine; }
    }

    [Fact]
    public void A_failed_task_fails_its_routine_and_a_routine_ends_with_its_component()
    {
        var broken = test.Stage.Routines.Start(For(Task.FromException(new InvalidOperationException("broken"))));
        Assert.Throws<AggregateException>(() => test.Play(0.1));
        Assert.Equal("broken", Assert.Single(test.TakeErrors()).Message);
        var owned = test.Stage.Routines.Start(EachFrame(), test.Canvas.Add<Button>("Button"));
        test.Find("Button").Destroy();
        test.Frame();
        Assert.True(broken.IsDone && owned.IsDone);

        static IEnumerator For(Task task) { yield return task; }
    }

    [Fact]
    public void Code_after_an_await_runs_on_the_main_thread()
    {
        var answer = new TaskCompletionSource();
        var threads = new List<int>();
        test.Stage.Post(async () =>
        {
            await answer.Task;
            threads.Add(Environment.CurrentManagedThreadId);
        });
        test.Frame();
        var other = new Thread(answer.SetResult);
        other.Start();
        other.Join();
        Assert.Empty(threads);
        test.Frame();
        Assert.Equal([Environment.CurrentManagedThreadId], threads);
    }

    [Fact]
    public void The_next_frame_is_never_the_current_one()
    {
        var frames = new List<long>();
        test.Stage.Post(Count);
        test.Frame().Frame().Frame();
        Assert.Equal([1, 2, 3], frames);

        async void Count()
        {
            for (var i = 0; i < 3; i++, await test.Stage.NextFrame()) frames.Add(test.Stage.FrameCount);
        }
    }

    [Fact]
    public void A_still_stage_sleeps_and_draws_nothing()
    {
        var box = test.Canvas.Add("Box");
        test.Play(0.1);
        var drawn = test.Redraws;
        test.Play(1);
        Assert.Equal(drawn, test.Redraws);
        Assert.InRange(test.Stage.UntilNextFrame.TotalSeconds, 10, 4000);
        box.Position += new System.Numerics.Vector2(1, 0);
        test.Frame();
        Assert.Equal(drawn + 1, test.Redraws);

        // Something that moves in a hidden object needs no new picture.
        var hidden = test.Canvas.Add("Panel").Hidden().Add("Box");
        test.Stage.Scenes.Register("Popup", _ => { });
        test.Stage.Scenes.Load("Popup");
        test.Play(0.1);
        hidden.TurnTo(90, 0.2f);
        test.Play(0.3);
        Assert.Equal(drawn + 2, test.Redraws);
        test.Stage.Ground.IsFrozen = true;
        box.TurnTo(90, 0.2f);
        test.Play(0.3);
        Assert.Equal(drawn + 3, test.Redraws);
        test.Stage.Ground.IsFrozen = false;
        test.Frame();
        Assert.Equal(drawn + 4, test.Redraws);
    }

    [Fact]
    public void Animations_do_not_skip_after_a_long_halt_but_a_planned_sleep_counts()
    {
        test.Play(0.1);
        var before = test.Stage.Now;
        var busy = test.Stage.Routines.Start(EachFrame());
        test.Frame();
        test.Frame(20);
        Assert.InRange(test.Stage.Now - before, 0, 0.3);
        test.Stage.Routines.Stop(busy);
        test.Play(0.1);
        before = test.Stage.Now;
        test.Frame(20);
        Assert.Equal(20, test.Stage.Now - before, 2);
    }

    static IEnumerator EachFrame()
    {
        while (true) yield return null;
    }

    [Fact]
    public void Scenes_load_side_by_side_and_leave_at_the_end_of_the_frame()
    {
        test.Stage.Scenes.Register("Home", scene => scene.Canvas.Add("Title"));
        test.Stage.Scenes.Register("Broken", _ => throw new InvalidOperationException("no content"));
        var load = test.Stage.Scenes.Load("Home", held: true);
        Assert.False(load.Progress >= 0.85);
        test.Play(0.1);
        Assert.True(load.Progress >= 0.85 && !load.IsDone && test.Stage.Scenes.Named("Title") == null);
        load.Release();
        test.Play(0.1);
        Assert.Same(load.Scene, test.Stage.Scenes.Last);
        Assert.True(test.Find("Title").IsActive);
        var unload = test.Stage.Scenes.Unload(load.Scene);
        Assert.False(unload.IsCompleted);
        test.Frame();
        Assert.True(unload.IsCompleted);
        Assert.Single(test.Stage.Scenes.Loaded);

        var broken = test.Stage.Scenes.Load("Broken");
        test.Play(0.1);
        Assert.Equal("no content", broken.Task.Exception?.InnerException?.Message);
        Assert.Throws<ArgumentException>(() => test.Stage.Scenes.Load("Nowhere"));
    }

    [Fact]
    public void The_overlay_is_above_scenes_that_are_loaded_later()
    {
        var clicks = 0;
        test.Stage.Overlay.Canvas.Add<Button>("Notice").Size(100, 100).OnClick(() => clicks++).Object.Add<Shade>("Red")
            .Fill().Colour = SKColors.Red;
        test.Stage.Scenes.Register("Home",
            scene => scene.Canvas.Add<Button>("Everywhere").Fill().Object.Add<Shade>("Blue").Fill().Colour = SKColors.Blue);
        test.Stage.Scenes.Load("Home");
        using var picture = test.Play(0.1).Picture();
        Assert.Equal((SKColors.Red, SKColors.Blue), (picture.GetPixel(270, 480), picture.GetPixel(10, 10)));
        test.Tap("Notice");
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void An_error_in_one_component_stops_nothing_else()
    {
        var (good, list) = (0, test.Canvas.Add<ListView<int>>("List"));
        test.Canvas.Add<Faulty>("Faulty");
        test.Canvas.Add<Shade>("Red").Fill().Colour = SKColors.Red;
        test.Stage.Scenes.Register("Home", scene =>
        {
            scene.Canvas.Add<Ending>("Good").Told += () => good++;
            scene.Canvas.Add<Ending>("Bad").Told += () => throw new InvalidOperationException("ends badly");
        });
        var load = test.Stage.Scenes.Load("Home");
        test.Play(0.1);
        using (var picture = test.Picture()) Assert.Equal(SKColors.Red, picture.GetPixel(270, 480));
        test.Picture().Dispose();
        Assert.Equal("can't be drawn", Assert.Single(test.TakeErrors()).Message);

        Assert.Throws<InvalidOperationException>(() => list.SetItems([1]));
        var unload = test.Stage.Scenes.Unload(load.Scene);
        Assert.Throws<AggregateException>(() => test.Frame());
        Assert.Equal((2, 1, true), (test.TakeErrors().Length, good, unload.IsCompleted));

        test.Stage.SizeChanged += () => throw new InvalidOperationException($"{SynchronizationContext.Current == test.Stage.Context}");
        test.Stage.Resized(600, 960, 1);
        Assert.Equal("True", Assert.Single(test.TakeErrors()).Message);
    }

    sealed class Faulty : Graphic
    {
        public override void Draw(Painter painter) => throw new InvalidOperationException("can't be drawn");
    }

    sealed class Ending : Component
    {
        public event Action? Told;
        protected override void Destroyed() => Told?.Invoke();
    }

    /// <summary>Sleeps as a window does: until there is something to do.</summary>
    void PlayAndSleep(double seconds)
    {
        while (Math.Max(test.Stage.UntilNextFrame.TotalSeconds, 1 / 60.0) is var pause && pause < seconds)
        {
            seconds -= pause;
            test.Frame(pause);
        }
    }

    [Fact]
    public void The_stage_does_not_sleep_while_there_is_work_left()
    {
        var (told, box) = (0, test.Canvas.Add("Box"));
        var line = test.Canvas.Add<Line>("Line").Size(100, 100);
        box.After(100, () => { }).Task.ContinueWith(_ => told++, TaskContinuationOptions.ExecuteSynchronously);
        test.Stage.Routines.Start(Outer());
        PlayAndSleep(0.5);
        // Work may arrive at the last moment of a frame.
        test.Stage.AtEndOfFrame(() => test.Stage.AtEndOfFrame(() => test.Stage.Post(() =>
        {
            box.Destroy();
            line.Object.Add("Late").Size(10, 10);
        })));
        PlayAndSleep(2);
        Assert.Null(test.Canvas.Child("Box"));
        Assert.Equal((2, 100), (told, test.Find("Late").Width));

        IEnumerator Outer()
        {
            yield return test.Stage.Routines.Start(Inner());
            told++;
        }

        static IEnumerator Inner() { yield return Wait.Seconds(1); }
    }

    [Fact]
    public void Work_that_keeps_adding_more_work_does_not_stop_the_game()
    {
        var rounds = 0;
        test.Stage.Post(async () => { while (rounds < 1_000_000) { rounds++; await Task.Yield(); } });
        test.Frame();
        Assert.InRange(rounds, 1, 10_000);
        rounds = int.MaxValue;
    }

    [Fact]
    public void A_scene_fits_the_window_that_it_appears_in()
    {
        test.Stage.Scenes.Register("Home", scene => Assert.Equal(540, scene.Canvas.Add("Panel").Fill().Width));
        var load = test.Stage.Scenes.Load("Home", held: true);
        test.Play(0.1);
        test.Stage.Resized(1440, 1920, 2);
        load.Release();
        test.Play(0.1);
        Assert.Equal(720, test.Find("Panel").Width);
    }
}

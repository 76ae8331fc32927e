using System.Numerics;

namespace GinRummy.Engine.Tests;

public class AnimatorTests
{
    static readonly Machine Fader = new Machine()
        .State("Open", new Clip().Fade("Cover", 0)).Go("Closing", "fadeOut")
        .State("Closing", new Clip(0.4f).Fade("Cover", 1)).Then("Closed")
        .State("Closed").Go("Opening", "fadeIn")
        .State("Opening", new Clip(0.2f).Fade("Cover", 0)).Then("Open");

    readonly TestStage test = new();
    readonly List<string> reports = [];

    Animator Play(Machine machine, params string[] children)
    {
        var node = test.Canvas.Add("Thing");
        foreach (var child in children) node.Add(child);
        var animator = node.Attach(new Animator(machine));
        animator.Entered.AddListener(state => reports.Add("> " + state.Name));
        animator.Ended.AddListener(state => reports.Add("| " + state.Name));
        return animator;
    }

    string[] Reports()
    {
        var taken = reports.ToArray();
        reports.Clear();
        return taken;
    }

    [Fact]
    public void A_machine_moves_its_children_and_reports_each_state()
    {
        var animator = Play(Fader, "Cover").OnLeave("Closing", () => reports.Add("< Closing"));
        var cover = test.Find("Cover");
        test.Frame();
        Assert.Equal(0, cover.Opacity);
        animator.SetTrigger("fadeOut");
        test.Play(0.2);
        Assert.InRange(cover.Opacity, 0.5f, 0.95f);
        Assert.Equal(["> Open", "| Open", "> Closing"], Reports());
        test.Play(0.3);
        Assert.Equal(1, cover.Opacity);
        Assert.Equal(["| Closing", "< Closing", "> Closed", "| Closed"], Reports());
        test.Play(1);
        Assert.Empty(reports);
        Assert.True(test.Stage.UntilNextFrame.TotalSeconds > 10, "An animator at rest keeps the stage awake");
    }

    [Fact]
    public void A_skipped_state_reports_its_end_at_once_and_still_makes_its_calls()
    {
        var landed = 0;
        var animator = Play(new Machine()
            .State("Idle").Go("Flight", "start")
            .State("Flight", new Clip(5).Call(4.9f, _ => landed++)).Then("Done")
            .State("Done")
            .Any("Done", "skip"));
        animator.SetTrigger("start");
        test.Play(0.5);
        animator.SetTrigger("skip");
        test.Play(0.5);
        Assert.Equal(1, landed);
        Assert.Equal(["> Idle", "| Idle", "> Flight", "| Flight", "> Done", "| Done"], Reports());
    }

    [Fact]
    public void Layers_play_side_by_side_and_names_may_be_short_or_full()
    {
        var animator = Play(new Machine("Cards")
            .State("Still").Go("Sort.Sort", "sort")
            .State("Sort.Sort", 0.2f).Then("Still", "count > 2", "!locked")
            .Layer("Lock")
            .State("Free").Go("Locked", "locked")
            .State("Locked").Go("Free", "!locked"));
        var entered = 0;
        foreach (var name in new[] { "Sort", "Sort.Sort", "Cards.Sort.Sort", "Lock.Locked" }) animator.OnEnter(name, () => entered++);
        animator.SetTrigger("sort");
        animator.SetBool("locked", true);
        test.Play(0.5);
        Assert.Equal(4, entered);
        Reports();
        animator.SetFloat("count", 3);
        test.Frame().Frame();
        Assert.Empty(reports);
        animator.SetBool("locked", false);
        test.Frame().Frame();
        Assert.Equal(["> Free", "> Still"], Reports().Where(report => report[0] == '>').Order());
    }

    [Fact]
    public void All_layers_see_a_trigger_and_a_listener_may_fire_the_next()
    {
        var animator = Play(new Machine("One")
            .State("A").Go("B", "start")
            .State("B").Go("C", "next")
            .State("C")
            .Layer("Two")
            .State("D").Go("E", "start")
            .State("E"));
        animator.OnEnter("E", () => animator.SetTrigger("next"));
        test.Play(0.1);
        animator.SetTrigger("start");
        test.Play(0.1);
        Assert.Equal(["> C", "> E"], reports.Intersect(["> C", "> E"]).Order());
    }

    [Fact]
    public void Hiding_the_object_resets_everything()
    {
        var animator = Play(Fader, "Cover");
        var cover = test.Find("Cover");
        cover.Opacity = 0.7f;
        animator.SetTrigger("fadeOut");
        test.Play(1);
        animator.Object.Active = false;
        Assert.Equal(0.7f, cover.Opacity);
        animator.SetTrigger("fadeOut");
        test.Frame();
        Reports();
        animator.Object.Active = true;
        test.Play(0.1);
        Assert.Equal(["> Open", "| Open"], Reports());
        Assert.Equal(0, cover.Opacity);

        animator.Enabled = false;
        animator.SetTrigger("fadeOut");
        test.Play(1);
        Assert.Empty(Reports());
        animator.Enabled = true;
        test.Play(1);
        Assert.Equal(["> Closing", "| Closing", "> Closed", "| Closed"], Reports());
    }

    [Fact]
    public void A_listener_may_hide_the_object_and_show_it_again()
    {
        var animator = Play(new Machine().State("A").Layer("Two").State("B"));
        animator.OnEnter("A", () =>
        {
            if (reports.Count > 3) return;
            animator.Object.Active = false;
            animator.Object.Active = true;
        });
        test.Play(0.1);
        Assert.Equal(["> A", "> A", "> A", "> A", "> B", "| A", "| B"], Reports());
    }

    [Fact]
    public void Lines_of_a_clip_follow_each_other_and_loops_start_over()
    {
        var rings = 0;
        var animator = Play(new Machine()
            .State("Shine", new Clip(1)
                .Move("Star", 100, 0).From(-100, 0).During(0, 0.5f).Ease(Easing.Linear)
                .Move("Star", 100, 50).During(0.5f, 0.5f).Ease(Easing.Linear)
                .Call<Animator>(0.25f, _ => rings++)
                .Loop()), "Star");
        var star = test.Find("Star");
        test.Frame(1e-6).Play(0.25);
        Assert.Equal(0, star.Shift.X, 4f);
        test.Play(0.5);
        Assert.Equal(25, star.Shift.Y, 4f);
        Assert.Equal(Vector2.Zero, star.Position);
        test.Play(0.5);
        Assert.Equal(0, star.Shift.X, 4f);
        test.Play(2.5);
        Assert.Equal(4, rings);
        Assert.Equal(["> Shine", "| Shine"], Reports());

        // It still moves in a game that has been open for a week.
        animator.Speed = 7 * 24 * 3600 * 60;
        test.Frame();
        animator.Speed = 1;
        var before = star.Shift;
        test.Frame();
        Assert.NotEqual(before, star.Shift);
    }

    [Fact]
    public void An_unknown_name_fails_a_test_but_never_stops_the_game()
    {
        var animator = Play(Fader, "Cover");
        Assert.Throws<InvalidOperationException>(() => animator.SetTrigger("fadeout"));
        Assert.Throws<InvalidOperationException>(() => animator.OnEnd("Animation_Finished", () => { }));
        Assert.Throws<InvalidOperationException>(() => Play(new Machine().State("A").Then("B")));
        test.Stage.IsStrict = false;
        animator.SetTrigger("fadeout");
        Play(new Machine().State("A", new Clip().Fade("Nobody", 1)).Then("B"));
        test.Play(0.1);
        Assert.Equal(["> Open", "| Open", "> A", "| A"], Reports());
    }

    [Fact]
    public void Playing_a_trigger_is_done_when_its_state_has_ended_or_the_object_is_gone()
    {
        var card = test.Canvas.Add("Card");
        var animator = card.Attach(new Animator(new Machine().Any("Jump", "jump").State("Rest").State("Jump", 0.3f).Then("Rest")));
        test.Frame();
        var first = animator.Play("jump", "Jump");
        test.Play(0.1);
        Assert.False(first.IsCompleted);
        test.Play(0.3);
        Assert.True(first.IsCompleted);
        var second = animator.Play("jump", "Jump");
        card.Destroy();
        test.Frame();
        Assert.True(second.IsCompleted && animator.Play("jump", "Jump").IsCompleted);
    }
}

namespace GinRummy.Game.Tests;

public class CoreTests
{
    sealed record Numbered(int Number) : Action;

    [Fact]
    public void An_enqueue_wakes_the_listener_once_and_actions_added_by_it_wait_their_turn()
    {
        var queue = new EventStream();
        var handled = new List<int>();
        queue.Enqueue(new Numbered(1));
        queue.Register(Drain);
        queue.Enqueue(new Numbered(2));
        Assert.Equal([1, 2, 11, 12], handled);
        queue.Register(null);
        queue.Enqueue(new Numbered(3));
        Assert.Equal((1, 4), (queue.CountEvents(), handled.Count));
        Assert.Equal(new Numbered(3), queue.Dequeue());

        void Drain()
        {
            while (queue.Dequeue() is Numbered action)
            {
                handled.Add(action.Number);
                if (action.Number < 10) queue.Enqueue(new Numbered(action.Number + 10));
            }
            queue.Register(Drain);
        }
    }

    [Fact]
    public void The_classic_game_has_two_names()
    {
        Assert.All(["classic", "Classic", "CLASSIC"], name => Assert.Equal(GameVariant.Classic, new GameVariant(name)));
        Assert.NotEqual(GameVariant.Classic, new GameVariant("Target"));
        Assert.Equal("target", (string?)new GameVariant("classic"));
        Assert.True(new GameVariant("").IsValid());
        Assert.False(new GameVariant(null).IsValid());
    }

    [Fact]
    public void A_name_cut_in_the_middle_of_an_emoji_leaves_the_others_readable()
    {
        var names = Json.Read<string[]>("""["Ann\ud83d", "\ud83d\ude00 \\ud83d", "\ude00\"", "Bob"]""");
        Assert.Equal(["Ann\uFFFD", "😀 \\ud83d", "\uFFFD\"", "Bob"], names!);
    }

    [Fact]
    public void A_handle_ends_everything_that_it_holds()
    {
        using var test = new GinRummy.Tests.TestStage();
        var card = test.Canvas.Add("Card");
        var called = 0;
        var handle = new AnimationHandle();
        handle += card.FadeTo(0, 1).Then(() => called++);
        handle += card.After(0.5f, () => called++);
        handle += test.Stage.Routines.Start(Count());
        test.Play(0.2);
        handle.Dispose();
        handle.Dispose();
        test.Play(2);
        Assert.Equal(0, called);
        Assert.InRange(card.Opacity, 0.01f, 0.99f);

        System.Collections.IEnumerator Count()
        {
            yield return Wait.Seconds(0.5f);
            called++;
        }
    }
}

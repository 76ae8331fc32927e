namespace GinRummy.Game.Tests;

public sealed class MutationsTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public MutationsTests() => game = new(bindings => bindings.Instance(backend));

    Mutations Mutations => game.Game.Resolve<Mutations>();
    TestStage Test => game.Test;

    public void Dispose() => game.Dispose();

    Task<string> Open() => Mutations.Ask(new Mutation<string>("mutation {open}"));

    [Theory]
    [InlineData(0)]
    [InlineData(503)]
    public async Task A_call_is_repeated_until_there_is_an_answer(int status)
    {
        var opened = Open();
        for (var attempt = 0; attempt < 5; attempt++)
        {
            backend.Fail("open", status: status);
            Assert.False(opened.IsCompleted);
            Test.PlayUntil(() => backend.Requests.Count == attempt + 2);
        }
        // When the network is back, the next attempt is made right away.
        backend.Fail("open");
        game.Enqueue(new OnlineAction());
        Test.Play(0.1);
        backend.Answer("open", """{"data": {"open": "a box"}}""");
        Test.Frame();
        Assert.True(opened.IsCompleted);
        Assert.Equal("a box", await opened);
        Assert.Equal(7, backend.Ids.Count);
        Assert.Single(backend.Ids.Distinct());
    }

    [Theory]
    [InlineData(400)]
    [InlineData(500)]
    public void A_refused_change_has_failed_and_the_next_tap_is_a_new_request(int status)
    {
        var refused = Open();
        backend.Fail("open", status: status);
        Test.Frame();
        Assert.Equal(status, Assert.IsType<ResponseException>(refused.Exception!.InnerException).StatusCode);
        Open().Forget();
        Assert.Equal(2, backend.Ids.Distinct().Count());
    }

    [Fact]
    public async Task A_change_whose_answer_the_server_has_forgotten_was_made_and_is_looked_up()
    {
        var isReloaded = false;
        game.App.AddListener<OutOfStepAction>((_, _) => isReloaded = true);
        var opened = Open();
        backend.Fail("open", status: 410);
        Test.Play(0.1);
        await Assert.ThrowsAsync<ForgottenAnswerException>(() => opened);
        Assert.True(isReloaded);
    }

    [Fact]
    public void A_second_tap_waits_for_the_same_call_and_its_effects_happen_once()
    {
        var effects = 0;
        foreach (var _ in new[] { 1, 2 }) Tap().Forget();
        backend.Answer("open", """{"data": {"open": "a box"}}""");
        Test.Play(0.1);
        Assert.Equal(1, effects);

        // Two screens may wait for the same change, and both show its outcome.
        var taps = new[] { 1, 2 }.Select(_ => Mutations.Once("box", Tap)).ToArray();
        backend.Answer("open", """{"data": {"open": "a box"}}""");
        Test.Play(0.1);
        Assert.Equal((2, true), (effects, taps.All(tap => tap.IsCompletedSuccessfully)));
        Assert.Equal(2, backend.Requests.Count);

        async Task Tap()
        {
            await Open();
            effects++;
        }
    }

    [Fact]
    public void Nobody_has_to_wait_for_long_and_late_answers_still_count()
    {
        var isReloaded = false;
        game.App.AddListener<OutOfStepAction>((_, _) => isReloaded = true);
        var waiting = game.Game.Resolve<AnswerTimeout>().For(Open());
        Test.Play(14);
        Assert.False(waiting.IsCompleted);
        Test.Play(1.1);
        Assert.True(waiting.IsCanceled);
        Assert.NotNull(Test.Stage.Overlay.Canvas.Child("Toast"));
        backend.Answer("open", """{"data": {"open": "a box"}}""");
        Test.Play(0.1);
        Assert.True(isReloaded);
    }

    [Fact]
    public void Nothing_is_requested_in_the_name_of_another_player()
    {
        var opened = Open();
        backend.Fail("open");
        backend.SignIn("1002");
        Test.Play(10);
        Assert.True(opened.IsCanceled);
        Assert.Single(backend.Requests);
        Assert.True(Open().IsCanceled);
        Assert.Single(backend.Requests);
    }
}

namespace GinRummy.Game.Tests;

public sealed class InboxServiceTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;
    readonly List<int> heard = [];

    public InboxServiceTests()
    {
        game = new(bindings =>
        {
            bindings.Instance(backend);
            InventoryInstaller.Install(bindings);
            RewardsInstaller.Install(bindings);
            InboxInstaller.Install(bindings);
        });
        game.App.AddListener<RefreshInboxAction>((action, _) => heard.Add(action.inbox.Count));
    }

    public void Dispose() => game.Dispose();

    InboxService Inbox => game.Game.Resolve<InboxService>();

    [Fact]
    public void News_that_comes_while_the_messages_are_loading_is_not_lost()
    {
        game.Enqueue(new RequestInboxAction());
        game.Enqueue(new RequestInboxAction());
        Assert.Single(backend.Requests, request => request.Contains("{me {inbox"));
        backend.Answer("{me {inbox", """{"data":{"me":{"inbox":[]}}}""");
        game.Test.Frame();
        Assert.Empty(heard);
        backend.Answer("{me {inbox", """{"data":{"me":{"inbox":[{"type":"a","messageId":"b"}]}}}""");
        game.Test.Frame();
        Assert.All(heard, count => Assert.Equal(1, count));
        Assert.NotEmpty(heard);
    }

    [Fact]
    public void Messages_stay_when_the_server_is_down_and_are_deleted_only_once()
    {
        Inbox.SetData([new() { messageId = "b" }]);
        game.Enqueue(new RequestInboxAction());
        backend.Fail("{me {inbox");
        game.Test.Frame();
        Assert.True(Inbox.HasMessage("b"));
        Inbox.RemoveEntries("b");
        Assert.False(Inbox.HasMessage("b"));
        // An answer without errors is enough, even if it is empty.
        backend.Answer("deleteInboxMessages", """{"data": {} }""");
        game.Test.Play(30);
        Assert.Single(backend.Requests, request => request.Contains("deleteInboxMessages"));
    }

    [Fact]
    public void The_result_of_a_match_brings_messages()
    {
        game.Enqueue(new GameResultReadyAction(new() { inbox = [new() { messageId = "c" }] }));
        Assert.True(Inbox.HasMessage("c"));
    }

    [Fact]
    public void A_letter_that_comes_while_the_letters_are_loading_is_not_lost()
    {
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        var letters = game.Game.Resolve<LetterService>();
        letters.Load().Forget();
        letters.Load().Forget();
        Assert.Single(backend.Requests);
        backend.Answer("letters", """[{"id":"welcome"}]""");
        game.Test.Frame();
        backend.Answer("letters", """[{"id":"welcome"},{"id":"knock"}]""");
        game.Test.Frame();
        Assert.Equal(2, letters.All.Count);
    }

    [Fact]
    public void A_letter_that_was_thrown_away_does_not_come_back_with_a_slow_answer()
    {
        const string Before = """[{"id":"welcome"},{"id":"knock","isRead":true}]""", Request = """letters{"read":[],"thrownAway":[""";
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        var letters = game.Game.Resolve<LetterService>();
        letters.Load().Forget();
        backend.Answer(Request + "]", Before);
        game.Test.Frame();
        letters.Load().Forget();
        letters.Delete(letters.All[0]);
        backend.Answer(Request + "\"", "[]");
        game.Test.Frame();
        backend.Answer(Request + "]", Before);
        game.Test.Frame();
        Assert.True(Assert.Single(letters.All).isRead);
    }
}

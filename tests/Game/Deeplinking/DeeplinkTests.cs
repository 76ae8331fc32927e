using System.Collections.Concurrent;

namespace GinRummy.Game.Tests;

public sealed class DeeplinkTests : IDisposable
{
    const string Game = "com.velloran.cardgame://?";

    readonly List<string> followed = [];
    readonly GameStage game;

    public DeeplinkTests()
    {
        game = new(bindings =>
        {
            DeeplinkInstaller.Install(bindings);
            bindings.Instance(new StartLink(Game + "open=offer&name=first"));
            foreach (var scene in new[] { SceneNames.Boot, SceneNames.Home, SceneNames.Shop, SceneNames.Settings, "Match" })
                bindings.Screen<PlainScene>(scene, scene == SceneNames.Shop ? SceneKind.OpensByName : SceneKind.Plain);
            bindings.Link("open=offer", link => Follow("offer", link));
            bindings.Link("goto=broken", _ => throw new InvalidOperationException());
            bindings.Link("goto=friends", link => Follow("friends", link), [SceneNames.Settings]);
            bindings.Link("action=campaign", link => Follow("campaign", link));
        });
        game.App.AddListener<RawDeeplinkAction>((action, _) => followed.Add(action.deeplink.Replace(Game, "")));
    }

    public void Dispose() => game.Dispose();

    DeeplinkDispatcher Links => game.Game.Resolve<DeeplinkDispatcher>();

    FollowedAction Follow(string what, ParsedDeeplink link)
    {
        followed.Add($"{what} {string.Join(' ', link.arguments.Values)}{(link.isFromOutside ? "" : " (own)")}");
        return new();
    }

    string[] Send(params string[] links)
    {
        followed.Clear();
        foreach (var link in links) Links.DispatchDeeplink(link);
        game.Test.Play(0.5);
        return [.. followed];
    }

    [Theory]
    [InlineData("com.velloran.cardgame://?goto=shop&section=gems", "goto=shop section=gems")]
    [InlineData("https://example.com/any/page?url=a%3Db%2Bc+d&x=1=2&empty&last=", "url=a=b+c d x=1 last=")]
    [InlineData("com.velloran.cardgame://?action=openurl&campaign=x%2Cy", "action=campaign campaign=x,y")]
    [InlineData("com.velloran.cardgame://?", null)]
    public void Links_are_words_after_a_question_mark(string link, string? words) =>
        Assert.Equal(words, ParsedDeeplink.Parse(link, true) is { } parsed
            ? string.Join(' ', parsed.arguments.Select(word => $"{word.Key}={word.Value}")) : null);

    [Theory]
    [InlineData("https://cards.example/media/applink?referrer=YWN0aW9uPXJlZmVycmFsJnVzZXJpZD11MQ%3d%3d",
        "com.velloran.cardgame://cards.example/media/applink?action=referral&userid=u1")]
    [InlineData("https://cards.example/media/applink?referrer=%21&x=1", null)]
    [InlineData("https://cards.example/media/applink?campaign=spring", null)]
    [InlineData("https://cards.example/?goto=shop&referrer=facebook", null)]
    [InlineData("com.velloran.cardgame://?goto=shop", null)]
    [InlineData("no link", null)]
    public void A_friends_link_wraps_a_link_into_the_game(string link, string? wrapped)
    {
        Assert.Equal(wrapped ?? link, WrappedLink.Unwrap(link));
        if (wrapped != null) Assert.Equal(link, WrappedLink.Make("cards.example", "action=referral&userid=u1"));
    }

    /// <summary>Whoever sent the last one has cut off the end of what it wraps, so it can't be followed.</summary>
    [Theory]
    [InlineData("com.velloran.cardgame://?action=migration&userid=secret12")]
    [InlineData("https://cards.example/media/applink?referrer=YWN0aW9uPW1pZ3JhdGlvbiZ1c2VyaWQ9c2VjcmV0MTI%3D")]
    [InlineData("https://cards.example/media/applink?referrer=YWN0aW9uPW1pZ3JhdGlvbiZ1c2VyaWQ9c2VjcmV0MTI")]
    public void The_code_that_moves_a_player_is_not_logged(string link)
    {
        var log = new ConcurrentQueue<string>();
        EngineConsole.Written += Listen;
        Send(link);
        EngineConsole.Written -= Listen;
        Assert.Contains(log, line => line.StartsWith("Deeplink: ") && line.EndsWith('…'));
        Assert.DoesNotContain(log, line => line.Contains("secret12") || line.Contains("c2VjcmV0"));

        void Listen(ConsoleLine line) => log.Enqueue(line.Text);
    }

    [Fact]
    public void A_file_is_no_link() => Assert.Null(ParsedDeeplink.Parse(Path.GetTempPath() + "a?goto=shop", true));

    [Fact]
    public void A_bad_link_does_not_stop_the_next_one()
    {
        game.Open(SceneNames.Home);
        Links.Initialize();
        Assert.Equal(
            ["goto=broken", "open=nothing", "goto=Nowhere", "goto=friends", "open=offer&name=a b", "offer offer a b"],
            Send("no link", Game + "goto=shop&goto=shop", Game + "goto=broken", Game + "open=nothing", Game + "goto=Nowhere",
                Game + "goto=friends", Game + "open=offer&name=a b"));
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
        Send(Game + "goto=Shop");
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_link_waits_while_the_player_is_busy()
    {
        game.Open(SceneNames.Boot);
        Assert.Empty(Send(Game + "open=offer&name=second"));
        Links.Initialize();
        Assert.Equal(["open=offer&name=second", "open=offer&name=first"], followed);
        Assert.Equal(Game + "open=offer&name=first", game.Dispatcher.AppState.pushDeeplink);

        game.Open(SceneNames.Settings);
        Assert.Equal(["goto=friends", "friends friends"], Send(Game + "goto=friends"));
        game.Open("Match");
        Assert.Equal(["action=Campaign"], Send(Game + "action=Campaign"));
        Assert.Equal(Game + "action=Campaign", game.Dispatcher.AppState.pushDeeplink);
    }

    [Fact]
    public void A_link_that_has_led_to_the_shop_during_the_start_brings_the_rest_at_home()
    {
        game.Open(SceneNames.Boot);
        Links.Initialize();
        Send(Game + "goto=shop&campaign=welcome&");
        game.Assume(state => state with { deeplinkScene = SceneNames.Shop });
        game.Open(SceneNames.Shop).Open(SceneNames.Home);
        Assert.Contains("campaign welcome campaign", Send(game.Dispatcher.AppState.pushDeeplink!));
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_link_sets_the_number_on_the_icon_until_the_player_is_back()
    {
        game.Open(SceneNames.Home);
        Links.Initialize();
        Send(Game + "action=SetBadge&count=3", Game + "action=setbadge&count=many", Game + "action=setbadge");
        Assert.Equal(3, game.Game.Resolve<AppBadge>().Count);
        game.Assume(state => state with { featureFlags = ["IosNotificationBadgeReset"] });
        game.Enqueue(new EnterForegroundAction());
        game.Test.Play(0.1);
        Assert.Equal(0, game.Game.Resolve<AppBadge>().Count);
    }

    [Theory]
    [InlineData("https://example.com/?player={vlid}", "https://example.com/?player=me")]
    [InlineData("https%3A%2F%2Fexample.com%2F%3Fq%3Da%2520b", "https://example.com/?q=a%20b")]
    [InlineData("https://example.com/?q=a%26b", "https://example.com/?q=a%26b")]
    [InlineData("file:///etc/passwd", null)]
    [InlineData("/usr/bin/env", null)]
    [InlineData("mailto:a@example.com", null)]
    public void Only_web_pages_are_opened(string url, string? page) =>
        Assert.Equal(page, HandleOpenUrlDeeplinkCommand.GetPage(url, "me"));

    sealed record FollowedAction : Action;
}

namespace GinRummy.Game.Tests;

/// <summary>Looks for a match, with the test as the lobby.</summary>
public sealed class MatchingTests : IDisposable
{
    const string Search = """{"key":"automatch","value":{"variant":"quick","tableConfigId":"2"}}""";

    readonly GameStage game;
    readonly List<ScriptedLine> lines = [];
    readonly FakeBackend backend = new();

    public MatchingTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ErrorInstaller.Install(bindings);
            AudioInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            EffectsInstaller.Install(bindings);
            WinStreakInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            TablesInstaller.Install(bindings);
            CollectionsInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Screen<PlainScene>(SceneNames.Boot);
            bindings.Instance<IGraphQlService>(backend);
            bindings.Transient<IAtmosphereWebSocket>(_ =>
            {
                lines.Add(new());
                return lines[^1];
            });
        });
        game.Game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live);
        game.Game.Resolve<TablesService>()
            .SetTablesData([new() { id = "1" }, new() { id = "2", lockState = "UNLOCKED", entryFee = new(500) }], [], []);
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with
        {
            userProfile = new() { serverUserId = "7", name = "Ada" },
            online = true,
            softCurrencyBalance = 500
        });
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.Play(0.5);
        game.Enqueue(new OpenTableAction(game.Game.Resolve<TablesService>().tableList![1], GameVariant.Quick));
        game.Test.PlayUntil(() => Scene == SceneNames.Matchmaking).Play(1);
        Assert.Empty(lines);
        game.Test.Tap("matching.play").PlayUntil(() => lines.Count == 1);
    }

    public void Dispose() => game.Dispose();

    string? Scene => game.Dispatcher.AppState.currentScene;

    [Fact]
    public void The_players_see_each_other_and_go_to_the_table_together()
    {
        Accept();
        Assert.Equal([Search], lines[0].Sent);
        lines[0].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"9"}}""");
        backend.Answer("users", """{"data": {"users": [{"userId": "9", "profile": {"name": "Otis"}}]}}""");
        game.Test.Play(1.5);
        Assert.True(game.Test.Find("Opponent").Opacity == 1);
        Assert.Equal("Otis", Text("opponentName"));
        Assert.False(game.Test.Find("Back").IsActive);

        lines[0].Say("""1|{"key":"StartGame","value":{"slot":"0","tableId":"t1","opponentUserId":"9"}}""");
        game.Test.PlayUntil(() => Scene == SceneNames.GetGameplayScene(1), 3);
        Assert.True(lines[0].IsClosed);
    }

    [Fact]
    public void The_table_opens_despite_a_popup_and_knows_an_opponent_whose_profile_came_on_the_way_there()
    {
        Accept();
        lines[0].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"9"}}""");
        lines[0].Say("""1|{"key":"StartGame","value":{"slot":"0","tableId":"t1","opponentUserId":"9"}}""");
        game.Scenes.SetInProgress(true);
        game.Scenes.onSceneLoadIntermediateStep.AddListener((_, _) =>
            backend.Answer("users", """{"data": {"users": [{"userId": "9", "profile": {"name": "Otis"}}]}}"""));
        game.Test.PlayUntil(() => Scene == SceneNames.GetGameplayScene(1), 4).Play(0.5);
        Assert.Equal("Otis", game.Dispatcher.AppState.gameState.opponentProfile?.name);
    }

    [Fact]
    public void An_opponent_who_leaves_before_the_match_is_replaced()
    {
        var backs = Array.ConvertAll(["Letter", "card-back"], game.Test.Stage.Pictures.Get);
        game.Assume(state => state with { featureFlags = ["CustomizeCardback"] });
        Accept();
        lines[0].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"9"}}""");
        backend.Answer("users", """
            {"data": {"users": [{"userId": "9", "profile": {"name": "Otis"},
                "publicInventory": {"activeCardback": {"clientConfig": {"medResUrl": "Letter"}}}}]}}
            """);
        game.Test.Play(1.5);
        Assert.Same(backs[0], CardBack());
        lines[0].Say("""1|{"key":"TableRemoved"}""");
        game.Test.Play(1);
        lines[1].Accept();
        game.Test.Play(0.5);
        Assert.Equal([Search], lines[1].Sent);
        Assert.Equal((0, 1, true), (game.Test.Find("Opponent").Opacity, game.Test.Find("Search").Opacity, game.Test.Find("Back").IsActive));

        // The back button stays hidden for the next opponent, too.
        game.Test.Play(10);
        lines[1].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"8"}}""");
        backend.Answer("users", """{"data": {"users": [{"userId": "8", "profile": {"name": "Zadie"}}]}}""");
        game.Test.Play(5);
        Assert.False(game.Test.Find("Back").IsActive);
        Assert.Same(backs[1], CardBack());

        Picture? CardBack() => game.Test.Find("Opponent").Named("Card0")!.Get<Image>()!.Picture;
    }

    [Fact]
    public void An_opponent_who_has_left_is_not_mistaken_for_the_next_one()
    {
        Accept();
        lines[0].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"9"}}""");
        lines[0].Say("""1|{"key":"TableRemoved"}""");
        game.Test.Play(1);
        lines[1].Accept();
        backend.Answer("users", """{"data": {"users": [{"userId": "9", "profile": {"name": "Otis"}}]}}""");
        game.Test.Play(1);
        Assert.Equal((0, 1), (game.Test.Find("Opponent").Opacity, game.Test.Find("Search").Opacity));

        lines[1].Say("""1|{"key":"TableCreated","value":{"userId1":"7","userId2":"8"}}""");
        lines[1].Say("""1|{"key":"StartGame","value":{"slot":"0","tableId":"t1","opponentUserId":"8"}}""");
        game.Test.Play(1);
        Assert.Equal("Guest", Text("opponentName"));
    }

    [Fact]
    public void A_streak_without_a_bank_is_explained_with_a_list_of_its_rewards()
    {
        game.Test.Play(1).Tap("Back").PlayUntil(() => Scene == SceneNames.Home);
        var onboarding = game.Game.Resolve<OnboardingService>();
        onboarding.SetData(null, ["FtueFinished"]);
        game.Game.Resolve<WinStreakService>().Initialize(new()
        {
            currentProgress = 1, goal = 3,
            rewardsAtProgress = [new() { streakPosition = 2, rewards = [new("box_common", 1)] },
                new() { streakPosition = 3, rewards = [new("chips", 500), new("gems", 5)] }],
            winStreakTableRewardsList = [new() { tableId = "2" }],
        });
        game.Assume(state =>
            state with { rewardsInfo = [new() { baseName = "box_common", chipsMin = 50, chipsMax = 80, cardsMin = 1, cardsMax = 1 }] });
        game.Enqueue(new OpenTableAction(game.Game.Resolve<TablesService>().tableList![1], GameVariant.Quick));
        game.Test.PlayUntil(() => Scene == SceneNames.Matchmaking);
        foreach (var words in new[] { "one step further", "boxes along the way" })
        {
            game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("Words") is { } step && Texts(step).Contains(words)).Play(0.6)
                .Tap("Words");
        }
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.WinStreakInfo)).Play(0.5);
        Assert.Contains("After 2 wins | 50", Texts(game.Test.Stage.Scenes[PopupNames.WinStreakInfo]!.Canvas));
        game.Popups.Close(PopupNames.WinStreakInfo);
        game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("Words") is { } step && Texts(step).Contains("you start over")).Play(0.6);
        Assert.True(onboarding.IsDue(OnboardingFlag.WinStreak));
        game.Test.Tap("Words").Play(0.5);
        Assert.False(onboarding.IsDue(OnboardingFlag.WinStreak));
    }

    static string Texts(SceneObject it) => string.Join(" | ", it.All<Label>().Select(label => label.Text));

    [Fact]
    public void A_player_who_goes_back_before_the_lobby_answers_leaves_no_search_behind()
    {
        game.Test.Play(1).Tap("Back").PlayUntil(() => Scene == SceneNames.Home);
        Accept();
        Assert.Equal((true, 0), (lines[0].IsClosed, lines[0].Sent.Count));
    }

    [Fact]
    public void If_nobody_is_found_the_player_can_search_again()
    {
        Accept();
        lines[0].Say("""1|{"key":"Error","value":{"errorCode":"ERROR-3"}}""");
        game.Test.Play(0.5);
        // There is no search left that could fail.
        game.Enqueue(new EnterBackgroundAction());
        game.Test.Play(0.5);
        Assert.False(game.Popups.IsVisible(PopupNames.ErrorMessage));
        game.Test.Tap("matching.nobody.search").Play(0.5);
        Assert.False(game.Popups.IsVisible(PopupNames.NoOpponentFound));
        lines[1].Accept();
        game.Test.Frame();
        Assert.Equal([Search], lines[1].Sent);
        lines[1].Say("""1|{"key":"Error","value":{"errorCode":"ERROR-3"}}""");
        game.Test.Play(0.5).Tap("matching.nobody.leave").PlayUntil(() => Scene == SceneNames.Home);
    }

    [Fact]
    public void A_search_that_fails_says_so_and_leads_back()
    {
        lines[0].Refuse();
        game.Test.Play(0.5);
        Assert.Equal(AppError.GenericMatchmakingError, game.Dispatcher.AppState.lastError);
        game.Test.Tap("Button").PlayUntil(() => Scene == SceneNames.Home);
    }

    string Text(string id) => $"{game.Game.Resolve<LocalizationService>().GetLocaleData(id)}";

    void Accept()
    {
        lines[0].Accept();
        game.Test.Play(1);
    }
}

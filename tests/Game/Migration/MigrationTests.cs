namespace GinRummy.Game.Tests;

public sealed class MigrationTests : IDisposable
{
    const string Registered = """{"data": {"registerMigration": {"status": "NOT_NEEDED"}}}""";

    readonly FakeBackend backend = new();
    readonly GameStage game;

    public MigrationTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Single<OnboardingService>();
            bindings.Single<LeanplumService>();
            AudioInstaller.Install(bindings);
            ErrorInstaller.Install(bindings);
            MigrationInstaller.Install(bindings);
        });
        game.Assume(state => state with { online = true, userProfile = new() { name = "Wilma" }, softCurrencyBalance = 30_000 });
    }

    public void Dispose() => game.Dispose();

    UserMigrationService Migration => game.Game.Resolve<UserMigrationService>();

    void Enter(string status, string? progress = null)
    {
        Migration.SetStatus(new(status, progress));
        game.Open(SceneNames.PlayerMigration).Test.Play(0.5);
    }

    UserMigrationService NextStart() => new(game.Game.Resolve<Mutations>(), game.Game.Resolve<ILocalStorage>(), game.Tracking);

    int Asked(string what) => backend.Requests.Count(request => request.Contains(what));

    [Fact]
    public void A_move_that_failed_can_be_tried_again()
    {
        Migration.SetUser("code");
        Assert.False(Migration.IsDue);
        Enter("NOT_NEEDED");
        Assert.True(Migration.IsDue);
        game.Test.Tap("Main").Play(0.3);
        backend.Fail("registerMigration", status: 400);
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.ErrorMessage));
        Assert.Equal(0, Asked("updateMigrationProgress"));
        game.Test.Tap("Choice").Play(1);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
        Assert.True(Migration.IsDue);
        Assert.Equal("code", NextStart().userId);

        Enter("NOT_NEEDED");
        game.Test.Tap("Main").Play(0.3);
        backend.Answer("registerMigration", Registered);
        game.Test.Play(0.3);
        backend.Answer("\"progress\":\"registered\"",
            """{"data": {"updateMigrationProgress": {"status": "NOT_NEEDED", "progress": "registered"}}}""");
        game.Test.Play(0.3);
        Assert.Equal((2, 1), (Asked("registerMigration"), Asked("migrateData")));
    }

    [Fact]
    public void A_code_that_the_server_refuses_is_forgotten()
    {
        Migration.SetUser("code");
        Enter("NOT_NEEDED");
        game.Test.Tap("Main").Play(0.3);
        backend.Answer("registerMigration", """{"data": {"registerMigration": {"status": "USER_NOT_FOUND"}}}""");
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.ErrorMessage));
        Assert.False(Migration.IsDue);
        Assert.Null(NextStart().userId);
    }

    [Fact]
    public void No_popup_about_a_late_refusal_gets_in_the_way_of_players_who_have_gone_on()
    {
        Migration.SetUser("code");
        Enter("NOT_NEEDED");
        game.Test.Tap("Main").Play(22);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
        backend.Answer("registerMigration", """{"data": {"registerMigration": {"status": "USER_NOT_FOUND"}}}""");
        game.Test.Play(1);
        Assert.Equal((false, true), (game.Popups.IsAnyVisible, game.Test.Stage.Overlay.Canvas.Child("Toast") != null));
    }

    [Fact]
    public void An_interrupted_copy_is_resumed()
    {
        Enter("NOT_NEEDED", "registered");
        Assert.Equal(1, Asked("migrateData"));
        backend.Answer("migrateData",
            """{"data": {"migrateData": {"status": "MIGRATED", "goodsUpdates": [{"item": {"name": "cards", "type": "cardBack"}}]}}}""");
        game.Test.Play(0.3);
        Assert.Equal(1, Asked("\"progress\":\"reward:cards\""));
    }

    [Fact]
    public void A_finished_copy_that_was_not_seen_is_only_shown()
    {
        Enter("MIGRATED", "reward:cards");
        Assert.Equal(0, Asked("migrateData"));
        game.Test.Play(4).Tap("Main").Play(1);
        Assert.Equal((1, SceneNames.Home), (Asked("\"progress\":\"done\""), game.Scenes.currentSceneName));
    }

    [Theory]
    [InlineData("ERROR", 0), InlineData("ALREADY_MIGRATED", 1)]
    public void The_next_start_tries_again_to_bring_along_only_what_is_still_there(string refusal, int forgotten)
    {
        Enter("NOT_NEEDED", "registered");
        backend.Answer("migrateData", $$$"""{"data": {"migrateData": {"status": "{{{refusal}}}"} } }""");
        game.Test.Play(0.3);
        Assert.Equal(forgotten, Asked("\"progress\":\"none\""));
    }

    [Fact]
    public void Players_who_start_from_scratch_bring_nothing_along()
    {
        Migration.SetUser("code");
        Enter("NOT_NEEDED");
        // The second tap of a double tap isn't the answer to the next question.
        game.Test.Tap("Other").Tap("Other").Play(0.6).Tap("Main").Play(0.3);
        // They may leave and come back before the server answers.
        game.Open(SceneNames.Home);
        Enter("NOT_NEEDED");
        Assert.Contains(
            game.Test.Stage.Scenes[SceneNames.PlayerMigration]!.Canvas.All<Label>(), label => label.Text == "migration.fresh.body");
        backend.Answer("registerMigration", Registered);
        game.Test.Play(0.3);
        backend.Answer("\"progress\":\"skipped\"",
            """{"data": {"updateMigrationProgress": {"status": "NOT_NEEDED", "progress": "skipped"}}}""");
        game.Test.Play(0.3);
        backend.Fail("skipMigration", status: 400);
        game.Test.Play(0.5).Tap("Main").Play(1);
        Assert.Equal((0, SceneNames.Home), (Asked("migrateData"), game.Scenes.currentSceneName));
        Assert.False(Migration.IsDue);
    }
}

namespace GinRummy.Game.Tests;

public sealed class PresentTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public PresentTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            AudioInstaller.Install(bindings);
            ErrorInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Instance<IGraphQlService>(backend);
        });
        game.Assume(state => state with { online = true });
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("common"), InlineData("subscription")]
    public void Of_two_presents_with_the_same_box_the_one_that_was_tapped_is_opened(string tapped)
    {
        game.Game.Resolve<StyleService>().SetStyles(new()
        {
            shopTiles = [new() { name = "common", section = "free" }, new() { name = "subscription", section = "free" }]
        });
        game.Game.Resolve<ActivityBonusService>().SetBonusData([Box("common"), Box("subscription")]);
        game.Open(SceneNames.Home).Open(SceneNames.Shop).Test.Play(2);
        var tile = game.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.All<ShopTile>().Single(tile => tile.Model?.id == tapped);
        game.Test.TapAt(tile.Object.WorldBounds.Center).Play(1);
        Assert.Contains($"\"type\":\"{tapped}\"", Assert.Single(backend.Requests, request => request.Contains("claimActivityBonusOfType")));

        static ActivityBonus Box(string type) => new() { type = type, interactable = true, rewards = [new("box_free", 1)] };
    }
}

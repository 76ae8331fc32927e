namespace GinRummy.Game.Tests;

public sealed class BoosterLessonTests
{
    /// <param name="way">Both buttons end the lesson. Only the back key leaves it for later.</param>
    [Theory]
    [InlineData("boosterLesson.done"), InlineData("Back")]
    public void The_lesson_lends_boosters_and_is_done_when_the_player_confirms(string way)
    {
        var backend = new FakeBackend();
        using var game = GameStage.WithHome(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Single<OnboardingService>();
            BoostersInstaller.Install(bindings);
            EffectsInstaller.Install(bindings);
            bindings.Screen<PlainScene>(SceneNames.Tutorial);
        });
        var onboarding = game.Game.Resolve<OnboardingService>();
        onboarding.SetData(null, []);
        game.Assume(state =>
        {
            state.online = true;
            state.SetInventory(new()
            {
                inventoryCategories =
                [
                    .. BoosterShelf.Names.Select(
                        name => new InventoryCategoryWithItems { category = name, items = [new() { name = name, type = name }] }),
                ]
            });
            return state;
        });
        game.Game.Resolve<InventoryService>().Initialize(game.Dispatcher.AppState.inventory!, null);
        game.Open(SceneNames.Home).Open(SceneNames.Tutorial);

        // A player who leaves the lesson at once has yet to learn it.
        Open();
        game.Enqueue(new BackButtonAction());
        game.Test.Play(2);
        Assert.Equal((SceneNames.Tutorial, true), (game.Scenes.currentSceneName, onboarding.IsDue(OnboardingFlag.BoosterOnboarding)));

        Open();
        var gain = game.Test.Find("XpSingle").Get<Counter>()!;
        game.Test.TapAt(new(0, 400)).Play(0.6);
        Assert.Equal(30, gain.Shown);
        game.Test.TapAt(Slot(0)).Play(1).TapAt(Slot(1)).Play(1).TapAt(new(0, 400)).Play(0.5);
        Assert.Equal((60, 8), (gain.Shown, game.Test.Find("IconTrophySmall").Get<Counter>()!.Shown));
        // A double tap counts once.
        game.Test.TapAt(Slot(0)).Play(0.2).TapAt(Slot(0)).Play(1);
        Assert.Equal(30, gain.Shown);
        game.Test.Tap(way).Play(1);
        Assert.Equal((SceneNames.Tutorial, false), (game.Scenes.currentSceneName, onboarding.IsDue(OnboardingFlag.BoosterOnboarding)));

        // The server must hear of it, or the lesson would be due again at the next start.
        backend.Fail("addOnboardingFlags");
        game.Test.Play(1.1);
        backend.Answer("addOnboardingFlags", """{"data": {"addOnboardingFlags": ["BoosterOnboarding"]}}""");
        game.Test.Play(2);
        Assert.Equal(2, backend.Requests.Count(request => request.Contains("addOnboardingFlags")));

        void Open()
        {
            game.Enqueue(new OpenBoosterOnboardingDeeplinkAction());
            game.Test.Play(1.5);
        }

        System.Numerics.Vector2 Slot(int index) => game.Test.Find("Boosters").Children[index].WorldBounds.Center;
    }
}

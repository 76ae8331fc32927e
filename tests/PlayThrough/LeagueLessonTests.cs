using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>How players find the leagues when they have opened.</summary>
public sealed class LeagueLessonTests
{
    [Fact]
    public async Task Whoever_wins_is_shown_the_way_to_the_leagues_once_and_then_what_they_are()
    {
        await using var evening = await new Evening { Seed = 5, Opened = ["leagues"] }.OpenServer();
        Win(evening.Start().Until(() => evening.IsHome).Pass(1)).Press("Home");
        evening.UntilShown("The leagues are open!").Pass(1).Test.PressKey(Key.Escape);
        Win(evening.Until(() => evening.IsHome).Pass(1)).Press("Home").Until(() => evening.IsHome);

        // The next win brings neither a new level nor a present.
        evening.Change((_, player) => player.Experience = 0).Backstage.SetStreak(0);
        Win(evening.Start().Until(() => evening.IsHome).Pass(1)).Test.PressKey(Key.Escape);
        evening.UntilShown("The leagues are open!").Pass(1).Press("Shop").Pass(1).Test.Tap("Profile");
        evening.Pass(1).Press("Leagues").UntilAt(SceneNames.LeagueLesson);
        for (var step = 1; step <= 10; step++) evening.UntilShown("Go on").Pass(1).Press("Go on").Pass(0.3);
        evening.UntilAt(SceneNames.Leagues).Pass(1);
        // The lesson has greeted them.
        Assert.Null(evening.Test.Stage.Scenes.Named("Greeting"));
        evening.Test.PressKey(Key.Escape);
        evening.Until(() => evening.IsHome).Pass(1).Press("Leagues").UntilAt(SceneNames.Leagues, 5);
    }

    [Fact]
    public async Task A_players_profile_tells_of_their_first_trophies_at_once()
    {
        await using var evening = await new Evening
        {
            Seed = 5, Step = 1 / 20.0, Opened = ["leagues"], Settings = """ "levelSteps": [100000] """,
        }.OpenServer();
        Win(evening.Start().Until(() => evening.IsHome).Pass(1)).Press("Home");
        evening.UntilShown("The leagues are open!").Pass(1).Test.PressKey(Key.Escape);
        evening.Until(() => evening.IsHome).Pass(1).Test.Tap("Profile");
        evening.Until(() => evening.Texts.Any(text => text.Contains("overall", StringComparison.Ordinal)), 5);
        // Whoever leaves the lesson goes on to their own league.
        evening.Press("Leagues").UntilAt(SceneNames.LeagueLesson).Pass(1).Test.PressKey(Key.Escape);
        evening.UntilAt(SceneNames.Leagues, 5);
    }

    [Fact]
    public async Task Players_whom_others_have_passed_overnight_find_a_mark_on_the_leagues_until_they_look()
    {
        await using var evening = await new Evening
        {
            Seed = 5, Step = 1 / 20.0, Opened = ["leagues"], Settings = """ "levelSteps": [100000] """,
        }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Change((_, player) => player.OnboardingFlags.Add(nameof(OnboardingFlag.League)));
        Win(evening.Start().Until(() => evening.IsHome).Pass(1)).Press("Home").Until(() => evening.IsHome).Pass(1);
        Assert.False(IsMarked());
        evening.Quit();
        evening.Sleep(TimeSpan.FromDays(1));
        evening.Start().SkipBonus();
        evening.Until(() => evening.IsHome).Until(IsMarked, 3).Pass(1).Press("Leagues").UntilAt(SceneNames.Leagues).Pass(5).Press("Home")
            .Until(() => evening.IsHome).Pass(1);
        Assert.False(IsMarked());

        bool IsMarked() => evening.Test.Find("leagues").All<Label>(inactiveToo: false).Any(label => label.Text == "!");
    }

    /// <summary>The texts make up its players, and say what they win.</summary>
    [Fact]
    public async Task The_lesson_tells_the_rules_of_the_division_that_it_shows()
    {
        await using var evening = await new Evening { Opened = ["leagues"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Happen(new RepeatLeagueLessonAction()).UntilShown("Go on");
        var rows = evening.Test.Stage.Scenes[SceneNames.LeagueLesson]!.Canvas.All<ListView<LeagueItem>>().First().Items.OfType<RankItem>();
        evening.Change((world, _) =>
        {
            var bronze = world.Settings.Leagues.Divisions[1];
            Assert.Equal((bronze.Up, bronze.Down),
                (rows.Count(row => row.Zone == PromotionZone.Up), rows.Count(row => row.Zone == PromotionZone.Down)));
            Assert.Equal(Enumerable.Range(1, world.Settings.Leagues.Group).Select(place => Box(bronze.RewardsOf(place).Select(good => good.Name))),
                rows.Select(row => Box(row.Rewards.Select(reward => reward.name))));
        });

        // Whoever wanted to see it again is back among the lessons.
        evening.Learn().UntilAt(SceneNames.Tutorial, 5);

        static string? Box(IEnumerable<string> rewards) => rewards.FirstOrDefault(SuitcaseUtil.IsSuitcase);
    }

    static Evening Win(Evening evening)
    {
        new TablePlayer(evening, new(5)).SitDown(GameVariant.Quick);
        evening.Pass(3).OpponentLeaves().UntilShown("Your opponent has left").Pass(1).Press("Continue").UntilShown("You win!");
        return evening.UntilShown("New match").Pass(1.5);
    }
}

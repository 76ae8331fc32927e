using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class MissionTests
{
    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task Matches_finish_missions_and_missions_pay_even_if_the_player_forgets_the_reward(bool forgets)
    {
        await using var evening = await new Evening
        {
            Seed = 5,
            Step = 1 / 20.0,
            Opened = ["missions"],
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var (missions, texts) = (evening.Game!.Resolve<MissionService>(), evening.Game!.Resolve<LocalizationService>());
        var player = new TablePlayer(evening, new Random(5));
        while (missions.data!.ToClaim == 0)
        {
            var before = Progress();
            player.SitDown(GameVariant.Quick).PlayToTheEnd();
            // The news waits until the cards are off the table.
            if (!Progress().SequenceEqual(before))
                evening.Until(() => evening.Test.Stage.Overlay.Canvas.Named("Mission")?.IsActive == true, 10);
            evening.Pass(4);
            evening.Game!.Resolve<IPopupService>().CloseAll();
        }

        var finished = missions.data.missions.First(mission => mission.IsClaimable);
        var (chips, points) = (evening.State.softCurrencyBalance, missions.quest!.info!.totalPoints);
        if (forgets)
        {
            evening.Pass(2).Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(SceneNames.Home));
            evening.Until(() => evening.IsHome).Test.Frame(TimeSpan.FromDays(1).TotalSeconds);
            evening.SkipBonus().Until(() => evening.IsHome).Pass(2);
            Assert.Equal((chips + finished.rewards[0].amount, 0), (evening.State.softCurrencyBalance, missions.data.ToClaim));
            return;
        }
        evening.Pass(2).Happen(new GoToMissionsDeeplinkAction([])).UntilShown("Weekly quest").Pass(0.5);
        Assert.True(evening.Shows(texts.Describe(finished)));
        evening.Test.TapAt(evening.Test.Stage.Scenes.Loaded.Last().Canvas.All<Button>()
            .First(button => button.Object is { Name: "missions.collect", IsActive: true }).Object.WorldBounds.Center);
        evening.Until(() => finished.rewards[0].amount == evening.State.softCurrencyBalance - chips, 5);
        Assert.Equal(points + finished.rewardQuestPoints, missions.quest.info.totalPoints);

        int[] Progress() => [.. missions.data.missions.Select(mission => mission.progress)];
    }

    [Fact]
    public async Task What_was_reached_yesterday_is_no_news_today()
    {
        await using var evening = await new Evening { Opened = ["missions"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(2).Test.Tap("Settings");
        var mission = evening.Game!.Resolve<MissionService>().data!.missions[0];
        evening.UntilAt(SceneNames.Settings).Pass(1);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().Show(PopupNames.Notifications));
        evening.Pass(1).Happen(new MissionProgressUpdatedAction(mission.id, mission.goal)).Pass(3).Test.Frame(10 * 3600);
        evening.Pass(5).Test.Stage.Post(() => evening.Game!.Resolve<IPopupService>().CloseAll());
        for (var seconds = 0; seconds < 5; seconds++)
            Assert.DoesNotContain("Done!", evening.Pass(1).Texts);
    }

    [Fact]
    public async Task From_a_mission_to_the_tables_and_back()
    {
        await using var evening = await new Evening { Seed = 5, Opened = ["missions"] }.OpenServer();
        evening.Start().OpenTables().Test.Tap("Back");
        evening.Until(() => evening.IsHome).Pass(1).Press("Missions").UntilShown("Weekly quest").Pass(1);
        var (missions, texts) = (evening.Game!.Resolve<MissionService>(), evening.Game!.Resolve<LocalizationService>());
        // New words needn't be about every mission.
        evening.Reword("missions.info.hint", """<condition var="missions.info.id"><equals value="other">Play it</equals></condition>""")
            .Press(texts.Describe(missions.data!.missions[0])).UntilShown("Play").Pass(0.5);
        Assert.False(evening.Shows("missions.info.hint"));
        evening.Press("Play").UntilAt(SceneNames.TableSelection).Pass(1).Test.Tap("Back");
        evening.UntilShown("Weekly quest").Pass(1).Test.Tap("Back");
        evening.Until(() => evening.IsHome);
    }

    /// <summary>The server only names missions. The client has the texts for them.</summary>
    [Fact]
    public async Task Every_mission_is_put_into_words()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play");
        var texts = evening.Game!.Resolve<LocalizationService>();
        var settings = System.Text.Json.Nodes.JsonNode.Parse(
            File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets", "server", "missions.json")),
            documentOptions: new() { CommentHandling = System.Text.Json.JsonCommentHandling.Skip, AllowTrailingCommas = true })!;
        Assert.All(settings["settings"]!["missions"]!["goals"]!.AsObject(), mission =>
        {
            Assert.NotEmpty(texts.Describe(new Mission { id = mission.Key, goal = 2 }));
            texts.SetLocaleData(LocaleDataKeys.ExplainedMission, mission.Key);
            Assert.NotEmpty(texts.Say("missions.info.hint"));
        });
    }

    /// <param name="points">In an older record there may be more than the whole quest takes now.</param>
    [Theory]
    [InlineData(249, "Step 5 reached!", true), InlineData(290, "Step 1 reached!", false)]
    public async Task Only_the_last_step_of_a_quest_is_called_the_last(int points, string title, bool isLast)
    {
        await using var evening = await new Evening { Step = 1 / 20.0, Opened = ["missions"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Change((_, player) =>
        {
            (player.Quest.Points, player.Missions.All[0].Progress) = (points, player.Missions.All[0].Goal);
        });
        evening.Test.Stage.Post(() => _ = evening.Game!.Resolve<MissionService>().FetchMissions());
        evening.Pass(1).Happen(new GoToMissionsDeeplinkAction([])).UntilShown("Collect").Pass(1).Press("Collect").UntilShown(title).Pass(1);
        Assert.Equal(isLast, evening.Texts.Any(text => text.StartsWith("That was the last one", StringComparison.Ordinal)));
        // The bar below waits until everything has been collected.
        evening.Press("Shop").Pass(2).Press("Collect").Pass(0.3).Press("Shop").Pass(5);
        Assert.Equal(SceneNames.Missions, evening.State.currentScene);
        evening.Press("Shop").UntilAt(SceneNames.Shop);
    }
}

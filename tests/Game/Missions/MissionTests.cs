using SkiaSharp;

namespace GinRummy.Game.Tests;

public sealed class MissionTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public MissionTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance(backend);
            ErrorInstaller.Install(bindings);
            ExperienceInstaller.Install(bindings);
            MissionsInstaller.Install(bindings);
            bindings.Screen<PlainScene>(SceneNames.TableSelection);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true });
        game.Scenes.AddToSceneStack(SceneNames.Boot);
    }

    TestStage Test => game.Test;
    MissionService Missions => game.Game.Resolve<MissionService>();
    long Now => Test.Time.GetUtcNow().ToUnixTimeSeconds();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_finished_mission_pays_before_the_players_eyes()
    {
        Begin(new() { id = "win", goal = 2, progress = 2 }, new() { id = "gin", goal = 1, delayNotificationInSec = 5 });
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 0, 1000, "currency"));
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        Assert.Equal("1,000", Chips());

        Test.Tap("missions.collect").Play(0.2);
        game.Enqueue(new BackButtonAction());
        // The new balance is known before the coins have flown to their counter.
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 1000, 1700, "currency"));
        backend.Answer("claimMission", Claimed);
        Test.Play(0.2);
        Assert.Equal("1,000", Chips());
        // The quest's points come after the mission's own reward.
        Test.PlayUntil(() => Chips() == "1,200");
        Assert.NotNull(Test.Stage.Scenes[SceneNames.Missions]!.Canvas.All<Label>().FirstOrDefault(label => label.Text == "25 / 30"));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.QuestRewards)).Play(1);
        Assert.Equal("1,200", Chips("Wallet"));
        Assert.Equal("Step 1 reached!", Test.Find("Title").Get<Label>()!.Text);
        Test.TapAt(Test.Stage.Scenes[PopupNames.QuestRewards]!.Canvas.Named("missions.weeklyQuestCompletion.collect")!.WorldBounds.Center)
            .PlayUntil(() => !game.Popups.IsAnyVisible).Play(0.5);
        Assert.Equal(("1,700", 5, SceneNames.Missions), (Chips(), Missions.quest!.info!.stepPoints, game.Scenes.currentSceneName));
        Assert.Equal((true, 5), (Missions.data!.missions[0].claimed, Missions.data.missions[1].delayNotificationInSec));
        Assert.Single(backend.Requests, request => request.Contains("claimMission"));
        // The page can be used again.
        Test.TapAt(Tile(1)).PlayUntil(() => game.Popups.IsVisible(PopupNames.MissionInfo), 1);
    }

    [Theory]
    [InlineData(0.05), InlineData(0.4), InlineData(1.5)]
    public void Missions_pay_as_quickly_as_the_player_taps(double pause)
    {
        string[] ids = ["win", "gin", "knock"];
        Begin([.. ids.Select(id => new Mission { id = id, goal = 1, progress = 1 })]);
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 0, 1000, "currency"));
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        var claimed = 0;
        foreach (var i in new[] { 0, 1, 1, 2 })
        {
            Test.Press(Collect(i)).Play(0.08).Release(Collect(i)).Frame();
            Serve(pause);
        }
        Serve(0.7);
        Assert.Equal((3, 0), (claimed, Missions.data!.ToClaim));
        Assert.Equal(ids, backend.Requests.Where(request => request.Contains("claimMission")).Select(request => ids.Single(id => request.Contains($"\"id\":\"{id}\""))));
        // Everything flies to the counter, and the quest has all points.
        Test.PlayUntil(() => Chips() == "1,600", 2).Play(3);
        Assert.Equal("1,600", Chips());
        Assert.Contains("28 / 30", Texts(SceneNames.Missions));
        Assert.Equal(3, Texts(SceneNames.Missions).Count(text => text == "Collected"));

        SKPoint Collect(int mission) => Row(mission).Named("missions.collect")!.WorldBounds.Center;

        // Each answer takes a moment.
        void Serve(double seconds)
        {
            for (var time = 0.0; time < seconds; time += 0.1)
            {
                Test.Play(Math.Min(0.1, seconds));
                if (backend.Requests.Count(request => request.Contains("claimMission")) == claimed) continue;
                claimed++;
                game.Enqueue(new InventoryBalanceUpdateAction("chips", 800 + 200 * claimed, 1000 + 200 * claimed, "currency"));
                backend.Answer("claimMission", $$$"""
                    {"data": {"claimMission": {"status": "SUCCESS",
                    "currentMissions": [{{{string.Join(", ", ids.Select((id, i) => $$"""{"id": "{{id}}", "goal": 1, "progress": 1, "claimed": {{(i < claimed ? "true" : "false")}}}"""))}}}],
                    "goodsUpdates": [{"changeAmount": 200, "item": {"name": "chips", "amount": {{{1000 + 200 * claimed}}}}}],
                    "questUpdate": {"status": "SUCCESS", "info": {"step": 0, "stepPoints": {{{25 + claimed}}}, "totalPoints": {{{25 + claimed}}},
                    "stepInfoList": [{"step": 1, "goal": 30, "totalPoints": 30}] } } } } }
                    """);
            }
        }
    }

    [Theory]
    [InlineData(0.5, 0), InlineData(0, 0.5)]
    public void A_mission_can_be_swapped_while_another_one_pays(double answered, double waited)
    {
        Begin(new() { id = "win", goal = 2, progress = 2 }, new() { id = "gin", goal = 1 });
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 0, 1000, "currency"));
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2);
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 1000, 1200, "currency"));
        if (answered > 0) Pay();
        Test.Play(answered).TapAt(Arrow(1)).Play(waited);
        if (answered == 0) Pay();
        Test.Play(0.2);
        Assert.Contains(backend.Requests, request => request.Contains("skipMission"));
        backend.Fail("skipMission", status: 400);
        // The chips are still flying.
        Test.Play(0.1);
        Assert.NotEqual("1,200", Chips());
        Test.PlayUntil(() => Chips() == "1,200", 3);

        void Pay() => backend.Answer("claimMission", Claimed.Replace("REWARDS_GRANTED", "NONE"));
    }

    [Fact]
    public void Whoever_gets_no_answer_waits_only_once_however_many_missions_they_have_tapped()
    {
        Begin([.. new[] { "win", "gin", "knock" }.Select(id => new Mission { id = id, goal = 1, progress = 1 })]);
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        for (var mission = 0; mission < 3; mission++) Test.TapAt(Row(mission).Named("missions.collect")!.WorldBounds.Center).Play(0.3);
        Test.Play(AnswerTimeout.Length.TotalSeconds);
        game.Enqueue(new BackButtonAction());
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Home, 1);
    }

    [Fact]
    public void Whatever_a_late_answer_brings_is_handed_out_beside_the_next_reward()
    {
        Begin(new() { id = "win", goal = 2, progress = 2 }, new() { id = "gin", goal = 1, progress = 1 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(AnswerTimeout.Length.TotalSeconds + 1);
        Test.TapAt(Row(1).Named("missions.collect")!.WorldBounds.Center).Play(0.5);
        backend.Answer("\"id\":\"win\"", Claimed);
        backend.Answer("\"id\":\"gin\"", Claimed.Replace("REWARDS_GRANTED", "NONE"));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.QuestRewards));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void Yesterdays_missions_are_not_swapped_after_a_night_beside_the_quests_reward(bool areNewOnesThere)
    {
        Begin(new() { id = "win", goal = 2, progress = 2 }, new() { id = "gin", goal = 1 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2).TapAt(Arrow(1)).Play(0.2);
        backend.Answer("claimMission", Claimed);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.QuestRewards)).Play(1);
        if (areNewOnesThere) Begin(new Mission { id = "knock", goal = 1 });
        else Missions.data!.endTsInSec = Now;
        Test.Tap("missions.weeklyQuestCompletion.collect").PlayUntil(() => !game.Popups.IsAnyVisible).Play(1);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("skipMission"));
    }

    [Fact]
    public void Home_opens_the_missions_with_the_match_that_brings_their_level_and_counts_them()
    {
        Begin(new() { id = "win", goal = 1 }, new() { id = "gin", goal = 1 });
        game.Enqueue(new UserDataReadyAction(new()
        {
            missions = Missions.data,
            xp = new() { status = new() { level = 2, progression = new() }, requirements = new() { features = [new("missions", 3)] } },
        }, new(), null));
        Test.Frame();
        game.Assume(state => state with { featureFlags = ["FEATURE_MISSIONS_ENABLED"] });
        game.Game.Resolve<StyleService>().SetStyles(new() { home = new() { shortcuts = ["Missions"] } });
        game.Open(SceneNames.Home).Test.Play(1).Tap("home.shortcuts.missions.label").Play(1);
        Assert.Contains("At level 3", Texts(SceneNames.Home));
        game.Open(SceneNames.TableSelection)
            .Enqueue(new GameResultReadyAction(new() { inbox = [new() { messageId = "xp:unlock:feature:missions" }] }));
        game.Open(SceneNames.Home).Test.Play(1);
        Assert.Contains("0 of 2 done", Texts(SceneNames.Home));
        // The server may need a moment to count a match.
        game.Enqueue(new MissionProgressUpdatedAction("win", 1));
        Test.Play(1);
        Assert.Contains("1 of 2 done", Texts(SceneNames.Home));
        Test.Frame(3600).Play(1);
        Renew("knock");
        game.Enqueue(new RequestInboxAction());
        Test.Frame();
        backend.Answer("inbox", """{"data": {"me": {"inbox": [{"messageId": "mission:new:dailyreset"}]}}}""");
        Test.Play(0.5);
        Assert.Contains("!", Texts(SceneNames.Home));
        Test.Tap("home.shortcuts.missions.label").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Missions).Play(1);
        game.Open(SceneNames.Home).Test.Play(0.5);
        Assert.DoesNotContain("!", Texts(SceneNames.Home));
    }

    [Fact]
    public void The_page_of_the_missions_shows_at_once_what_becomes_of_them()
    {
        Begin(new() { id = "win", goal = 4, progress = 1 }, new() { id = "gin", goal = 3 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        game.Enqueue(new MissionProgressUpdatedAction("win", 2));
        Test.Play(0.5);
        Assert.Contains("2 / 4", Texts(SceneNames.Missions));
        Test.TapAt(Arrow(1)).Play(0.5);
        backend.Answer("skipMission", $$$"""
            {"data": {"skipMission": {"status": "SUCCESS", "missions": [{"id": "win", "goal": 4, "progress": 2}, {"id": "knock", "goal": 5}],
            "endTsInSec": {{{Now + 3600}}}, "skipRemaining": 1} } }
            """);
        Test.Play(1);
        Assert.Contains("0 / 5", Texts(SceneNames.Missions));
        // The next one can be swapped, too.
        Test.TapAt(Arrow(1)).Play(0.5);
        Assert.Equal(2, backend.Requests.Count(request => request.Contains("skipMission")));
        // Subscribers have more missions.
        game.Enqueue(new SubscriptionPopupClosedAction(subscriptionPurchased: true, isAutoRenewal: false));
        Test.Frame();
        Renew("knock", goal: 6);
        Assert.Contains("0 / 6", Texts(SceneNames.Missions));
        // After a night the whole document is loaded again.
        Begin(new Mission { id = "gin", goal = 7 });
        game.Enqueue(new UserDataTakenAction());
        Test.Play(0.5);
        Assert.Contains("0 / 7", Texts(SceneNames.Missions));
    }

    [Fact]
    public void A_mission_about_certain_rules_leads_to_a_match_with_them()
    {
        Begin(new() { id = "win", goal = 1 }, new() { id = "oklahoma", goal = 1 });
        game.Assume(state => state with
        {
            gameModes = [GameVariant.Classic, GameVariant.Oklahoma],
            selectedGameMode = GameVariant.Classic,
        });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        foreach (var (mission, rules) in new[] { (0, GameVariant.Classic), (1, GameVariant.Oklahoma) })
        {
            Test.TapAt(Tile(mission)).PlayUntil(() => game.Popups.IsVisible(PopupNames.MissionInfo)).Play(0.5)
                .Tap("missions.info.play").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.TableSelection).Play(0.5);
            Assert.Equal(rules, game.Dispatcher.AppState.selectedGameMode);
            game.Enqueue(new BackButtonAction());
            Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Missions).Play(1);
        }
    }

    [Fact]
    public void Whoever_leaves_while_a_mission_pays_hears_nothing_of_it_at_home()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2);
        backend.Answer("claimMission", Claimed);
        Test.Play(0.3);
        game.Enqueue(new BackButtonAction());
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Home).Play(0.5);
        for (var i = 0; i < 20; i++) Assert.Equal(0, Test.Play(0.1).Stage.Sounds.Count);
    }

    [Fact]
    public void A_completed_quest_is_celebrated_also_if_the_next_one_has_been_loaded_in_the_meantime()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        Missions.data!.missionsFinishedAmountInfo!.collectable = true;
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2);
        const string next = """
            {"step": 0, "stepPoints": 5, "totalPoints": 5, "stepInfoList": [{"step": 1, "goal": 60, "totalPoints": 60}]}
            """;
        backend.Answer("claimMission", $$$"""
            {"data": {"claimMission": {"status": "SUCCESS", "currentMissions": [{"id": "win", "goal": 2, "progress": 2, "claimed": true}],
            "questUpdate": {"newQuest": true, "status": "SUCCESS", "info": {{{next}}},
            "rewardsInfo": {"status": "REWARDS_GRANTED", "grantedRewardsPerStep": [{"step": 2, "goodsUpdates": [{"changeAmount": 500, "item": {"name": "chips"}}]}]} } } } }
            """);
        Test.Play(0.2);
        backend.Answer("missionClaimReward", """
            {"data": {"missionClaimRewardForReachingFinishedMissionsAmount": {"status": "SUCCESS", "rewardsPerGoal": [{"goodsUpdates": [{"changeAmount": 1, "item": {"name": "box_uncommon"}}]}]}}}
            """);
        Test.Play(0.2);
        backend.Answer("{me", $$$"""{"data": {"me": {"missions": {"missions": []}, "quest": {"status": "AVAILABLE", "info": {{{next}}} } } } }""");
        Test.Play(1).Tap("missions.achievement.reward.item.unlock.button");
        Test.PlayUntil(() => Test.Stage.Scenes[SceneNames.Missions]!.Canvas.All<Label>().Any(label => label.Text == "40 / 40"))
            .PlayUntil(() => game.Popups.IsVisible(PopupNames.QuestRewards)).Play(1);
        Assert.Contains(Test.Stage.Scenes[PopupNames.QuestRewards]!.Canvas.All<Label>(),
            label => label.Text.StartsWith("That was the last one"));
    }

    [Fact]
    public void A_step_of_the_quest_that_brings_nothing_is_not_handed_out()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2);
        backend.Answer("claimMission", Claimed.Replace("""[{"changeAmount": 500, "item": {"name": "chips", "amount": 1700}}]""", "[]"));
        Test.Play(10);
        Assert.Equal((5, false), (Missions.quest!.info!.stepPoints, game.Popups.IsAnyVisible));
    }

    [Fact]
    public void Only_missions_that_nobody_has_begun_are_swapped_without_a_question()
    {
        Begin(new() { id = "win", goal = 4, progress = 3 }, new() { id = "gin", goal = 1 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        Test.TapAt(Tile(1)).PlayUntil(() => game.Popups.IsVisible(PopupNames.MissionInfo)).Play(0.5);
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
        Test.TapAt(Arrow(0)).PlayUntil(() => game.Popups.IsVisible(PopupNames.SwapMission)).Play(0.5);
        Test.Tap("missions.swap.keep").PlayUntil(() => !game.Popups.IsAnyVisible).Play(0.5);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("skipMission"));
        Test.TapAt(Arrow(0)).PlayUntil(() => game.Popups.IsVisible(PopupNames.SwapMission)).Play(0.5);
        Test.Tap("missions.swap.confirm").Play(0.5);
        Assert.Contains(backend.Requests, request => request.Contains("skipMission") && request.Contains("win"));
        backend.Fail("skipMission", status: 400);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ErrorMessage));
        game.Popups.CloseAll();
        Test.Play(1).TapAt(Arrow(1)).Play(0.5);
        Assert.Contains(backend.Requests, request => request.Contains("skipMission") && request.Contains("gin"));
    }

    /// <summary>Tomorrow's mission of the same name isn't the one that the question is about.</summary>
    [Fact]
    public void Nobody_is_asked_about_a_mission_of_yesterday()
    {
        Begin(new Mission { id = "win", goal = 4, progress = 3 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        Test.TapAt(Arrow(0)).PlayUntil(() => game.Popups.IsVisible(PopupNames.SwapMission)).Frame(3600).Play(1);
        Assert.False(game.Popups.IsAnyVisible);
    }

    SceneObject Row(int mission) => Test.Stage.Scenes[SceneNames.Missions]!.Canvas.All<MissionTile>().ElementAt(mission).Object;
    SKPoint Tile(int mission) => Row(mission).WorldBounds.Center;
    SKPoint Arrow(int mission) => Row(mission).Named("Refresh")!.WorldBounds.Center;
    IEnumerable<string> Texts(string scene) => Test.Stage.Scenes[scene]!.Canvas.All<Label>().Select(label => label.Text);

    /// <summary>The server answers with new missions.</summary>
    void Renew(string mission, int goal = 1)
    {
        backend.Answer("{me {missions", $$$"""
            {"data": {"me": {"missions": {"status": "SUCCESS", "missions": [{"id": "{{{mission}}}", "goal": {{{goal}}}}]}, "quest": {"status": "NONE"} } } }
            """);
        Test.Play(0.5);
    }

    [Fact]
    public void A_claim_that_fails_changes_nothing()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        foreach (var _ in new[] { 1, 2 })
        {
            Test.Tap("missions.collect").Play(0.2).Tap("missions.collect").Play(0.2);
            backend.Fail("claimMission", status: 400);
            Test.Play(1);
            Assert.Equal((AppError.MissionCollectError, true),
                (game.Dispatcher.AppState.lastError, game.Popups.IsVisible(PopupNames.ErrorMessage)));
            game.Popups.CloseAll();
            Test.Play(0.5);
        }
        Assert.Equal((2, false), (backend.Requests.Count(request => request.Contains("claimMission")), Missions.data!.missions[0].claimed));
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    /// <summary>The server has just paid for all missions of the day.</summary>
    [Fact]
    public void Nothing_is_claimed_after_midnight()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Frame(3600).Tap("missions.collect").Play(0.2);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("claimMission"));
    }

    [Fact]
    public void Missions_without_an_end_pay_at_any_time()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        Missions.data!.endTsInSec = 0;
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1).Tap("missions.collect").Play(0.2);
        Assert.Contains(backend.Requests, request => request.Contains("claimMission"));
    }

    [Fact]
    public void A_claim_without_an_answer_keeps_nobody_waiting_and_still_pays()
    {
        Begin(new Mission { id = "win", goal = 2, progress = 2 });
        game.Open(SceneNames.Home).Open(SceneNames.Missions).Test.Play(1);
        Test.Tap("missions.collect").Play(14);
        game.Enqueue(new BackButtonAction());
        Test.Play(2);
        Assert.Equal(SceneNames.Missions, game.Scenes.currentSceneName);
        game.Enqueue(new BackButtonAction());
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Home);
        backend.Answer("claimMission", Claimed);
        Test.Play(1);
        Assert.True(Missions.data!.missions[0].claimed);
    }

    [Fact]
    public void An_answer_from_before_a_claim_does_not_undo_it()
    {
        Begin(new() { id = "win", goal = 2, progress = 2 }, new() { id = "gin", goal = 1 });
        Missions.FetchMissions().Forget();
        Missions.CollectReward("win").Forget();
        backend.Answer("claimMission", Claimed);
        Test.Frame();
        backend.Answer("{me {missions", Answer(isClaimed: false));
        Test.Frame();
        Assert.True(Missions.data!.missions[0].claimed);
        backend.Answer("{me {missions", Answer(isClaimed: true));
        Test.Frame();
        Assert.True(Missions.data!.missions[0].claimed);

        static string Answer(bool isClaimed) =>
            $$$"""{"data": {"me": {"missions": {"status": "SUCCESS", "missions": [{"id": "win", "claimed": {{{(isClaimed ? "true" : "false")}}}}]}, "quest": {"status": "NONE"} } } }""";
    }

    [Fact]
    public void New_missions_are_asked_for_once_when_the_time_is_up_and_not_again_and_again()
    {
        Begin(new Mission { id = "win", goal = 2 });
        game.Open(SceneNames.Home).Test.Play(1).Frame(3600).Play(1);
        Assert.Equal(1, Asked());
        Answer("gin", Now - 5000);
        Assert.Equal("gin", Missions.data!.missions[0].id);
        Test.Frame(20).Play(1);
        Assert.Equal(1, Asked());
        Test.Frame(10).Play(1);
        Assert.Equal(2, Asked());
        Answer("knock", Now + 100);
        Test.Frame(90).Play(1);
        Assert.Equal(2, Asked());
        Test.Frame(10).Play(1);
        Assert.Equal(3, Asked());

        // Opening the missions asks for them once more.
        backend.Fail("{me {missions");
        game.Open(SceneNames.Missions).Test.Play(1);
        Assert.Equal(4, Asked());

        int Asked() => backend.Requests.Count(request => request.Contains("{me {missions"));

        void Answer(string mission, long end)
        {
            backend.Answer("{me {missions",
                $$$"""{"data": {"me": {"missions": {"status": "SUCCESS", "missions": [{"id": "{{{mission}}}", "goal": 1}], "endTsInSec": {{{end}}}}, "quest": {"status": "NONE"} } } }""");
            Test.Play(0.1);
        }
    }

    [Fact]
    public void Progress_is_shown_after_its_delay_and_each_step_only_once()
    {
        Begin(new Mission { id = "win", goal = 4, progress = 1, delayNotificationInSec = 5 });
        game.Open(SceneNames.Home);
        Progress("win", 3);
        Progress("fly", 3);
        Test.Play(4.8);
        Assert.Null(Test.Stage.Overlay.Canvas.Named("Mission"));
        Test.Play(0.5);
        var bar = Test.Stage.Overlay.Canvas.Named("Mission")!.Find<ProgressBar>()!;
        Assert.Equal(0.25f, bar.Progress);
        Test.Play(0.55);
        Assert.InRange(bar.Progress, 0.26f, 0.74f);
        Test.Play(1);
        Assert.Equal(0.75f, bar.Progress);
        Test.Play(2);
        Assert.False(bar.Object.IsActive);

        // After a lost connection the server repeats old news.
        Progress("win", 2);
        Progress("win", 3);
        Test.Play(6);
        Assert.Equal((false, 3), (bar.Object.IsActive, Missions.data!.missions[0].progress));
        // A row of wins begins again after a loss.
        Progress("win", 0);
        Test.Play(6);
        Assert.Equal((false, 0), (bar.Object.IsActive, Missions.data.missions[0].progress));
        Progress("win", 4);
        Assert.Equal((1, 1), (Missions.data!.ToClaim, Missions.data.missionsFinishedAmountInfo!.missionsFinishedAmount));
        Test.Play(6);
        Assert.True(bar.Object.IsActive);

        void Progress(string mission, int progress) => game.Enqueue(new MissionProgressUpdatedAction(mission, progress));
    }

    [Fact]
    public void After_a_match_the_missions_bring_the_progress_that_the_server_has_not_told_of()
    {
        Begin(new Mission { id = "win", goal = 4, progress = 1 });
        game.Assume(state => state with { featureFlags = ["FEATURE_MISSIONS_ENABLED"] });
        game.Open(SceneNames.Home).Enqueue(new GameResultReadyAction(new()));
        Test.Frame();
        backend.Fail("{me {missions");
        Test.Play(0.1);
        // The old ones are still good.
        Assert.False(Missions.IsOutdated);

        game.Enqueue(new GameResultReadyAction(new()));
        Test.Frame();
        backend.Answer("{me {missions", $$$"""
            {"data": {"me": {"missions": {"missions": [{"id": "win", "goal": 4, "progress": 3}], "endTsInSec": {{{Now + 20}}}}, "quest": {"status": "NONE"} } } }
            """);
        Test.Play(2);
        var bar = Test.Stage.Overlay.Canvas.Named("Mission")!.Find<ProgressBar>()!;
        Assert.Equal((true, 0.75f), (bar.Object.IsActive, bar.Progress));
        Test.Play(3);
        // After a lost connection the server's own news is late.
        game.Enqueue(new MissionProgressUpdatedAction("win", 3));
        Test.Play(2);
        Assert.False(bar.Object.IsActive);
        // A match just before midnight doesn't hold up the new missions.
        Test.Play(14);
        Assert.Equal(3, backend.Requests.Count(request => request.Contains("{me {missions")));
    }

    [Theory]
    [InlineData(1, 30, 3, 10, false, "2: 30-40/40, 3: 0-50/50, 4: 0-10/60")]
    [InlineData(1, 20, 1, 35, false, "2: 20-35/40")]
    [InlineData(1, 35, 1, 35, false, "")]
    [InlineData(2, 20, 4, 0, false, "3: 20-50/50, 4: 0-60/60")]
    [InlineData(4, 0, 4, 0, false, "")]
    [InlineData(3, 20, 0, 5, true, "4: 20-60/60")]
    [InlineData(2, 20, 1, 5, true, "3: 20-50/50, 4: 0-60/60")]
    [InlineData(4, 0, 0, 5, true, "")]
    public void The_quest_is_climbed_step_by_step(int step, int points, int newStep, int newPoints, bool isNew, string expected)
    {
        var way = QuestProgress.Between(At(step, points), At(newStep, newPoints) with { isNewQuest = isNew });
        Assert.Equal(expected, string.Join(", ", way.Select(part => $"{part.step}: {part.from}-{part.to}/{part.goal}")));

        static WeeklyQuestData At(int step, int points) => new()
        {
            status = "AVAILABLE",
            info = new()
            {
                step = step, stepPoints = points,
                stepInfoList =
                    [.. new[] { 30, 40, 50, 60 }.Select((goal, index) => new WeeklyQuestStepInfo { step = index + 1, goal = goal })]
            },
        };
    }

    const string Claimed = """
        {"data": {"claimMission": {"id": "win", "status": "SUCCESS", "currentMissions": [{"id": "win", "goal": 2, "progress": 2, "claimed": true}, {"id": "gin", "goal": 1}],
        "goodsUpdates": [{"changeAmount": 200, "item": {"name": "chips", "amount": 1200}}],
        "questUpdate": {"status": "SUCCESS", "info": {"step": 1, "stepPoints": 5, "totalPoints": 35, "stepInfoList": [{"step": 1, "goal": 30, "totalPoints": 30}, {"step": 2, "goal": 40, "totalPoints": 70}]},
        "rewardsInfo": {"status": "REWARDS_GRANTED", "grantedRewardsPerStep": [{"step": 1, "goodsUpdates": [{"changeAmount": 500, "item": {"name": "chips", "amount": 1700}}]}]}}}}}
        """;

    string Chips(string bar = "Top bar") =>
        Test.Stage.Scenes.Loaded.Select(scene => scene.Canvas.Child(bar)?.Named("ChipsSingle")).OfType<SceneObject>().Last()
            .Get<Counter>()!.Number.Text;

    /// <summary>Loads a document with these missions.</summary>
    void Begin(params Mission[] missions) => game.Enqueue(new UserDataReadyAction(new()
    {
        missions = new() { missions = [.. missions], endTsInSec = Now + 3600, skipRemaining = 1, missionsFinishedAmountInfo = new() },
        quest = new()
        {
            status = "AVAILABLE",
            info = new()
            {
                stepPoints = 25, totalPoints = 25,
                stepInfoList = [new() { step = 1, goal = 30, totalPoints = 30 }, new() { step = 2, goal = 40, totalPoints = 70 }]
            }
        },
    }, new(), null));
}

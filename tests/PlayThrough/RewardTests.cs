using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Designers may change all rewards. Whatever they put together, players get it and can go on.</summary>
public sealed class RewardTests
{
    [Fact]
    public async Task A_season_may_bring_what_players_already_have_without_a_box_and_a_misspelt_item_keeps_nobody_out()
    {
        await using var evening = await new Evening { Opened = ["leagues"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Change((world, player) =>
        {
            world.Leagues.MatchFinished(new(player, player, world.Settings.Tables[3], "quick", new(0, [0, 0], []), Seat: 0,
                new() { TrophyOutcome = new(10, 10, false) }));
            player.League.Results.Add(new("1", "1", 2, 100, [new("chips", 500), new("xp_bost", 1), new("gems", 5)]));
        });
        evening.Start().UntilShown("2nd place!").Pass(1).Press("Continue").UntilShown("Into the new season").Pass(1)
            .Press("Into the new season").UntilShown("5,500").UntilShown("55");
        GoOn(evening);
    }

    [Fact]
    public async Task Ten_different_rewards_leave_room_for_the_button_that_collects_them()
    {
        await using var evening = await new Evening
        {
            Opened = ["missions"],
            Step = 1 / 20.0,
            Settings = """
                "quest": [{ "points": 10, "rewards": {
                    "chips": 5, "gems": 1, "xp_boost": 1, "trophy_boost": 1, "box_rare": 1, "box_epic": 1, "af_roses": 1, "avatar_owl": 1,
                    "cardback_koi": 1, "ticket_3": 1 } }, { "points": 500, "rewards": { "gems": 1 } }]
                """,
        }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1)
            .Change((_, player) => player.Missions.All[0].Progress = player.Missions.All[0].Goal)
            .Test.Stage.Post(() => _ = evening.Game!.Resolve<MissionService>().FetchMissions());
        evening.Pass(1).Happen(new GoToMissionsDeeplinkAction([])).UntilShown("Collect").Pass(1).Press("Collect")
            .UntilShown("Step 1 reached!").Pass(3).Press("Collect").Until(() => !evening.Shows("Step 1 reached!"), 10);
        GoOn(evening);
    }

    [Fact]
    public async Task Players_can_have_billions_of_anything()
    {
        const long Many = 3_000_000_000;
        await using var evening = await new Evening { Opened = ["collections"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Change((_, player) =>
        {
            foreach (var item in new[] { "chips", "pack_grand", "joker_gold" }) player.Items[item] = Many;
            player.FriendRewards = [new("box_rare", Many)];
        });
        evening.Start().UntilShown("Your friend is here").Pass(1).Press("Collect").UntilShown("Click to open").Pass(1).Test.Tap("Box");
        evening.UntilShown("Later").Pass(1).Press("Later").Until(() => !evening.Shows("Your friend is here"), 10);
        GoOn(evening);
        // The present has been collected.
        evening.Pass(1).Press("Home").Until(() => evening.IsHome).Pass(2);
        Assert.False(evening.Shows("Your friend is here"));
    }

    static void GoOn(Evening evening) => evening.Pass(2).Press("Items").UntilAt(SceneNames.Inventory, 5);
}

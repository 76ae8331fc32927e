using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class LoanTests
{
    [Theory]
    [InlineData(SceneNames.Inventory), InlineData(SceneNames.Inventory, true), InlineData(SceneNames.Home)]
    public async Task A_frame_that_was_lent_makes_room_for_the_players_own_when_its_time_is_up(string scene, bool isServerAhead = false)
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        // A week ago, but for a minute.
        evening.Start().Until(() => evening.IsHome).Pass(1)
            .Change((world, player) => world.Loans.Lend(player, "af_champion", world.Now - 7 * 24 * 3600 + 60));
        var things = evening.Game!.Resolve<InventoryService>();
        evening.Until(() => things.GetItem("af_champion") is { amount: 1, expireTs: > 0 })
            .Happen(new GotoInventoryDeeplinkAction("avatar_frame")).UntilShown("Champion’s frame").Pass(1).Press("Champion’s frame")
            .UntilShown("On loan").Pass(1).Press("Use it").Until(() => Worn() == "af_champion").Pass(1);
        if (scene == SceneNames.Home) evening.Press("Home").Until(() => evening.IsHome);
        if (isServerAhead)
            evening.Change((world, player) =>
            {
                player.Loans["af_champion"] = player.Loans["af_champion"] with { Until = (long)world.Now };
                world.Loans.CatchUp(player);
            });
        evening.Until(() => Worn() == "af_default");
        Assert.Equal((scene, 0), (evening.State.currentScene, things.GetBalance("af_champion")));
        if (scene != SceneNames.Inventory) return;
        evening.UntilShown("First in the league", 1).Press("Champion’s frame").Pass(1);
        Assert.False(evening.Shows("On loan"));

        string? Worn() => things.GetActiveItem(InventoryItemType.AvatarFrame)?.name;
    }
}

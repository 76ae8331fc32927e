using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>The settings in assets/server/extra show what players don't meet in the ordinary world.</summary>
public sealed class OtherWorldTests
{
    [Fact]
    public async Task Home_can_be_arranged_in_another_way()
    {
        await using var evening = await new Evening { World = "arranged" }.OpenServer();
        evening.Start().UntilShown("Feedback").UntilShown("Missions", 1);
        Assert.False(evening.Shows("Free chips"));
        evening.Happen(new OpenAppInboxSceneAction()).UntilShown("A box is waiting for you");
    }

    [Fact]
    public async Task Regulars_know_the_tables()
    {
        await using var evening = await new Evening { World = "regulars" }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Play").UntilAt(SceneNames.TableSelection).Pass(2);
        Assert.False(evening.Shows("Go on"));
    }

    [Fact]
    public async Task Alone_with_no_computer_players_one_finds_nobody()
    {
        await using var evening = await new Evening { World = "alone", Step = 0.1 }.OpenServer();
        evening.Start().OpenTables().Press("<sprite=0> 100").Search().UntilShown("Nobody’s free", 200);
    }

    [Fact]
    public async Task Whoever_has_too_old_a_game_finds_help()
    {
        await using var evening = await new Evening { World = "outdated" }.OpenServer();
        evening.Start().UntilShown("Time for an update").UntilShown("Help");
    }

    [Fact]
    public async Task A_tabletop_can_come_without_a_new_version_of_the_game()
    {
        await using var evening = await new Evening { World = "winter" }.OpenServer();
        evening.Start().UntilShown("Play").Happen(new GotoInventoryDeeplinkAction(null)).UntilShown("Frozen lake");
        var lake = evening.Game!.Resolve<IAssetManager>().Get<Engine.Picture>("BackgroundWinter.png");
        evening.Until(() => lake.IsCompleted);
        Assert.True(lake.IsCompletedSuccessfully);
    }

    [Fact]
    public async Task Adverts_are_asked_about_and_can_be_turned_off()
    {
        await using var evening = await new Evening { World = "adverts", Step = 0.1 }.OpenServer();
        evening.Start().UntilShown("Ads you might like?").Pass(1).Press("Yes").Until(() => evening.IsHome).Pass(2);
        var adverts = evening.Game!.Resolve<InterstitialService>();
        Assert.NotEmpty(adverts.AdsBlockItems);
        evening.Happen(new RequestShopWithSectionAction("SHOP_ADVERTS")).UntilShown("No adverts").Pass(4).Press("<sprite=1> 50")
            .UntilShown("You’ll see no more adverts between matches. Videos that bring you something stay.").Pass(1)
            .Press("<sprite=1> 50").Until(() => adverts.AdsBlockItems.Count == 0);
    }
}

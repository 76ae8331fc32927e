using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>What players see of a table before any cards lie on it.</summary>
public sealed class RoomTests
{
    [Theory]
    [InlineData("1", "Back Porch", "table-ring")]
    [InlineData("5", "Night Train", "TableRing3")]
    public async Task The_search_and_the_match_take_place_in_the_room_of_the_chosen_table(string id, string name, string ring)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play");
        Choose(evening, id);
        AssertRoom();
        evening.Search().Until(() => evening.IsAtTable);
        AssertRoom();

        void AssertRoom()
        {
            var print = Resolve<TableTop>(evening).Print;
            evening.Until(() => print.Named("Ring")!.Get<Image>()!.Picture == evening.Test.Stage.Pictures.Get(ring), 1);
            Assert.NotNull(print.Named(name));
        }
    }

    [Fact]
    public async Task What_the_player_has_chosen_for_the_table_is_there_when_the_match_opens()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var inventory = evening.Game!.Resolve<InventoryService>();
        foreach (var name in new[] { "background_night", "cardback_emerald" })
        {
            var item = inventory.GetItem(name)!;
            inventory.ClearSelection(item.type);
            inventory.SetItemActive(item);
        }
        inventory.SetParameter(inventory.GetItem("background_night"), ItemProperties.Url, "A view of another version");
        inventory.SetParameter(inventory.GetItem("background_night"), ItemProperties.HighResUrl, "BackgroundNight.png");
        Choose(evening, "1");
        evening.Search().Until(() => evening.IsAtTable);

        var (assets, stock) = (evening.Game!.Resolve<IAssetManager>(), Resolve<GameViewInterface>(evening).cardsViewInterface.stock);
        Assert.Equal([await assets.Get<Picture>("BackgroundNight.png"), await assets.Get<Picture>("CardbackEmerald.png"),
            await assets.Get<Picture>("CardbackEmeraldCounter.png")],
            [.. Resolve<TableTop>(evening).Print.Parent!.Named("Ground")!.All<Image>().Select(image => image.Picture!), stock.back.Picture!,
                stock.counterImage.Picture!]);
    }

    [Fact]
    public async Task The_table_in_a_tower_has_the_towers_name()
    {
        await using var evening = await new Evening().OpenServer();
        new TowerVisitor(evening).WaitForOpening().Enter().Press("Go in for").SitDown();
        Assert.NotNull(Resolve<TableTop>(evening).Print.Named("Lantern Tower"));
    }

    static void Choose(Evening evening, string table)
    {
        evening.Backstage.SetBalance("tableunlock_100", 1);
        evening.Backstage.SetBalance("chips", 100_000);
        evening.Pass(2).OpenTables();
        evening.Happen(new OpenTableAction(evening.Game!.Resolve<TablesService>().Find(table)!, GameVariant.Quick))
            .UntilAt(SceneNames.Matchmaking).Pass(0.1);
    }

    static T Resolve<T>(Evening evening) where T : class =>
        evening.Test.Stage.Scenes[evening.State.currentScene!]!.Find<Context>()!.Container!.Resolve<T>();
}

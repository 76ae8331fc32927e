using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class AlbumTests
{
    [Fact]
    public async Task A_match_brings_a_pack_and_its_cards_are_in_the_album_for_good()
    {
        await using var evening = await new Evening
        {
            Seed = 5,
            Step = 1 / 20.0,
            Opened = ["collections"],
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.4, 1.2] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        // The albums are reloaded while the table is still being reached, and so before the server gives the pack.
        evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = 2 });
        var player = new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick);
        evening.Until(() => Albums().GrantedPack != null).Happen(new CollectionsDataOutdatedAction())
            .Until(() => Albums().AvailablePacks == 3);
        // The pack lies on the table for a while, and the result screen shows it again.
        var pack = evening.Test.Stage.Pictures.Get("PackTraveller");
        evening.Until(() =>
        {
            player.Play();
            return evening.Test.Stage.Scenes.Named("Pack")?.Get<Image>()?.Picture == pack;
        }, 300);
        player.PlayToTheEnd();
        evening.UntilShown("Album pack");
        // One pack is from the match, and three came with the new album.
        Assert.Equal(4, Albums().AvailablePacks);

        evening.Start().UntilShown("Play").Press("Albums").UntilShown("Your albums");
        while (evening.Shows("Next")) evening.Press("Next").Pass(1);
        evening.Press("To my albums").Pass(1).Press("Open them!").UntilShown("Your packs").Pass(1).Press("Express pack");
        evening.Until(() => Found() == 4 && evening.Shows("Your packs"));
        evening.Start().UntilShown("Play");
        Assert.Equal((4, 3), (Found(), Albums().AvailablePacks));

        CollectionsService Albums() => evening.Game!.Resolve<CollectionsService>();
        int Found() => Albums().album!.collectionList.Sum(collection => collection.itemsOwnedCount);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task A_match_that_is_given_up_before_a_round_is_over_brings_no_pack(bool isDealt)
    {
        await using var evening = await new Evening { Opened = ["collections"] }.OpenServer();
        evening.Start().UntilShown("Play");
        if (!isDealt) evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = 100 });
        _ = new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick);
        var albums = evening.Game!.Resolve<CollectionsService>();
        evening.Until(() => albums.GrantedPack != null);
        Assert.Equal(4, albums.AvailablePacks);
        if (isDealt) evening.Until(() => evening.State.gameState.roundSetupCounter > 0).Test.PressKey(Key.Escape);
        var leave = isDealt ? "Leave" : "Give up the match";
        evening.UntilShown(leave).Press(leave);
        evening.Until(() => !evening.IsAtTable).Pass(5);
        Assert.Equal(3, albums.AvailablePacks);
    }

    [Fact]
    public async Task The_result_names_no_pack_for_who_was_away_until_the_first_round_was_lost()
    {
        await using var evening = await new Evening { Opened = ["collections"] }.OpenServer();
        evening.Start().UntilShown("Play");
        _ = new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick);
        var albums = evening.Game!.Resolve<CollectionsService>();
        evening.Until(() => albums.GrantedPack != null && evening.State.gameState.roundSetupCounter > 0);
        evening.Backstage.Leave(evening.State.gameState.tableId!, evening.State.gameState.ownPlayerIndex);
        evening.UntilShown("Connection lost").Pass(1).Press("OK").UntilShown("Not this time").UntilShown("Your entry").Pass(1);
        Assert.False(evening.Shows("Album pack"));
    }

    [Fact]
    public async Task The_choice_of_a_route_closes_when_a_late_answer_begins_the_album()
    {
        await using var evening = await new Evening { Opened = ["collections"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((_, player) => player.Album!.Found.Add("Teapot"));
        evening.Quit();
        evening.Sleep(TimeSpan.FromDays(29));
        evening.Start().SkipBonus().UntilShown("Play").Pass(1)
            .Press("Albums").UntilShown("Choose your route").Pass(0.6);
        // Nobody has read the routes by now.
        evening.Press("Go").Pass(1);
        evening.Backstage.Fail(new("startCollectionsShortAlbum") { Times = 5, Status = 503 });
        evening.Press("Go").UntilShown("No answer yet. Carry on, and we’ll keep trying.").Pass(20);
        Assert.False(evening.Game!.Resolve<CollectionsService>().album!.HasChoice);
        Assert.False(evening.Shows("Choose your route"));
    }

    [Fact]
    public async Task Pages_of_the_albums_show_when_one_goes_back_what_they_showed_before()
    {
        await using var evening = await new Evening
        {
            Opened = ["collections"],
            Step = 1 / 20.0,
            Settings = """ "albums": { "days": 1, "collect": 1 } """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((_, player) => player.Album!.Found.Add("Teapot"));
        BeginNextAlbum();
        while (evening.Shows("Next")) evening.Press("Next").Pass(1);
        evening.Press("To my albums").Pass(1);
        BeginNextAlbum();
        evening.Test.Scroll(new(270, 480), -30);
        evening.Pass(1).Press("The Grand Tour 2");
        See(SceneNames.CollectionsOldAlbum, "Grand Hotel");
        evening.Press("Grand Hotel");
        See(SceneNames.CollectionsItems, "Room key");
        evening.Press("Albums");
        See(SceneNames.CollectionsAlbums, "Earlier albums");
        evening.Test.Scroll(new(270, 480), 30);
        evening.Pass(1).Press("Afternoon Tea");
        See(SceneNames.CollectionsItems, "Teapot");
        evening.Press("Albums");
        See(SceneNames.CollectionsAlbums, "Open them!");
        Back(SceneNames.CollectionsItems, "Teapot");
        Back(SceneNames.CollectionsAlbums, "Open them!");
        Back(SceneNames.CollectionsItems, "Teapot");
        Back(SceneNames.CollectionsOldAlbum, "Grand Hotel");
        Back(SceneNames.CollectionsAlbums, "Earlier albums");
        Back(SceneNames.Home, "Play");

        void BeginNextAlbum()
        {
            evening.Quit();
            evening.Sleep(TimeSpan.FromDays(1));
            evening.Start().SkipBonus().UntilShown("Play").Pass(1)
                .Press("Albums").UntilShown("Choose your route").Pass(1.1).Press("Go").UntilShown("Open them!").Pass(1);
        }

        void Back(string scene, string text)
        {
            evening.Test.PressKey(Key.Escape);
            See(scene, text);
        }

        void See(string scene, string text) => evening.UntilAt(scene, 5).Pass(1).UntilShown(text, 1);
    }

    [Theory]
    [InlineData(20), InlineData(40)]
    public async Task The_cards_of_a_pack_that_was_tapped_again_while_its_answer_was_late_are_shown_once(int seconds)
    {
        await using var evening = await new Evening { Seed = 1, Opened = ["collections"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Press("Albums").UntilShown("Your albums");
        while (evening.Shows("Next")) evening.Press("Next").Pass(1);
        evening.Press("To my albums").Pass(1).Press("Open them!").UntilShown("Your packs").Pass(1);
        evening.Wire.Trouble = ("openCollectionsPack", TimeSpan.FromSeconds(seconds));
        evening.Press("Express pack").UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16).Pass(1).Press("Express pack")
            .UntilShown("New", 30).Until(() => evening.Shows("Choose a pack to open"));
        Assert.Contains("Choose a pack to open", evening.Pass(3).Texts);
    }
}

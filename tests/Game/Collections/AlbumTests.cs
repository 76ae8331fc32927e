using System.Text.Json;

namespace GinRummy.Game.Tests;

public sealed class AlbumTests : IDisposable
{
    /// <summary>A pack that contains only the cup, which the player doesn't have yet.</summary>
    const string Cup = """
        {"status": "SUCCESS", "grantedAndDuplicateItems": [{"collectionId": 1, "item": {"name": "Cup", "rarity": 3, "status": "OWNED_NEW"}}]}
        """;

    static ShortAlbumChoiceDTO Routes => new() { available = true, choices = [new() { shortAlbumId = 7 }] };

    readonly FakeBackend backend = new();
    readonly GameStage game;

    public AlbumTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance(backend);
            ErrorInstaller.Install(bindings);
            MessageInstaller.Install(bindings);
            OnboardingInstaller.Install(bindings);
            CollectionsInstaller.Install(bindings);
            bindings.Screen<PlainScene>(SceneNames.Matchmaking);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true, bottomBarConfig = ["home", "collections"] });
        game.Scenes.AddToSceneStack(SceneNames.Boot);
    }

    TestStage Test => game.Test;
    CollectionsService Collections => game.Game.Resolve<CollectionsService>();
    IEnumerable<string> Texts =>
        Test.Stage.Scenes.Loaded.SelectMany(scene => scene.Canvas.All<Label>(inactiveToo: false)).Select(label => label.Text);
    string? Message => game.Popups.IsVisible(PopupNames.GenericMessage) ? game.Dispatcher.AppState.genericMessagePopupData.title : null;
    long Now => Test.Time.GetUtcNow().ToUnixTimeSeconds();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_pack_fills_its_collections_and_completed_ones_are_rewarded_before_the_player_goes_on()
    {
        Begin();
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.1);
        // While a pack is being opened the player can't leave, and a second tap opens no second one.
        game.Enqueue(new BackButtonAction());
        game.Enqueue(new PackClickAction("pack_grand"));
        // News waits until everything has been collected.
        var news = game.Game.Resolve<Banners>().Add("News", 80);
        news.Show().Forget();
        Test.Play(1);
        Answer("openCollectionsPack", """
            {"status": "SUCCESS", "grantedAndDuplicateItems": [{"collectionId": 1, "item": {"name": "Cup", "rarity": 3, "status": "OWNED_NEW"}}, {"collectionId": 2, "duplicate": true, "item": {"name": "Ticket", "rarity": 1, "status": "DUPLICATE"}}],
            "duplicatesUpdate": {"pointsRewardProgressIncrease": 1, "updatedState": {"pointsRewardGoal": 4, "pointsRewardProgress": 2}},
            "finishedInfo": {"albumFinishedInfo": {"rewards": []}, "collectionInAlbumFinishedInfoList": [{"collectionInAlbumId": 1, "rewards": [{"changeAmount": 500, "item": {"name": "chips", "amount": 1500}}, {"changeAmount": 5, "item": {"name": "gems", "amount": 5}}]}],
            "allTimeFirstCollectionFinishedRewards": [{"changeAmount": 20, "item": {"name": "gems", "amount": 25}}]}}
            """);
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 1000, 1500, "currency"));
        // A tap sends the cards to the album.
        Test.PlayUntil(() => Texts.Contains("New cards go into your album")).Play(0.5).TapAt(new(0, 0))
            .PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsReward), 2).Play(1);
        Assert.Equal((2, 1, 2), (Collections.album!.Find(1)!.itemsOwnedCount, Collections.album.Find(2)!.itemsOwnedCount,
            Collections.duplicates.pointsRewardProgress));
        var (chips, gems) = (Shown("ChipsSingle"), Shown("GemsSingle"));
        Assert.Equal(("1,000", "0"), (chips.Text, gems.Text));
        Assert.Equal(["500", "25"], Test.Stage.Scenes.Loaded[^1].Canvas.All<Prize>().Select(prize => prize.Amount.Text));
        Assert.False(news.IsShown);
        TapTop("collections.collect").PlayUntil(() => (chips.Text, gems.Text) == ("1,500", "25"), 5)
            .PlayUntil(() => !game.Popups.IsVisible(PopupNames.CollectionsReward)).Play(0.5);
        Assert.Null(Message);
        Assert.True(news.IsShown);
        // One pack is left, so the player returns to their packs.
        Assert.Equal((1, true), (Collections.AvailablePacks, game.Popups.IsVisible(PopupNames.PackInventory)));
        Assert.Single(backend.Requests, request => request.Contains("openCollectionsPack"));
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        // The bars are back. They count the chips, and the pack and the two jokers that are left.
        Assert.Equal((1, 1), (Test.Find("Top bar").Opacity, Test.Find("Bottom bar").Opacity));
        Assert.Superset(new HashSet<string> { "1,500", "3", "New" }, Texts.ToHashSet());
        Assert.Contains(backend.Requests, request => request.Contains("{me {collections"));
        // Cards are new until the player leaves the albums.
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Test.Play(1);
        Assert.DoesNotContain("New", Texts);
        Assert.Contains(backend.Requests, request => request.Contains("removeCollectionsItemsNewTag"));

        Label Shown(string counter) => Test.Find("Wallet").Named(counter)!.Get<Counter>()!.Number;
    }

    [Theory]
    [InlineData(5), InlineData(7), InlineData(30)]
    public void All_cards_of_a_pack_are_on_the_screen_side_by_side(int count)
    {
        Begin();
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        const string Card = """{"collectionId": 1, "item": {"name": "Cup", "rarity": 3}}""";
        Answer("openCollectionsPack",
            $$"""{"status": "SUCCESS", "grantedAndDuplicateItems": [{{string.Join(", ", Enumerable.Repeat(Card, count))}}]}""");
        Test.PlayUntil(() => Shown().Length == count).Play(1 + count * 0.4);
        var places = Shown();
        Assert.All(places, place =>
        {
            Assert.True(Test.Stage.Canvas.Contains(place.At(new(0))) && Test.Stage.Canvas.Contains(place.At(new(1))));
            Assert.Single(places, place.Overlaps);
        });

        Rect[] Shown() => [.. Test.Stage.Scenes.Loaded[^1].Canvas.All<PictureCard>().Select(card => card.Object.WorldBounds)];
    }

    [Fact]
    public void Cards_fly_to_their_collections_wherever_these_are_on_the_page()
    {
        Begin(albums => albums.currentAlbum!.collectionList.AddRange(
            Enumerable.Range(3, 20).Select(id => albums.currentAlbum.collectionList[0] with { collectionId = id })));
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        const string Card = """{"collectionId": 1, "item": {"name": "Cup", "rarity": 3}}""";
        Answer("openCollectionsPack",
            $$"""{"status": "SUCCESS", "grantedAndDuplicateItems": [{{Card}}, {{Card.Replace("1", "22")}}]}""");
        var (window, albums) = (Test.Stage.Canvas, Test.Stage.Scenes[SceneNames.CollectionsAlbums]!.Canvas);
        Test.PlayUntil(() => IsInSight(window.Bottom), 15);
        // The first collection is above what can be seen.
        Test.PlayUntil(() => Test.Stage.Scenes.Loaded[^1].Canvas.All<PictureCard>()
            .Any(card => card.Object.WorldBounds.Center.Y > window.Top - 10), 3);
        Test.PlayUntil(() => Test.Find("Bottom bar").Opacity == 1, 3);
        Assert.True(IsInSight(window.Bottom + BottomNavigationView.Height));

        bool IsInSight(float bottom) => albums.All<CollectionTile>().Any(tile =>
            tile is { IsRunning: true, Item.collection.collectionId: 22 } && tile.Object.WorldBounds.At(new(0.5f, 0)).Y >= bottom);
    }

    [Fact]
    public void A_card_of_a_rarity_that_the_game_does_not_know_turns_up_as_soon_as_the_rarest()
    {
        Begin();
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        Answer("openCollectionsPack", Cup.Replace("\"rarity\": 3", "\"rarity\": 99"));
        Test.Play(4);
        Assert.Contains("New cards go into your album", Texts);
    }

    [Fact]
    public void The_last_pack_leads_back_to_the_albums()
    {
        Begin(albums =>
        {
            var packs = albums.currentAlbum!.packInfo!;
            packs.availablePackAmount = packs.packsByTypeList[0].packItemList[0].amount = 1;
        });
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        Answer("openCollectionsPack", Cup);
        Test.PlayUntil(() => !game.Popups.IsAnyVisible, 15);
    }

    [Fact]
    public void A_pack_that_takes_too_long_lets_the_player_go()
    {
        Begin();
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(16.5);
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Answer("openCollectionsPack", Cup);
        Test.Play(1);
        Assert.Equal((2, 1), (Collections.album!.Find(1)!.itemsOwnedCount, Collections.AvailablePacks));
    }

    [Fact]
    public void Cards_from_a_pack_wait_until_the_player_has_read_what_came_in_front_of_them()
    {
        Begin();
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        Answer("openCollectionsPack", Cup);
        Test.Play(2);
        game.Enqueue(new CollectionsErrorAction(CollectionsErrorId.CollectionsDataUpdateFailed));
        Test.PlayUntil(() => Message != null).Play(2);
        game.Popups.Close(PopupNames.GenericMessage);
        Test.Play(2.5);
        Assert.NotNull(Test.Stage.Scenes.Named("Card"));
        Test.PlayUntil(() => Test.Stage.Scenes.Named("Card") == null, 5);
    }

    [Fact]
    public void The_player_is_told_of_any_refusal_and_can_try_again()
    {
        Begin();
        Collections.duplicates.pointsRewardProgress = 4;
        foreach (var _ in new[] { 1, 2 })
        {
            Open(PopupNames.PackInventory);
            TapTop("pack_grand").Play(0.5);
            Answer("openCollectionsPack", """{"status": "ERROR"}""");
            Reload();
            Test.PlayUntil(() => Message == "That didn’t work", 20).Play(0.5);
            game.Enqueue(new GenericMessagePopupConfirmAction());
            Test.PlayUntil(() => !game.Popups.IsAnyVisible, 2).Play(0.5);
            Assert.Equal(2, Collections.AvailablePacks);

            Open(PopupNames.CollectionsDuplicates);
            TapTop("collections.duplicates.button.collect.label").Play(0.5);
            backend.Fail("openCollectionsDuplicatePack", status: 400);
            Told("That didn’t work");

            game.Enqueue(new CollectionClickAction(1, 1));
            Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsItems).Play(0.7);
            game.Enqueue(new MissingCardClickAction("Cup"));
            Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsUseJoker)).Play(0.5);
            TapTop("collections.useJoker.confirm").Play(0.5);
            Answer("useCollectionsJoker", """{"status": "ERROR_NOT_ALLOWED"}""");
            Told("That didn’t work");
            game.Enqueue(new BackButtonAction());
            Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsAlbums).Play(0.5);
        }

        void Reload()
        {
            Test.Play(0.2);
            Document(albums => albums.currentAlbum!.duplicates!.pointsRewardProgress = 4);
        }

        void Told(string message)
        {
            Reload();
            Test.PlayUntil(() => Message == message, 20).Play(0.5);
            game.Popups.CloseAll();
            Test.Play(0.5);
        }
    }

    [Fact]
    public void Who_has_been_led_elsewhere_is_not_told_there_of_a_refusal()
    {
        Begin(albums => albums.currentAlbum!.duplicates!.pointsRewardProgress = 4);
        Open(PopupNames.PackInventory);
        TapTop("pack_grand").Play(0.5);
        Refuse("openCollectionsPack");

        Open(PopupNames.CollectionsDuplicates);
        TapTop("collections.duplicates.button.collect.label").Play(0.5);
        Refuse("openCollectionsDuplicatePack");

        AskForJoker();
        Refuse("useCollectionsJoker");

        Begin(albums => albums.currentAlbum!.shortAlbumChoiceInfo = Routes);
        game.Open(SceneNames.CollectionsAlbums);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsShortAlbum)).Play(1.1);
        TapTop("Go").Play(0.3);
        game.Open(SceneNames.Matchmaking);
        Answer("startCollectionsShortAlbum", """{"status": "ERROR"}""");
        Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);

        // Whoever goes on to another page of the albums is told.
        foreach (var scene in new[] { SceneNames.Matchmaking, SceneNames.CollectionsAlbums })
        {
            game.Open(SceneNames.CollectionsItems).Enqueue(new CollectionsDataOutdatedAction());
            game.Scenes.Open(scene);
            backend.Fail("{me {collections");
            Test.Play(2);
            Assert.Equal(scene == SceneNames.CollectionsAlbums, Message == "That didn’t work");
        }

        void Refuse(string operation)
        {
            game.Open(SceneNames.Matchmaking);
            Answer(operation, """{"status": "ERROR"}""");
            Test.Play(0.2);
            Document(albums => albums.currentAlbum!.duplicates!.pointsRewardProgress = 4);
            Test.Play(2);
            Assert.False(game.Popups.IsAnyVisible, operation);
        }
    }

    [Fact]
    public void The_prize_for_a_full_page_follows_the_player_to_the_album()
    {
        UseJoker(FullPage());
        game.Scenes.Open(SceneNames.CollectionsAlbums);
        Test.Play(2);
        Assert.True(game.Popups.IsVisible(PopupNames.CollectionsReward));
    }

    [Fact]
    public void Whoever_uses_a_joker_again_because_its_answer_is_late_gets_the_prize_once()
    {
        AskForJoker();
        Test.Play(16.5);
        game.Enqueue(new MissingCardClickAction("Cup"));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsUseJoker)).Play(0.5);
        TapTop("collections.useJoker.confirm").Play(0.3);
        Answer("useCollectionsJoker", FullPage());
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsReward)).Play(1);
        TapTop("collections.collect").PlayUntil(() => game.Popups.IsVisible(PopupNames.PackInventory)).Play(1);
        game.Popups.CloseAll();
        Test.Play(3);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void A_short_album_is_begun_once_and_so_is_the_next_one()
    {
        Begin();
        foreach (var album in new[] { 1, 2 })
        {
            Collections.StartShortAlbum(album).Forget();
            Answer("startCollectionsShortAlbum", """{"status": "SUCCESS"}""");
            Test.Frame();
            backend.Fail("{me {collections");
            Test.Frame();
            // The server has begun it. Only the albums have yet to be loaded.
            Collections.StartShortAlbum(album).Forget();
            backend.Fail("{me {collections");
            Test.Frame();
            Begin();
        }
        Assert.Equal(2, backend.Requests.Count(request => request.Contains("startCollectionsShortAlbum")));
    }

    [Fact]
    public void Who_has_to_choose_an_album_first_has_it_explained_afterwards()
    {
        Begin(albums => albums.currentAlbum!.shortAlbumChoiceInfo = Routes);
        game.Open(SceneNames.Home);
        // The second link comes while the player is still choosing.
        foreach (var _ in new[] { 1, 2 })
        {
            game.Enqueue(new GoToCollectionsDeeplinkAction(new() { ["action"] = "openInfo" }));
            Test.Play(0.5).PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsShortAlbum)).Play(1.1);
        }
        TapTop("Go").Play(0.3);
        Answer("startCollectionsShortAlbum", """{"status": "SUCCESS"}""");
        Test.Play(0.2);
        Document(_ => { });
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsInfo) && !game.Popups.IsVisible(PopupNames.CollectionsShortAlbum));
    }

    [Fact]
    public void The_choice_of_an_album_closes_if_one_has_begun_while_it_was_loading()
    {
        Begin(albums => albums.currentAlbum!.shortAlbumChoiceInfo = Routes);
        game.Open(SceneNames.Home).Enqueue(new GoToCollectionsDeeplinkAction([]));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsShortAlbum));
        Begin();
        Test.Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.CollectionsShortAlbum));
    }

    /// <param name="isInPlay">Some servers put no collection into play before a route is chosen.</param>
    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_new_album_with_routes_covers_nothing_until_the_player_wants_to_open_a_pack(bool isInPlay)
    {
        Begin();
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new CollectionsDataOutdatedAction());
        Test.Play(0.5);
        Document(albums =>
        {
            albums.currentAlbum!.shortAlbumChoiceInfo = Routes;
            albums.currentAlbum.collectionList.ForEach(collection => collection.enabled = isInPlay);
        });
        Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Assert.DoesNotContain("Next album in", Texts);
        Assert.Contains("2 / 4", Texts);
        game.Enqueue(new AlbumMenuClickAction(PopupNames.PackInventory));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsShortAlbum));
    }

    [Fact]
    public void An_album_opens_even_if_the_server_offers_no_routes_to_choose_from()
    {
        Begin(albums => albums.currentAlbum!.shortAlbumChoiceInfo = new() { available = true });
        Open(PopupNames.PackInventory);
    }

    [Fact]
    public void Who_looks_at_their_packs_when_a_new_album_begins_is_led_to_its_routes()
    {
        Begin();
        Open(PopupNames.PackInventory);
        game.Enqueue(new CollectionsDataOutdatedAction());
        Test.Play(0.5);
        Document(albums => albums.currentAlbum!.shortAlbumChoiceInfo = Routes);
        Test.Play(1);
        TapTop("pack_grand").Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("openCollectionsPack"));
    }

    [Fact]
    public void The_progress_of_a_collection_grows_by_the_new_cards_and_says_when_none_is_missing()
    {
        var texts = game.Game.Resolve<LocalizationService>();
        var progress = Test.Canvas.Add("Progress").Size(320, 56).Attach(new CollectionProgressComponent(texts));
        progress.SetProgress(owned: 4, max: 9);
        progress.SetCompleteLabel("All there");
        progress.Show().Forget();
        progress.AnimateIncrease(2).Forget();
        Test.Play(1);
        Assert.Contains("6 / 9", Texts());
        Assert.DoesNotContain("All there", Texts());
        progress.SetProgress(owned: 6, max: 9);
        var isDone = false;
        progress.AnimateIncrease(5).ContinueWith(_ => isDone = true, TaskContinuationOptions.ExecuteSynchronously);
        Test.PlayUntil(() => isDone, 2);
        Assert.Contains("All there", Texts());
        Assert.DoesNotContain("9 / 9", Texts());

        IEnumerable<string> Texts() => progress.Object.All<Label>().Where(label => label.Object.Opacity > 0).Select(label => label.Text);
    }

    [Fact]
    public void Players_who_know_the_albums_can_read_about_them_once_more_on_one_page_with_a_way_to_the_help()
    {
        var asked = 0;
        game.App.AddListener<RequestHelpAction>((_, _) => asked++);
        Begin();
        game.Game.Resolve<OnboardingService>().SetDone(OnboardingFlag.Collections);
        Open(PopupNames.CollectionsInfo);
        Test.Tap("Help").Play(0.5);
        Assert.Equal((1, false), (asked, game.Popups.IsAnyVisible));
    }

    [Fact]
    public void The_first_joker_good_enough_for_a_card_is_suggested_and_a_lesser_one_refused()
    {
        Begin();
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new CollectionClickAction(1, 1));
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsItems).Play(0.7);
        game.Enqueue(new MissingCardClickAction("Cup"));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsUseJoker)).Play(0.5);
        TapTop("joker_2").PlayUntil(() => Message == "That card is too rare").Play(0.3);
        game.Popups.Close(PopupNames.GenericMessage);
        Test.Play(0.5);
        TapTop("collections.useJoker.confirm").Play(0.3);
        Assert.Contains("\"jokerItemName\":\"joker_4\",\"requestedItem\":\"Cup\"", backend.Requests[^1]);

        // The card is turned up, whatever else changes, and then the page shows the server's state.
        Answer("useCollectionsJoker", """{"status": "SUCCESS"}""");
        Test.PlayUntil(() => !game.Popups.IsAnyVisible);
        game.Enqueue(new CollectionsChangedAction());
        Test.Play(0.2);
        Assert.Equal("Cup",
            Assert.Single(Test.Stage.Scenes.Loaded.SelectMany(scene => scene.Canvas.All<PictureCard>()),
                card => card.Object.Scale.X < 1).Item.name);
        Document(document => document.currentAlbum!.Find(1)!.items[1].status = "OWNED_NEW");
        Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);
        Assert.False(Collections.HasJokerFor(Collections.album!.Find(1)!.items[1], 1));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_joker_is_offered_only_where_the_album_has_room_for_its_card(bool isIncluded)
    {
        Begin(albums => albums.currentAlbum!.Find(1)!.enabled = isIncluded);
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new CollectionClickAction(1, 1));
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsItems).Play(0.7);
        var cup = Test.Stage.Scenes.Loaded[^1].Canvas.All<CardCell>().Single(cell => cell.Item.name == "Cup");
        Test.TapAt(cup.Object.WorldBounds.Center).Play(0.7);
        Assert.Equal(isIncluded, game.Popups.IsVisible(PopupNames.CollectionsUseJoker));
    }

    [Theory]
    [InlineData(2)]
    [InlineData(0)]
    public void A_joker_that_fills_a_page_leads_on_to_the_packs_or_back_to_the_album(int packs)
    {
        FillPage(packs, AlbumPrize);
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 1000, 1500, "currency"));
        // The album is full, too, and has a prize of its own.
        TapTop("collections.collect")
            .PlayUntil(() => Test.Stage.Scenes.Loaded[^1].Canvas.All<Prize>().Select(prize => prize.Amount.Text).SequenceEqual(["5"])).Play(1);
        TapTop("collections.collect").PlayUntil(() =>
            packs > 0 ? game.Popups.IsVisible(PopupNames.PackInventory) : game.Scenes.currentSceneName == SceneNames.CollectionsAlbums);
        Assert.Contains("1,500", Test.Play(1).Find("Top bar").All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void After_a_joker_and_the_last_pack_have_filled_a_page_each_the_player_is_back_at_the_album()
    {
        FillPage(packs: 1);
        TapTop("collections.collect").PlayUntil(() => game.Popups.IsVisible(PopupNames.PackInventory)).Play(1);
        TapTop("pack_grand").Play(0.5);
        Answer("openCollectionsPack", """
            {"status": "SUCCESS", "grantedAndDuplicateItems": [{"collectionId": 2, "item": {"name": "Ticket", "rarity": 1}}],
            "finishedInfo": {"collectionInAlbumFinishedInfoList": [{"collectionInAlbumId": 2, "rewards": []}]}}
            """);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsReward), 10).Play(1);
        TapTop("collections.collect").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsAlbums, 10);
    }

    [Fact]
    public void The_prize_for_a_full_page_comes_first_whatever_is_tapped_and_only_a_link_leads_elsewhere()
    {
        FillPage(packs: 2, AlbumPrize);
        TapTop("home").Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.CollectionsReward));
        // The link comes while the first prize flies to the counter, and before the second one is shown.
        TapTop("collections.collect").Play(0.2);
        game.Open(SceneNames.Home).Test.Play(3);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void The_card_for_a_joker_is_in_the_album_and_the_joker_is_gone_even_if_the_albums_do_not_load_after_that()
    {
        UseJoker("""{"status": "SUCCESS"}""");
        backend.Fail("{me {collections");
        Test.PlayUntil(() => Message == "That didn’t work").Play(1);
        Assert.DoesNotContain(Test.Stage.Scenes[SceneNames.CollectionsItems]!.Canvas.All<CardCell>(), cell => cell.Item.IsMissing);
        Assert.Equal((1, 0), (Collections.AvailableJokers, Collections.jokers.Single(joker => joker.name == "joker_4").amount));
    }

    const string AlbumPrize =
        """, "albumFinishedInfo": {"finishedDueToPackOpening": true, "rewards": [{"changeAmount": 5, "item": {"name": "gems", "amount": 5}}]}""";

    /// <param name="more">What else the joker has brought.</param>
    void FillPage(int packs, string more = "")
    {
        UseJoker(FullPage(more));
        // The prize doesn't wait for the albums, which are reloaded meanwhile.
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsReward)).Play(1);
        Document(document => document.currentAlbum!.packInfo!.availablePackAmount = packs);
        Test.Play(0.2);
    }

    static string FullPage(string more = "") => $$$"""
        {"status": "SUCCESS", "finishedInfo": {"collectionInAlbumFinishedInfoList": [{"collectionInAlbumId": 1, "rewards": [{"changeAmount": 500, "item": {"name": "chips", "amount": 1500}}]}]{{{more}}}}}
        """;

    /// <summary>Uses a joker for the last card of a page.</summary>
    void UseJoker(string answer)
    {
        AskForJoker();
        Answer("useCollectionsJoker", answer);
        Test.Play(0.2);
    }

    void AskForJoker(Action<CollectionsDTO>? change = null)
    {
        Begin(change);
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new CollectionClickAction(1, 1));
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsItems).Play(0.7);
        game.Enqueue(new MissingCardClickAction("Cup"));
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsUseJoker)).Play(0.5);
        TapTop("collections.useJoker.confirm").Play(0.3);
    }

    [Fact]
    public void Duplicates_bring_their_reward_and_then_pause()
    {
        Begin();
        Open(PopupNames.CollectionsDuplicates);
        TapTop("collections.duplicates.button.collect.label").Play(0.3);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("openCollectionsDuplicatePack"));
        Collections.duplicates.pointsRewardProgress = 5;
        game.Enqueue(new CollectionsChangedAction());
        Test.Play(0.3);
        TapTop("collections.duplicates.button.collect.label").Play(0.3);
        Answer("openCollectionsDuplicatePack", $$$"""
            {"status": "SUCCESS", "grantedRewards": [{"changeAmount": 50, "item": {"name": "chips", "amount": 1050}}], "updatedDuplicatesInfo": {"pointsRewardGoal": 4, "pointsRewardProgress": 4, "collectCooldownUntilTs": {{{Now + 60}}}}}
            """);
        Test.Play(5);
        Assert.Contains(Test.Find("Bottom bar").All<Label>(), label => label.Text == "4");
        Document(document => document.currentAlbum!.duplicates = Collections.duplicates);
        Test.Play(0.5);
        Assert.Contains("Save them up. You can trade them again after this break.",
            Test.Stage.Scenes.Loaded[^1].Canvas.All<Label>().Select(label => label.Text));
        TapTop("collections.duplicates.button.collect.label").Play(0.3);
        Assert.Single(backend.Requests, request => request.Contains("openCollectionsDuplicatePack"));
        // When the pause is over, the button works again, and the bottom bar counts the reward.
        Test.Frame(60).Play(2);
        Assert.Contains(Test.Find("Bottom bar").All<Label>(), label => label.Text == "5");
        TapTop("collections.duplicates.button.collect.label").Play(0.3);
        Assert.Equal(2, backend.Requests.Count(request => request.Contains("openCollectionsDuplicatePack")));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void The_albums_are_reloaded_after_a_reward_for_duplicates_even_if_a_link_leads_elsewhere(bool isBeforeAnswer)
    {
        Begin(albums => albums.currentAlbum!.duplicates!.pointsRewardProgress = 4);
        Open(PopupNames.CollectionsDuplicates);
        TapTop("collections.duplicates.button.collect.label").Play(0.3);
        if (isBeforeAnswer) game.Open(SceneNames.Home);
        Answer("openCollectionsDuplicatePack",
            """{"status": "SUCCESS", "grantedRewards": [{"changeAmount": 50, "item": {"name": "chips", "amount": 1050}}]}""");
        Test.Frame();
        game.Open(SceneNames.Home).Test.Play(3);
        Assert.Contains(backend.Requests, request => request.Contains("{me {collections"));
    }

    [Fact]
    public void An_album_that_ends_while_it_is_open_is_reloaded_without_a_flood_of_requests()
    {
        Begin(document => (document.currentAlbum!.endTs, document.currentAlbum.expireTs) = (Now + 10, Now + 20));
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Test.Play(1);
        Test.Frame(15).Play(3).Frame(5).Play(3);
        Assert.Equal(1, Asked());
        // The album has ended before the player has chosen a route, and the server has no next one yet.
        Document(document =>
        {
            document.currentAlbum!.expireTs = Now - 1;
            document.currentAlbum.shortAlbumChoiceInfo = Routes;
        });
        Test.Play(10);
        Assert.Equal(1, Asked());
        Assert.DoesNotContain(Texts, text => text.Contains("Choose your route"));
        game.Enqueue(new AlbumMenuClickAction(PopupNames.PackInventory));
        Test.PlayUntil(() => Message == "This album is over");

        int Asked() => backend.Requests.Count(request => request.Contains("{me {collections"));
    }

    /// <param name="seconds">How long the jokers last. 0: they have no end.</param>
    [Theory]
    [InlineData(0, 0), InlineData(10, 1)]
    public void The_albums_are_reloaded_once_when_a_joker_ends_and_never_for_one_without_an_end(int seconds, int expected)
    {
        var end = seconds == 0 ? 0 : Now + seconds;
        Begin(albums => albums.currentAlbum!.jokerInfo!.nextExpireTs = end);
        Test.Frame(seconds).Play(5);
        // The server goes on counting a joker that has ended.
        if (expected > 0) Document(albums => albums.currentAlbum!.jokerInfo!.nextExpireTs = end);
        Test.Play(10);
        Assert.Equal(expected, backend.Requests.Count(request => request.Contains("{me {collections")));
    }

    [Fact]
    public void A_joker_without_an_end_is_counted_and_suggested()
    {
        AskForJoker(albums =>
        {
            albums.currentAlbum!.jokerInfo!.nextExpireTs = 0;
            foreach (var joker in albums.currentAlbum.jokerInfo.itemList) joker.expireTs = 0;
        });
        Assert.Equal(2, Collections.AvailableJokers);
        Assert.Contains("\"jokerItemName\":\"joker_4\"", backend.Requests[^1]);
    }

    [Fact]
    public void An_earlier_album_shows_its_pages_even_if_nothing_in_it_is_in_play_any_more()
    {
        Begin(albums => albums.previousAlbumOverviewList = [new() { albumId = 7 }]);
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new PreviousAlbumClickAction(7));
        Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsOldAlbum).Play(0.5);
        backend.Answer("previousAlbum", """
            {"data": {"me": {"collections": {"previousAlbum": {"id": 7, "collectionList": [{"collectionId": 1, "itemsMaxCount": 9, "itemsOwnedCount": 4}]}}}}}
            """);
        Test.Play(0.5);
        var labels = Test.Stage.Scenes.Loaded[^1].Canvas.All<Label>();
        Assert.Equal(2, labels.Count(label => label.Text == "4 / 9"));
    }

    [Fact]
    public void Pages_and_earlier_albums_are_turned_forward_and_back_without_those_that_the_route_leaves_out()
    {
        Begin(albums =>
        {
            albums.previousAlbumOverviewList =
                [.. Enumerable.Range(7, 3).Select(id => new AlbumOverviewDTO { albumId = id, clientProperties = [new("name", $"Album {id}")] })];
            albums.currentAlbum!.collectionList = [.. Enumerable.Range(1, 4).Select(id => new CollectionDTO
            {
                collectionId = id, enabled = id != 2, itemsMaxCount = 1, clientProperties = [new("name", $"Page {id}")],
                items = [new() { name = "Pot", rarity = 1, status = "OWNED" }],
            })];
        });
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Test.Play(1);
        Open("Page 1", SceneNames.CollectionsItems);
        Turn(1, "Page 3");
        Turn(1, "Page 4");
        Turn(0, "Page 3");
        // This is too slow for a swipe.
        Test.Drag(new(400, 500), new(100, 500), seconds: 1).Play(1);
        Assert.Contains("Page 3", Texts);
        Test.Drag(new(400, 500), new(100, 500)).Play(1);
        Assert.Contains("Page 4", Texts);
        TapTop("collections").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsAlbums).Play(1);
        foreach (var album in new[] { 7, 8 })
        {
            Test.Scroll(new(270, 480), -30).Play(1);
            Open($"Album {album}", SceneNames.CollectionsOldAlbum);
            foreach (var (button, shown) in new[] { (-1, album), (1, album + 1), (0, album) })
            {
                if (button >= 0) Turn(button, $"Album {shown}");
                Assert.Contains($"\"albumId\":{shown}}}", backend.Requests[^1]);
                backend.Fail("previousAlbum");
                Test.Frame();
            }
            TapTop("collections").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.CollectionsAlbums).Play(1);
        }

        void Open(string name, string scene) =>
            Test.TapAt(Test.Stage.Scenes.Loaded[^1].Canvas.All<Label>().First(label => label.Text == name).Object.WorldBounds.Center)
                .PlayUntil(() => game.Scenes.currentSceneName == scene).Play(1);

        void Turn(int button, string expected)
        {
            Test.TapAt(Test.Find("Head").All<Button>().ElementAt(button).Object.WorldBounds.Center).Play(1);
            Assert.Contains(expected, Texts);
        }
    }

    [Fact]
    public void In_its_last_days_an_album_promises_no_packs()
    {
        Begin(albums =>
        {
            albums.currentAlbum!.endTs = Now - 1;
            albums.currentAlbum.packInfo!.availablePackAmount = albums.currentAlbum.packInfo.packsByTypeList[0].packItemList[0].amount = 0;
        });
        Open(PopupNames.PackInventory);
        Assert.Contains("Next album in", Texts);
        Assert.Contains("With the next album", Texts);
        Assert.Contains("New packs come with the next album.", Texts);
    }

    [Fact]
    public void Packs_and_jokers_for_which_a_full_album_has_no_use_get_no_badges()
    {
        Begin(albums => albums.currentAlbum!.collectionList.ForEach(page => page.itemsOwnedCount = page.itemsMaxCount));
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums);
        Test.Play(0.5);
        Assert.Contains("For the next album", Texts);
        Assert.DoesNotContain("2", Texts);
    }

    [Theory]
    [InlineData(PopupNames.PackInventory, "collections.album.collection.progress", "{collections.album.collection.name}: {collections.album.collection.progress}", "Tea: 1")]
    [InlineData(PopupNames.PackInventory, "collections.album.collection.new", "New in {collections.album.collection.name}, {collections.album.collection.progressMax}", "New in Tea, 2")]
    [InlineData(PopupNames.PackInventory, "inventory.tile.name.pack_grand", "{collections.packInventory.pack.amount} of {collections.packInventory.pack.id}", "2 of pack_grand")]
    [InlineData(PopupNames.CollectionsDuplicates, "collections.duplicates.info.text", "{collections.duplicates.progress} of {collections.duplicates.progress.max}", "1 of 4")]
    [InlineData(PopupNames.CollectionsJokerInventory, "collections.jokerInventory.body", """<bool var="collections.jokerInventory.hasJokers"><true>Use them!</true></bool>""", "Use them!")]
    [InlineData(PopupNames.PackInventory, "collections.album.current.prize", "{collections.album.current.prize.amount.list} chips for you", "500 chips for you")]
    public void A_new_text_from_the_server_can_say_more_about_albums_than_the_old_one(
        string popup, string key, string text, string expected)
    {
        game.Reword(key, text);
        Begin(albums =>
        {
            var first = albums.currentAlbum!.Find(1)!;
            first.clientProperties = [new("name", "Tea")];
            first.hasNewItems = true;
            albums.currentAlbum.rewardInfo = new() { albumRewards = [new("chips", 500)], allRewards = [new("chips", 500)] };
        });
        Open(popup);
        Assert.Contains(expected, Texts);
    }

    [Fact]
    public void A_new_text_about_a_prize_can_name_the_page_that_brings_it()
    {
        game.Reword("shop.item.short", "For {collections.collectionCompletion.collection.name}");
        AskForJoker();
        Collections.album!.Find(1)!.clientProperties = [new("name", "Tea")];
        Answer("useCollectionsJoker", FullPage());
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CollectionsReward)).Play(0.5);
        Assert.Equal("For Tea", Test.Stage.Scenes.Loaded[^1].Canvas.All<Prize>().Single().Amount.Text);
    }

    [Fact]
    public void Texts_on_the_page_of_the_albums_count_packs_that_the_player_cannot_open_yet()
    {
        game.Reword("collections.album.packs.label", "{collections.album.packs.amount} packs");
        Begin();
        game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums).Enqueue(new CollectionsDataOutdatedAction());
        Test.Play(0.5);
        Document(albums => albums.currentAlbum!.shortAlbumChoiceInfo = Routes);
        Test.Play(1);
        Assert.Contains("2 packs", Test.Stage.Scenes.Loaded[^1].Canvas.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void A_badge_has_room_for_99_packs()
    {
        Begin(albums => albums.currentAlbum!.packInfo!.packsByTypeList[0].packItemList[0].amount = 1000);
        Open(PopupNames.PackInventory);
        Assert.Contains("99+", Test.Stage.Scenes.Loaded[^1].Canvas.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void A_pack_that_comes_while_a_new_album_grants_its_first_ones_is_loaded_too()
    {
        Begin();
        Collections.Update().Forget();
        Document(albums => albums.currentAlbum!.initialInventoryItemsAvailable = true);
        Test.Frame();
        var update = Collections.Update();
        Answer("grantCollectionsInitialInventoryItems", """{"status": "SUCCESS"}""");
        Test.Frame();
        Assert.False(update.IsCompleted);
        Document(albums => albums.currentAlbum!.packInfo!.availablePackAmount = 5);
        Test.Frame();
        Assert.Equal((true, 5), (update.IsCompletedSuccessfully, Collections.AvailablePacks));
    }

    [Fact]
    public void The_pack_of_a_match_is_shown_after_a_while_and_a_match_without_one_forgets_it()
    {
        Begin();
        Collections.TryGrantPack(5, "match", "quick").Forget();
        Answer("tryGrantCollectionsPack",
            """{"status": "SUCCESS", "packGranted": "pack_grand_lucky", "ingameShowGrantCooldownInSec": 15}""");
        Test.Frame();
        Assert.Equal(("pack_grand_lucky", 3, "pack_grand"),
            (Collections.GrantedPack!.name, Collections.AvailablePacks, Collections.GetPackType("pack_grand_lucky")));
        Assert.Equal(Now + 15, Collections.GrantedPack.shownFrom, 1.0);
        Collections.TryGrantPack(5, "next", "quick").Forget();
        Answer("tryGrantCollectionsPack", """{"status": "NO_PACK_GRANTED"}""");
        Test.Frame();
        Assert.Null(Collections.GrantedPack);
    }

    [Theory]
    [InlineData(1, 2, "4 1 2")]
    [InlineData(0, 1, "1")]
    [InlineData(2, 4, "3 4 1 2 3 4")]
    [InlineData(5, 1, "4 1 2 3 4 1")]
    public void The_wheel_of_rewards_turns_around_the_next_one(int before, int from, string expected) =>
        Assert.Equal(expected, string.Join(' ',
            new DuplicatesDTO { rewardSlotTypeList = [new(1), new(2), new(3), new(4)] }.Around(before, from).Select(slot => slot.slot)));

    /// <summary>An album of two collections, two packs, and jokers of 2 and 4.</summary>
    CollectionsDTO Albums() => new()
    {
        currentAlbumOverview = new() { albumId = 1 },
        currentAlbum = new()
        {
            id = 1,
            endTs = Now + 1000,
            expireTs = Now + 2000,
            collectionList =
            [
                new() { collectionId = 1, enabled = true, itemsMaxCount = 2, itemsOwnedCount = 1,
                    items = [new() { name = "Pot", rarity = 1, status = "OWNED" },
                        new() { name = "Cup", rarity = 3, status = "NOT_OWNED" }] },
                new() { collectionId = 2, enabled = true, itemsMaxCount = 2, itemsOwnedCount = 1,
                    items = [new() { name = "Ticket", rarity = 1, status = "OWNED" },
                        new() { name = "Train", rarity = 5, status = "NOT_OWNED" }] },
            ],
            packInfo = new()
            {
                availablePackAmount = 2,
                packsByTypeList = [new() { type = "pack_grand", packItemList = [new() { name = "pack_grand", amount = 2 }] }]
            },
            duplicates = new() { pointsRewardGoal = 4, pointsRewardProgress = 1, rewardSlotTypeList = [new(1, "chips")] },
            jokerInfo = new()
            {
                availableJokerAmount = 2, nextExpireTs = Now + 5000,
                itemList = [new() { name = "joker_2", amount = 1, rarity = 2, expireTs = Now + 5000 },
                    new() { name = "joker_4", amount = 1, rarity = 4, expireTs = Now + 5000 }],
            },
        },
    };

    void Begin(Action<CollectionsDTO>? change = null)
    {
        var albums = Albums();
        change?.Invoke(albums);
        game.Enqueue(new UserDataReadyAction(new()
        {
            splittests = new() { features = [new() { name = "FEATURE_COLLECTION_JOKERS_ENABLED" }] },
            collections = albums
        }, new(), null));
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 0, 1000, "currency"));
    }

    /// <summary>Reloads the albums. They are those from the beginning, with one change.</summary>
    void Document(Action<CollectionsDTO> change)
    {
        var albums = Albums();
        change(albums);
        backend.Answer("{me {collections",
            JsonSerializer.Serialize(new { data = new { me = new { collections = albums } } },
                new JsonSerializerOptions { IncludeFields = true }));
    }

    void Open(string popup)
    {
        if (game.Scenes.currentSceneName != SceneNames.CollectionsAlbums) game.Open(SceneNames.Home).Open(SceneNames.CollectionsAlbums);
        Test.Play(0.5);
        game.Enqueue(new AlbumMenuClickAction(popup));
        Test.PlayUntil(() => game.Popups.IsVisible(popup)).Play(0.5);
    }

    void Answer(string operation, string answer) => backend.Answer(operation, $$$"""{"data": {"{{{operation}}}": {{{answer}}}}}""");

    /// <summary>Taps something in the popup on top.</summary>
    TestStage TapTop(string name) => Test.TapAt(Test.Stage.Scenes.Loaded[^1].Canvas.Named(name)!.WorldBounds.Center);
}

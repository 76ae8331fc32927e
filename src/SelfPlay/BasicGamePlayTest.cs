namespace GinRummy.SelfPlay;

/// <summary>
/// A first evening: the greeting, a match against somebody who leaves, the result, the shop, and the player's own profile.
/// </summary>
sealed class BasicGamePlayTest(Guest guest)
{
    public async Task Test()
    {
        await guest.GoHome();
        using var opponent = new AiPlayer(guest);
        await guest.SitDownWith(opponent);
        await opponent.StartGame();
        await guest.UntilOpen(PopupNames.ErrorMessage);
        Guest.Assert(guest.State.lastError == AppError.OpponentLeft, $"The player reads about {guest.State.lastError?.Name}");
        await guest.Click("error.opponentLeft.button");

        await guest.UntilOpen(SceneNames.Result);
        await guest.ReadResult();
        await guest.Click("Back");
        await guest.UntilOpen(SceneNames.TableSelection);

        await guest.Click("shop");
        await guest.UntilOpen(SceneNames.Shop);
        await LookAtChips();
        await LookAtProfile();
        await guest.Click("home");
        await guest.UntilOpen(SceneNames.Home);
    }

    /// <summary>Taps the smallest pile of chips in the shop, but doesn't buy it.</summary>
    async Task LookAtChips()
    {
        // On the first visit, the shop scrolls past the player from its end to its beginning.
        await guest.Stage.Delay(2);
        for (var lines = 0; Cheapest() == null && lines < 50; lines++) await guest.ScrollDown();
        await guest.Click("the smallest pile of chips", Cheapest);
        await guest.UntilOpen(PopupNames.Shop);
        await guest.Click("Close");
        await guest.UntilClosed(PopupNames.Shop);

        SceneObject? Cheapest()
        {
            var item = guest.Game!.Resolve<ShopService>().shopConfig.softCurrencyShopItems
                .Where(item => item.displayInShop && item.shopGoods.All(good => good.itemName == CurrencyType.Chips))
                    .MinBy(item => item.price);
            return guest.Stage.Scenes[SceneNames.Shop]!.Roots.SelectMany(root => root.All<ShopTile>(inactiveToo: false))
                .FirstOrDefault(
                    tile => item != null && tile.Model?.item?.externalId == item.externalId && guest.IsReachable(tile.Object))?.Object;
        }
    }

    /// <summary>The profile must name the level that the top bar shows.</summary>
    async Task LookAtProfile()
    {
        var expected = LevelOn(guest.Stage.Scenes.Named("Profile")!);
        await guest.Click("Profile");
        await guest.UntilOpen(SceneNames.PlayerProfile);
        ProfileCardCell? card = null;
        await guest.Until(() => (card = guest.Find<ProfileList>().Object.All<ProfileCardCell>(inactiveToo: false).FirstOrDefault()) != null,
            "Profile loading took too long");
        Guest.Assert(LevelOn(card!.Object) == expected, $"The profile says level {LevelOn(card.Object)}, and the top bar {expected}");

        static string LevelOn(SceneObject it) =>
            it.All<Label>(inactiveToo: false).First(label => label.Object.Parent?.Name == "Level").Text;
    }
}

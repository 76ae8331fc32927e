using System.Text.Json.Nodes;
using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// A player does everything that changes what he has, and for each call something is wrong with the answer. In the end the game knows what
/// the server has, without a new start, and everything was paid once.
/// </summary>
public sealed class ChangeTests
{
    /// <param name="Name">By which the server knows the call.</param>
    sealed record Deed(string Name, Func<Container, Task> Do);

    static readonly Deed[] deeds =
    [
        new("/social/rest/gin/shop/v4/purchase",
            game => game.Resolve<SoftCurrencyShop>().Purchase([Sold(game, CurrencyType.Chips)], consume: false)),
        new("/social/rest/gin/shop/v4/purchase", game => game.Resolve<ShopService>().Buy([Sold(game, "table_4")], consume: true)),
        new("/social/rest/gin/store/purchase", game => Pay(game, "gems_1")),
        new("/social/rest/gin/shop/v3/consume", game => game.Resolve<SoftCurrencyShop>().ConsumeItem("tableunlock_100")),
        new("grantLandingRewards", game => game.Resolve<RedeemCampaignProcess>().Execute("weekend")),
        new("openCollectionsPack", game => game.Resolve<CollectionsService>()
            .OpenPack(game.Resolve<CollectionsService>().packTypes.First(type => type.amount > 0).next!.name)),
        new("openSuitcase", game => game.Resolve<OpenSuitcaseProcess>().Execute("box_epic", openedFromInbox: false)),
        new("activateItem", game => Activate(game, "cardback_koi")),
        new("claimActivityBonusOfType", game => game.Resolve<ActivityBonusService>().Claim(ActivityBonusTypes.Common, null)),
        new("grantConsecutiveActivityBonus", game => game.Resolve<ConsecutiveActivityBonusService>().ClaimBonus()),
        new("/social/rest/gin/shop/v3/consume", game => BeginEffect(game, "xp_hour")),
        new("claimLimitedConsecutiveBonus", game => game.Resolve<LimitedConsecutiveBonusService>().Claim("xp_hour")),
        new("openCollectionsDuplicatePack", game => game.Resolve<CollectionsService>().CollectDuplicateReward()),
        new("useCollectionsJoker", game => game.Resolve<CollectionsService>().UseJoker("joker_gold", MissingCard(game))),
        new("removeCollectionsItemsNewTag", game => game.Resolve<CollectionsService>().RemoveNewTags()),
        new("updateUserProfile", game => game.Resolve<ProfileService>().SaveProfile("Ada", null, isFacebookConnect: false)),
        new("claimWinStreakReward", game => game.Resolve<WinStreakService>().ClaimReward()),
        new("resetWinStreak", game => game.Resolve<WinStreakService>().LetGo()),
        new("skipMission", game => game.Resolve<MissionService>().SkipMission(game.Resolve<MissionService>().data!.missions[0].id)),
        new("clubsJoinPublicClub", game => game.Resolve<ClubsService>()
            .JoinPublicClub(game.Resolve<ClubsService>().suggestions.First(club => club is { IsPublic: true, IsFull: false }).clubId)),
        new("clubsLeave", game => game.Resolve<ClubsService>().Leave()),
        new("clubsPrepareCreate", game => game.Resolve<ClubTicket>().Found(OwnClub(game))),
        new("clubsEdit", game =>
            game.Resolve<ClubsService>().Edit(game.Resolve<ClubsService>().clubId ?? "", OwnClub(game) with { name = "Early Birds" })),
    ];

    static ClubDraft OwnClub(Container game)
    {
        var clubs = game.Resolve<ClubsService>();
        return new("Night Birds", "", ClubType.Public, clubs.defaultLanguage, clubs.logoConfig.Randomize());
    }

    static SoftCurrencyShopItem Sold(Container game, string good) =>
        game.Resolve<ShopService>().shopConfig.softCurrencyShopItems.Where(item => item.AmountOf(good) != null).MinBy(item => item.price)!;

    static Task Pay(Container game, string product)
    {
        var purchase = game.Resolve<Payments>().Buy(product);
        game.Resolve<LocalStore>().Answer(StoreAnswer.Buy);
        return purchase;
    }

    static async Task BeginEffect(Container game, string name)
    {
        await game.Resolve<SoftCurrencyShop>().ConsumeItem(name);
        await game.Resolve<ActiveEffectService>().Update();
    }

    static string MissingCard(Container game) =>
        game.Resolve<CollectionsService>().album!.collectionList.SelectMany(collection => collection.items)
            .First(card => card is { isMissing: true, rarity: 1 }).name;

    static Task Activate(Container game, string name)
    {
        var inventory = game.Resolve<InventoryService>();
        var item = inventory.GetItem(name)!;
        return game.Resolve<ActivateInventoryItemProcess>().Execute(item, inventory.GetActiveItem(item.type));
    }

    /// <summary>What the player has when all goes well.</summary>
    static readonly Lazy<Task<Dictionary<string, string>>> usual = new(() => Play("come at once"));

    [Theory]
    [InlineData("get lost")]
    [InlineData("are late by a minute")]
    [InlineData("never come")]
    public async Task The_player_has_and_pays_the_same_if_answers(string how) => Assert.Equal(await usual.Value, await Play(how));

    [Fact]
    public async Task What_the_server_refuses_changes_nothing() => Assert.Equal(await Play(null), await Play("are refusals"));

    /// <param name="how">How answers come. Without any the player does nothing.</param>
    static async Task<Dictionary<string, string>> Play(string? how)
    {
        await using var evening = await new Evening
        {
            Seed = 3,
            Step = 1 / 20.0,
            IsHasty = true,
            Opened = ["collections", "missions", "clubs"],
            Settings = """
                "suitcases": [{ "name": "box_epic", "chips": [700, 700], "gems": [7, 7], "cards": [0, 0], "boosters": [0, 0] }],
                "albums": { "duplicates": { "goal": 0 } }, "dailyBonus": { "fromFirstDay": true }
                """,
        }.OpenServer();
        evening.Backstage.Configuration["limited_consecutive_bonus_config"]!["bonusList"]!.AsArray().Add(JsonNode.Parse("""
            { "itemNameToEnableFeature": "xp_hour", "collectableItemsPerDay": [{ "name": "gems", "amount": 5 }, { "name": "gems", "amount": 6 }] }
            """));
        evening.Start().Until(() => evening.State.currentScene == SceneNames.DailyBonus).Happen(new LeaveDailyBonusAction(aborted: true))
            .Until(() => evening.State.currentScene == SceneNames.Home).Pass(2);
        foreach (var item in new[] { "box_epic", "cardback_koi", "tableunlock_100", "xp_hour", "joker_gold", ClubTicket.Name })
            evening.Backstage.SetBalance(item, 1);
        evening.Backstage.SetStreak(3);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<WinStreakService>().Update().Forget());
        evening.Pass(2);
        foreach (var deed in deeds.Where(_ => how != null))
        {
            // The game never gives up a payment of real money, so that it can't be refused.
            if (how == "are refusals" && deed.Name.EndsWith("store/purchase")) continue;
            if (how == "are refusals") evening.Backstage.Fail(new(deed.Name) { Status = 500 });
            else if (how != "come at once") evening.Wire.Trouble =
                (deed.Name, how == "get lost" ? null : how == "never come" ? Timeout.InfiniteTimeSpan : TimeSpan.FromMinutes(1));
            evening.Test.Stage.Post(() => deed.Do(evening.Game!).Forget());
            evening.Pass(how == "are late by a minute" ? 70 : 20);
            evening.Wire.Trouble = null;
            evening.Pass(10);
        }
        var wrong = Holdings.FindFalse(evening);
        Assert.True(wrong.Length == 0, string.Join("\n", wrong));
        var all = Holdings.Of(evening);
        // These can't be compared: chance decides what is in a pack and which mission follows a skipped one, and some things are there
        // again a while after they were taken.
        foreach (var part in new[] { "albums", "presents", "effects" }) all.Remove(part);
        all["missions"] = all["missions"][^1..];
        return all;
    }
}

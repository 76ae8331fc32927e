using GinRummy.Game;
using Action = GinRummy.Game.Action;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Something that a player does, and the call by which it changes what the server has.</summary>
/// <param name="Call">The server's name for it.</param>
/// <param name="Before">What has to happen on the server first, to the player and to a friend of theirs.</param>
sealed record Deed(string Call, Func<Container, Task> Do, Action<Server.World, Server.Player, Server.Player>? Before = null)
{
    const string Social = "/social/rest/gin";

    /// <summary>The game never gives up a payment of real money, so that it can't be refused.</summary>
    public const string Payment = Social + "/store/purchase";

    /// <summary>A computer player who has founded a club.</summary>
    const string Friend = "1000032";

    /// <summary>
    /// They are done one after the other, and some need what earlier ones have brought. In the end all that the player has is compared, so
    /// nothing that counts there may depend on chance.
    /// </summary>
    public static readonly Deed[] All =
    [
        new(Social + "/shop/v4/purchase",
            game => game.Resolve<SoftCurrencyShop>().Purchase([Sold(game, CurrencyType.Chips)], consume: false)),
        new(Social + "/shop/v4/purchase", game => game.Resolve<ShopService>().Buy([Sold(game, "table_4")], consume: true)),
        new(Payment, game => Pay(game, "gems_1")),
        new(Social + "/shop/v3/consume", game => game.Resolve<TableReload>().Execute("xp"),
            (world, player, _) => world.Inventory.Set(player, "tableunlock_100", 1)),
        new(Social + "/shop/v3/consume", game => BeginEffect(game, "xp_hour")),
        new("openSuitcase", game => game.Resolve<OpenSuitcaseProcess>().Execute("box_epic", openedFromInbox: false)),
        new("activateItem", game => Activate(game, "cardback_koi")),

        new("claimActivityBonusOfType", game => game.Resolve<ActivityBonusService>().Claim(ActivityBonusTypes.Common, null)),
        new("grantConsecutiveActivityBonus", game => game.Resolve<ConsecutiveActivityBonusService>().ClaimBonus()),
        new("claimLimitedConsecutiveBonus", game => ClaimPresent(game, "gem_week"),
            (world, player, _) => world.Effects.Use(player, new("gem_week", 1))),
        new("grantLandingRewards", game => game.Resolve<RedeemCampaignProcess>().Execute("weekend")),
        new("claimWinStreakReward", game => game.Resolve<WinStreakService>().ClaimReward()),
        new("resetWinStreak", game => game.Resolve<WinStreakService>().LetGo()),

        new("grantCollectionsInitialInventoryItems", game => game.Resolve<CollectionsService>().Update(),
            (_, player, _) => player.Album!.HasFirstPacks = false),
        new("tryGrantCollectionsPack", game => game.Resolve<CollectionsService>().TryGrantPack(2, "a match", "quick")),
        new("openCollectionsPack", game => game.Resolve<CollectionsService>()
            .OpenPack(game.Resolve<CollectionsService>().PackTypes.First(type => type.amount > 0).next!.name)),
        new("openCollectionsDuplicatePack", game => game.Resolve<CollectionsService>().CollectDuplicateReward()),
        new("useCollectionsJoker", game => game.Resolve<CollectionsService>().UseJoker("joker_gold", MissingCard(game))),
        new("removeCollectionsItemsNewTag", game => game.Resolve<CollectionsService>().RemoveNewTags()),
        new("startCollectionsShortAlbum", ChooseAlbum, (world, player, _) => player.Album!.Id += world.Settings.Albums.List.Length),

        new("skipMission", game => game.Resolve<MissionService>().SkipMission(game.Resolve<MissionService>().data!.missions[0].id)),
        new("claimMission", game => game.Resolve<MissionService>().CollectReward(game.Resolve<MissionService>().data!.missions[1].id),
            (_, player, _) => player.Missions.All[1].Progress = player.Missions.All[1].Goal),
        new("missionClaimRewardForReachingFinishedMissionsAmount", game => game.Resolve<MissionService>().CollectExtra(),
            (world, player, _) => player.Missions.Finished = world.Settings.Missions.Every),

        new("confirmLeaguesResult", game => game.Resolve<SeasonEndService>().ConfirmLeagueResult("1"),
            (_, player, _) => player.League.Results.Add(new("1", "1", 1, 100, [new("box_epic", 1)]))),
        new("leaguesClaimRewardForConsecutiveParticipationInHighestDivision", game => game.Resolve<SeasonEndService>().ClaimLoyalty(),
            (world, player, _) => player.League.SeasonsAtTop = world.Settings.Leagues.Loyalty.Seasons),

        new("clubsSendJoinRequest", game => Clubs(game).SendJoinRequest(Find(game, ClubType.Private))),
        new("clubsCancelJoinRequest", game => Clubs(game).CancelJoinRequest(Find(game, ClubType.Private), Me(game))),
        new("clubsJoinPublicClub", game => Clubs(game).JoinPublicClub(Find(game, ClubType.Public))),
        new("clubsLeaderboardAckSeasonResultSeen", game => Clubs(game).ClubsLeaderboardAckSeasonResultSeen(),
            (_, player, _) => player.ClubSeason = new(new("7", "Owls", new("", "", ""), 1, 1, 0), [])),
        new("clubsMissionClaimReward", game => Clubs(game).ClaimMissionReward("7"),
            (_, player, _) => player.ClubRewards.Add(new("7", "winners", 1, 1, 1, player.Id, 1, [new("gems", 8)]))),
        new("clubsLeave", game => Clubs(game).Leave()),
        new("clubsAcceptInvite", game => Clubs(game).AcceptInvite(Clubs(game).invitations[0].clubId),
            (world, player, friend) => world.Membership.Invite(friend, player)),
        new("clubsPrepareCreate", game => game.Resolve<ClubTicket>().Found(OwnClub(game))),
        new("clubsPrepareEdit", game => Clubs(game).PrepareEdit(Clubs(game).clubId ?? "", OwnClub(game) with { name = "Early Birds" })),
        new("clubsEdit", game => Clubs(game).Edit(Clubs(game).clubId ?? "", OwnClub(game) with { name = "Early Birds" })),
        new("clubsAcceptJoinRequest", game => Clubs(game).AcceptJoinRequest(Clubs(game).clubId!, Friend),
            (world, player, friend) => world.Membership.Ask(friend, world.Membership.ClubOf(player))),
        new("clubsKickMember", game => Clubs(game).KickMember(Friend)),
        new("clubsSendInvite", game => Clubs(game).SendInvite(Friend)),
        new("clubsCancelInvite", game => Clubs(game).CancelInvite(Friend),
            (world, player, friend) => world.Membership.Invite(player, friend)),

        new("sendBuddyInvitation", game => Say(game, new RequestOpponentAsFriendAction(new() { userId = Friend }))),
        new("blockChallengesRequestFromUser", game => Say(game, new BlockChallengesAction(Friend))),
        new("unblockChallengesRequestFromUser", game => Say(game, new UnblockChallengesAction(Friend))),
        new("removeBuddy", game => Say(game, new RemoveBuddyAction(Friend))),
        new("revokeBuddyInvitation", game => Say(game, new RevokeBuddyInvitationAction(new() { userId = Friend })),
            (world, player, friend) => world.Relations.Invite(player, friend)),
        new("rejectBuddyInvitation", game => Say(game, new RejectBuddyInvitationAction(Friend)),
            (world, player, friend) => world.Relations.Invite(friend, player)),
        new("acceptBuddyInvitation", game => Say(game, new AcceptBuddyInvitationAction(Friend)),
            (world, player, friend) => world.Relations.Invite(friend, player)),
        new("registerReferral", game => Say(game, new BefriendUserDeeplinkAction(new() { ["userid"] = Friend }))),
        new("collectReferralReward", game => game.Resolve<CollectReferralRewardProcess>().Execute(),
            (_, player, _) => player.FriendRewards.Add(new("gems", 9))),

        new(Social + "/letters", Read),
        new("deleteInboxMessages", ThrowAway),
        new("addOnboardingFlags", game =>
        {
            game.Resolve<OnboardingService>().SetDone(OnboardingFlag.Challenge);
            return Task.CompletedTask;
        }),
        new("addTemporaryUserFlag", game => game.Resolve<AddTemporaryUserFlagProcess>().Execute([], TemporaryUserFlag.MaxTrophyPopUp)),
        new("declineAppRating", RefuseToRate),
        new("adsUpdateDisplayed", game => game.Resolve<AdvertisingService>().SendAdsUpdateDisplayed()),
        new("adsUpdateFromId", game => game.Resolve<AdvertisingService>().SendCampaignId("spring")),
        new("adsUpdatePersonalized", game => game.Resolve<AdvertisingService>().SendAdsUpdatePersonalized(true)),
        new("updateUserProfile", game => game.Resolve<ProfileService>().SaveProfile("Ada", null, isFacebookConnect: false)),
    ];

    /// <summary>
    /// Calls that have their own tests, about players who come from another game, climb towers, or delete their account. The last two
    /// change nothing that a player has.
    /// </summary>
    public static readonly string[] Elsewhere =
    [
        "registerMigration", "updateMigrationProgress", "skipMigration", "migrateData",
        "specialEventsWinStreakClaimReward", "specialEventsWinStreakBuyAttemptCancelled", "deleteUser",
        "disableRealtimeStatusUpdates", "resetAppRatingRewardDebug",
    ];

    /// <summary>Makes everything happen on the server that the deed needs.</summary>
    public void Prepare(Server.World world, Server.Player player) => Before?.Invoke(world, player, world.Players.Find(Friend)!);

    static Task Say(Container game, Action action)
    {
        game.Resolve<IEventStreamDispatcher>().Enqueue(action);
        return Task.CompletedTask;
    }

    static string Me(Container game) => game.Resolve<Dispatcher>().AppState.userProfile!.serverUserId!;

    static SoftCurrencyShopItem Sold(Container game, string good) =>
        game.Resolve<ShopService>().shopConfig.softCurrencyShopItems.Where(item => item.AmountOf(good) != null).MinBy(item => item.price)!;

    public static Task Pay(Container game, string product)
    {
        var purchase = game.Resolve<Payments>().Buy(product);
        game.Resolve<LocalStore>().Answer(StoreAnswer.Buy);
        game.Resolve<IPopupService>().Close(PopupNames.LocalStore);
        return purchase;
    }

    static async Task BeginEffect(Container game, string name)
    {
        await game.Resolve<SoftCurrencyShop>().ConsumeItem(name);
        await game.Resolve<ActiveEffectService>().Update();
    }

    static async Task ClaimPresent(Container game, string effect)
    {
        await game.Resolve<ActiveEffectService>().Update();
        await game.Resolve<LimitedConsecutiveBonusService>().Claim(effect);
    }

    static Task Activate(Container game, string name)
    {
        var inventory = game.Resolve<InventoryService>();
        var item = inventory.GetItem(name)!;
        return game.Resolve<ActivateInventoryItemProcess>().Execute(item, inventory.GetActiveItem(item.type));
    }

    static string MissingCard(Container game) =>
        game.Resolve<CollectionsService>().album!.collectionList.SelectMany(collection => collection.items)
            .First(card => card is { IsMissing: true, rarity: 1 }).name;

    static async Task ChooseAlbum(Container game)
    {
        var collections = game.Resolve<CollectionsService>();
        await collections.Update();
        await collections.StartShortAlbum(collections.album!.shortAlbumChoiceInfo!.choices[0].shortAlbumId);
    }

    static ClubsService Clubs(Container game) => game.Resolve<ClubsService>();

    static string Find(Container game, string type) => Clubs(game).Suggestions.First(club => club.type == type && !club.IsFull).clubId;

    static ClubDraft OwnClub(Container game) =>
        new("Night Birds", "", ClubType.Private, Clubs(game).defaultLanguage, Clubs(game).logoConfig.Randomize());

    static Task Read(Container game)
    {
        var letters = game.Resolve<LetterService>();
        letters.MarkAsRead(letters.All[0]);
        return Task.CompletedTask;
    }

    static Task ThrowAway(Container game)
    {
        var inbox = game.Resolve<InboxService>();
        inbox.RemoveEntries(inbox.messages.First(message => message.type != TablesService.OpeningMessage).messageId);
        return Task.CompletedTask;
    }

    static async Task RefuseToRate(Container game)
    {
        game.Resolve<IPopupService>().ShowSurely(PopupNames.Rating);
        await game.Resolve<Stage>().Delay(2);
        await Say(game, new CloseRatingFlowAction("abort"));
    }
}

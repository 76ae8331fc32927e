using System.Globalization;

namespace GinRummy.Game;

/// <summary>Which of their two looks profiles have, from assets/settings.</summary>
/// <param name="isClassic">Profiles show who a player is and how they play, but nothing that they have won.</param>
sealed record ProfileConfig(bool isClassic = false);

/// <summary>What the page of a profile shows, from top to bottom. Whatever the server leaves out is missing there too.</summary>
sealed class ProfileContent(
    ProfileConfig config, InventoryService inventory, ClubsService clubs, LeagueDivisionLeaderboardService leaderboard,
    LocalizationService texts, StyleService styles)
{
    /// <summary>The player's own page looks like those of others.</summary>
    public List<ProfileCellModel> Cells(AppState state, LoadPlayerProfileResponseUser player)
    {
        var cells = config.isClassic ? Classic(state, player) : Achievements(state, player);
        // Small statistics are shown in pairs.
        var small = cells.OfType<ProfileStatsCellModel>().Where(figure => figure.picture == null).ToList();
        if (small.Count % 2 == 1) small[^1].isAlone = true;
        return cells;
    }

    List<ProfileCellModel> Classic(AppState state, LoadPlayerProfileResponseUser player)
    {
        var isOwn = player.userId == state.userProfile?.serverUserId;
        var card = CardOf(state, player);
        var cardback = state.featureFlags?.Contains("CustomizeCardback") == true ? player.publicInventory?.activeCardback : null;
        var xp = Value("xp", $"{player.xp?.status?.total}");
        return
        [
            // Only friends see whether a player is online.
            new ProfileCardCellModel(player.buddyStatus == BuddyStatusType.Friend ? card : card with { onlineStatus = null }),
            new ProfileHeaderCellModel("profile.stats.header"),
            .. Figures(player, withPictures: false),
            new ProfileStatsCellModel(texts.Say("profile.stats.xp"), xp, "", picture: null),
            .. isOwn ? [new ProfilePlayerIdCellModel(player.userId)] : Array.Empty<ProfileCellModel>(),
            .. cardback == null ? [] : new ProfileCellModel[] { new ProfileHeaderCellModel("profile.cardback"),
                new ProfileEquippedItemCellModel(Thing(UserInventoryItem.FromInventoryItem(cardback), isOwn), 3) },
        ];
    }

    List<ProfileCellModel> Achievements(AppState state, LoadPlayerProfileResponseUser player)
    {
        var isOwn = player.userId == state.userProfile?.serverUserId;
        return
        [
            new ProfileCardCellModel(CardOf(state, player)),
            .. Equipment(player, isOwn),
            new ProfileHeaderToggleCellModel(),
            .. Figures(player).OrderBy(figure => figure.picture == null),
            .. isOwn ? [new ProfilePlayerIdCellModel(player.userId)] : Array.Empty<ProfileCellModel>(),
            .. Prizes(player, isOwn),
        ];
    }

    ProfileCardViewData CardOf(AppState state, LoadPlayerProfileResponseUser player) =>
        player.userId == state.userProfile?.serverUserId
            ? OwnCard(state, Card(player)) : Card(player) with { social = SocialStatus(player) };

    /// <summary>The player's own card as of now: what was loaded may be older.</summary>
    public ProfileCardViewData OwnCard(AppState state, ProfileCardViewData card)
    {
        var xp = state.currentUserXpData ?? new();
        return card with
        {
            leaguesLevel = state.leaguesXp is { isLocked: true, unlockLevel: var level } ? level : null,
            clubsLevel = state.ClubsLevel(),
            userName = texts.NameOf(state.userProfile?.name),
            profileUrls = AvatarHelper.GetProfileUrls(inventory),
            xp = xp,
            xpLevel = xp.currentXpLevel
        };
    }

    ProfileCardViewData Card(LoadPlayerProfileResponseUser player) => ShowLeague(player, new()
    {
        userName = texts.NameOf(player.profile?.name),
        profileUrls = AvatarHelper.GetPublicProfile(player.publicInventory, player.profile?.avatarURL),
        xpLevel = player.xp?.status?.level ?? 1,
        onlineStatus = player.onlineStatus,
        club = player.clubs?.membership?.clubInfo,
    });

    ProfileCardViewData ShowLeague(LoadPlayerProfileResponseUser player, ProfileCardViewData card)
    {
        if (player.leagues is not { divisionId: not (null or "" or "-1") and var division } league) return card;
        var best = leaderboard.DivisionLeaderboardData?.rankingList.Find(row => row.user?.userId == player.userId);
        return card with
        {
            division = division,
            divisionBadge = styles.GetLeagueBadge(division),
            rank = league.divisionInstanceInfo?.position ?? 0,
            leaderboardRank = best?.position ?? 0,
        };
    }

    ProfileSocialStatus SocialStatus(LoadPlayerProfileResponseUser player) =>
        new(player.buddyStatus, player.challengeAuthorizationStatus == "BLOCKED", clubs.GetClubStatus(player.userId, player.clubs?.status));

    IEnumerable<ProfileCellModel> Equipment(LoadPlayerProfileResponseUser player, bool isOwn)
    {
        UserInventoryItem[] items = [.. new[] { player.publicInventory?.activeCardback, player.publicInventory?.activeIngameBackground }
            .OfType<InventoryItem>().Select(UserInventoryItem.FromInventoryItem)];
        var album = player.collections?.currentAlbumOverview;
        var count = items.Length + (album == null ? 0 : 1);
        foreach (var item in items) yield return new ProfileEquippedItemCellModel(Thing(item, isOwn), count);
        if (album != null) yield return new ProfileAlbumProgressItemCellModel(album, count);
    }

    /// <summary>The player's own inventory knows more about a thing, such as until when it is lent.</summary>
    UserInventoryItem Thing(UserInventoryItem item, bool isOwn) => isOwn ? inventory.GetItem(item.name) ?? item : item;

    IEnumerable<ProfileStatsCellModel> Figures(LoadPlayerProfileResponseUser player, bool withPictures = true)
    {
        var lately = PlayerStatisticsService.GetStatistics(player.statistics, PlayerStatisticsCategory.Days30);
        return
            from figure in PlayerStatisticsService.GetStatistics(player.statistics, PlayerStatisticsCategory.AllTime)
            let title = $"profile.stats.{figure.name}"
            // A newer server may send statistics for which this game has no title.
            where texts.HasContent(title)
            let day30 = Array.Find(lately, entry => entry.name == figure.name)?.value
            let style = styles.Current.profile?.stats.Find(style => style.stat == figure.name)
            let allTime = Value(figure.name, figure.value)
            select new ProfileStatsCellModel(texts.Say(title), allTime, Value(figure.name, day30), withPictures ? style?.prefab : null);
    }

    /// <summary>
    /// A statistic without a text for its value is written like any other number. What the server doesn't count yet is 0.
    /// </summary>
    string Value(string name, string? value)
    {
        if (string.IsNullOrEmpty(value)) value = "0";
        var id = string.Format(LocaleDataKeys.ProfileStatistic, name);
        texts.SetLocaleData((id,
            long.TryParse(value, NumberStyles.Any, CultureInfo.InvariantCulture, out var whole) ? whole
            : float.TryParse(value, NumberStyles.Any, CultureInfo.InvariantCulture, out var number) ? number : value));
        return texts.LocalizeString($"{id}.value") ?? texts.GetText(LocaleFile.Plain($"{{{id}}}")) ?? "";
    }

    IEnumerable<ProfileCellModel> Prizes(LoadPlayerProfileResponseUser player, bool isOwn)
    {
        var wearer = isOwn ? null : AvatarHelper.GetPublicProfile(player.publicInventory, player.profile?.avatarURL).avatarUrl;
        yield return new ProfileHeaderCellModel("profile.achievementItems.header");
        var isEmpty = true;
        foreach (var (name, won) in PlayerAchievementService.FromPublicAchievementItems(player.achievementItems))
        {
            var cells = won.Where(one => one.amount > 0)
                .Select(one => new ProfileAchievementCellModel(Thing(one.item, isOwn), name, one.amount, wearer)).ToArray();
            if (cells.Length == 0) continue;
            isEmpty = false;
            yield return new ProfileHeaderCellModel("profile.achievementItems.category.header", isSub: true) { prizes = name };
            foreach (var cell in cells) yield return cell;
        }
        if (isEmpty) yield return new ProfileHeaderCellModel("profile.achievementItems.category.header.none", isSub: true);
    }
}

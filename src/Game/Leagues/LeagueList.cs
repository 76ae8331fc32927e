namespace GinRummy.Game;

/// <summary>Puts the lists of the league together.</summary>
static class LeagueList
{
    /// <summary>The player's group in its zones, below the card back that can be won.</summary>
    public static List<LeagueItem> Of(LeagueDataResponseLeague league, InventoryService inventory, LocalizationService texts)
    {
        var rows = new List<LeagueItem>();
        if (FindTeaser(league, inventory) is { } teaser) rows.Add(teaser);
        PromotionZone? zone = null;
        var division = LeagueUtil.GetDivision(league.divisionId);
        foreach (var (i, entry) in league.ranking.Index())
        {
            if (zone != league.GetZone(i))
            {
                zone = league.GetZone(i);
                rows.Add(new ZoneItem(zone.Value, division + zone switch { PromotionZone.Up => 1, PromotionZone.Down => -1, _ => 0 }));
            }
            var row = RowOf(entry.position, entry.points, entry.user, entry.userId, entry.userId == league.divisionInstanceInfo?.userId,
                inventory, texts);
            rows.Add(row with { Zone = zone.Value, Rewards = entry.rewards });
        }
        return rows;
    }

    /// <summary>The first card back among the rewards that the player doesn't have.</summary>
    static PromotionTeaserItem? FindTeaser(LeagueDataResponseLeague league, InventoryService inventory) =>
        (from entry in league.ranking
         from reward in entry.rewards
         let item = inventory.GetItem(reward.name)
         where item is { type: InventoryItemType.CardBack, amount: 0 }
         select new PromotionTeaserItem(item, entry.position)).FirstOrDefault();

    /// <summary>The same group as it would be if the player were still in another place.</summary>
    /// <param name="position">Counted from 1.</param>
    public static LeagueDataResponseLeague Before(this LeagueDataResponseLeague league, int position)
    {
        var own = league.ranking.Find(entry => entry.userId == league.divisionInstanceInfo?.userId)!;
        var others = league.ranking.Where(entry => entry != own).ToList();
        others.Insert(Math.Clamp(position - 1, 0, others.Count), own);
        return league with
        {
            ranking = [.. others.Select((entry, i) => entry with { position = i + 1, rewards = league.ranking[i].rewards })],
        };
    }

    public static List<LeagueItem> Of(LeaguesDivisionLeaderboardDTO? ranking, InventoryService inventory, LocalizationService texts)
    {
        if (ranking is not { status: LeagueDivisionLeaderboardStatus.SUCCESS }) return [];
        var own = ranking.userRanking?.user?.userId;
        RankItem[] rows =
        [
            .. from entry in ranking.rankingList
               let id = entry.user?.userId ?? ""
               select RowOf(entry.position, entry.points, entry.user, id, id == own, inventory, texts) with { Rewards = entry.rewards },
        ];
        return rows is [{ position: 1 } first, ..] ? [new LeaderItem(first), .. rows] : [.. rows];
    }

    static RankItem RowOf(int position, long points, LeagueDataResponseUser? user, string userId, bool isOwn, InventoryService inventory,
        LocalizationService texts)
    {
        var face = isOwn
            ? AvatarHelper.GetProfileUrls(inventory) : AvatarHelper.GetPublicProfile(user?.publicInventory, user?.profile?.avatarURL);
        return new(position, points, userId, texts.NameOf(user?.profile?.name), face) { IsOwn = isOwn };
    }
}

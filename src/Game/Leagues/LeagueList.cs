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

/// <summary>What the player plays for now: to pass whoever is just ahead, and to reach the next place that is worth more.</summary>
sealed class LeagueStanding
{
    public LeagueStanding(RankItem[] rows, InventoryService inventory)
    {
        var place = Array.FindIndex(rows, row => row.IsOwn);
        if (place < 0) return;
        Own = rows[place];
        Rival = rows.ElementAtOrDefault(place == 0 ? 1 : place - 1);
        Distance = Rival == null ? 0 : Math.Abs(Rival.points - Own.points);
        for (var i = place - 1; i >= 0 && Goal == null; i--)
            if (rows[i].Zone != Own.Zone || !NewIn(rows[i]).SequenceEqual(NewIn(Own))) Goal = rows[i];
        Prize = Goal == null ? NewIn(Own).FirstOrDefault() : NewIn(Goal).Except(NewIn(Own)).FirstOrDefault();
        GoalKind = Goal == null ? Own.Zone == PromotionZone.Up ? "safe" : place == 0 || Prize == null ? "top" : "hold"
            : Goal.Zone != Own.Zone ? Own.Zone == PromotionZone.Down ? "stay" : "up"
            : Prize is not { name: var name } ? "up"
            : SuitcaseUtil.IsSuitcase(name) ? "box" : LeagueUtil.IsAvatarFrame(name) ? "frame" : "card";

        // For a card back or a frame that they have, players only get some chips.
        IEnumerable<Reward> NewIn(RankItem row) => row.Rewards.Where(reward =>
            inventory.GetItem(reward.name) is not { type: InventoryItemType.CardBack or InventoryItemType.AvatarFrame, amount: > 0 });
    }

    public RankItem? Own { get; }

    /// <summary>The player just above; for the first of the group, the one behind them. Null: there are no others.</summary>
    public RankItem? Rival { get; }

    /// <summary>How many trophies there are between them.</summary>
    public long Distance { get; }

    /// <summary>The nearest place that moves the player to a better division, or brings a better reward.</summary>
    public RankItem? Goal { get; }

    /// <summary>What the player would get there, but doesn't get in their present place. Without a goal: what that place brings.</summary>
    public Reward? Prize { get; }

    /// <summary>
    /// What is better there: "up", "stay", or the kind of its prize. Without a goal the player is "safe" among those who
    /// move up, at the "top", or has a prize to "hold".
    /// </summary>
    public string GoalKind { get; } = "";
}

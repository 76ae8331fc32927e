namespace GinRummy.Server;

partial class Me
{
    public object Leagues
    {
        get
        {
            var (card, settings, world) = (visit.Player.League, Settings.Leagues, visit.World);
            var group = world.Records.Find<LeagueGroup>(card.Group);
            var rows = group == null ? [] : world.LeagueGroups.Rank(group, group.Members);
            var own = Array.Find(rows, row => row.Member.Player == visit.Player.Id);
            var season = settings.SeasonAt(world.Now);
            return new
            {
                DivisionId = group == null ? "-1" : $"{group.Division}",
                SeasonId = $"{season}",
                EndTs = settings.EndOf(season),
                ParticipatedBefore = card.Previous != null || card.Division > 0,
                ConsecutiveParticipationInHighestDivInfo = new
                {
                    Collectable = card.SeasonsAtTop >= settings.Loyalty.Seasons,
                    Goal = settings.Loyalty.Seasons,
                    MaxConsecutiveParticipationAmountInHighestDivision = Math.Min(card.SeasonsAtTop, settings.Loyalty.Seasons),
                },
                DivisionInfo = new
                {
                    // Players who have left the league are told how far down they start again.
                    DeltaToPreviousSeason = group == null && card.Division > 0 ? card.Comeback - card.Division : card.Climbed,
                    NumberOfDivisions = settings.Divisions.Length,
                    WarmingUpPhase = false,
                    LeagueDivisionActivityBonusList = settings.Divisions.Select((division, index) =>
                        new { DivisionId = $"{index + 1}", ActivityBonusPercentage = division.Bonus }),
                },
                DivisionInstanceInfo = own == null ? null : new
                {
                    UserId,
                    Position = own.Rank,
                    own.Points,
                    PromotionNumberOfUsers = settings[group!.Division].Up,
                    DemotionNumberOfUsers = settings[group.Division].Down,
                    own.Rewards,
                },
                Ranking = rows.Select(row =>
                    new { Position = row.Place, row.Points, UserId = $"{row.Member.Player}", row.Rewards, User = ProfileOf(row) }),
                Rewards = card.Results.Select(result => new
                {
                    result.SeasonId,
                    result.DivisionId,
                    result.Position,
                    result.Points,
                    Rewards = world.Boxes.Announce(visit.Player, result.Rewards).Concat(Champions.PrizeOf(result)),
                }),
                PreviousSeasonRankingEntries = card.Previous is { } previous
                    ? new[] { new { previous.Position, previous.Points, User = new { UserId } } } : [],
            };
        }
    }

    /// <summary>The best players from all groups of the player's division. The rewards for places in a group don't apply here.</summary>
    [Asked]
    public object LeaguesDivisionGlobalRanking(int limit)
    {
        var world = visit.World;
        if (world.Leagues.GroupOf(visit.Player) is not { } own)
            return new { DivisionId = "-1", Status = "NOT_AVAILABLE", UserRanking = (object?)null, RankingList = Array.Empty<object>() };
        var others = world.LeagueGroups.Season.Groups.GetValueOrDefault(own.Division, []).Select(world.Records.Find<LeagueGroup>)
            .OfType<LeagueGroup>().Where(group => group != own);
        var rows = world.LeagueGroups.Rank(own,
            [.. own.Members.Concat(own.Others).Concat(others.SelectMany(group => group.Members)).DistinctBy(member => member.Player)]);
        return new
        {
            DivisionId = $"{own.Division}",
            Status = "SUCCESS",
            UserRanking = Show(rows.First(row => row.Member.Player == visit.Player.Id)),
            RankingList = rows.Take(Math.Clamp(limit, 0, 200)).Select(Show),
        };

        object Show(LeagueRow row) => new { Position = row.Place, row.Points, Rewards = Array.Empty<Goods>(), User = ProfileOf(row) };
    }

    PublicProfile? ProfileOf(LeagueRow row) => visit.World.Players.Find(row.Member.Player) is { } player ? new(visit, player) : null;
}

partial class PublicProfile
{
    public object? Leagues
    {
        get
        {
            var (world, id) = (visit.World, player.Id);
            var season = world.LeagueGroups.Season;
            // A computer player may be in several groups. Players are shown the place that they know from their own league.
            var group = world.Leagues.GroupOf(visit.Player) is { } own && own.RivalsOf(id) != null ? own
                : world.Records.Find<LeagueGroup>(player.League.Group ?? season.Computers.GetValueOrDefault(id));
            // Players who played last season keep that place in their profile until they come back.
            if (group == null || group.Season < season.Number - 1 || group.RivalsOf(id) is not { } rivals)
                return world.Legends.LeagueOf(player);
            var row = world.LeagueGroups.Rank(group, rivals).First(row => row.Member.Player == id);
            return new { DivisionId = $"{group.Division}", DivisionInstanceInfo = new { Position = row.Rank } };
        }
    }
}

partial class Mutation
{
    /// <summary>The player has seen how a season ended, and gets what it brought. The second time it brings nothing more.</summary>
    [Asked]
    public object ConfirmLeaguesResult(string? seasonId)
    {
        var card = visit.Player.League;
        if (card.Results.Find(result => result.SeasonId == seasonId) is { } result)
        {
            card.Results.Remove(result);
            card.Confirmed = new(result.SeasonId, visit.World.Leagues.Reward(visit.Player, result));
            return new { Status = "SUCCESS", GoodsUpdates = card.Confirmed.Goods };
        }
        return card.Confirmed is { } last && last.SeasonId == seasonId
            ? new { Status = "ALREADY_BOOKED", GoodsUpdates = Array.ConvertAll(last.Goods, Renew) }
            : new { Status = "INVALID_SEASON", GoodsUpdates = Array.Empty<GoodsUpdate>() };

        // The client takes the amounts for what the player has now.
        GoodsUpdate Renew(GoodsUpdate good) => good with { Item = good.Item with { Amount = visit.Player.Has(good.Item.Name) } };
    }

    [Asked]
    public object LeaguesClaimRewardForConsecutiveParticipationInHighestDivision()
    {
        var (card, leagues) = (visit.Player.League, visit.World.Settings.Leagues);
        if (card.SeasonsAtTop < leagues.Loyalty.Seasons)
            return new { Status = "NOT_COLLECTABLE", GoodsUpdates = Array.Empty<GoodsUpdate>() };
        card.SeasonsAtTop = 0;
        // Players who have it already get as many chips as for what the best of the division win.
        var best = leagues.Divisions[^1].RewardsOf(1);
        return new { Status = "SUCCESS", GoodsUpdates = visit.World.Boxes.GrantCard(visit.Player, leagues.Loyalty.Reward, best) };
    }
}

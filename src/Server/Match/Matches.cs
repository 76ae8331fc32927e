using System.Globalization;

namespace GinRummy.Server;

partial class World
{
    public Matches Matches => field ??= new(this);
}

/// <summary>Takes the fees for matches, and books what the matches bring.</summary>
sealed class Matches(World world)
{
    /// <summary>Takes the fees.</summary>
    public RunningMatch Begin(Stake? table, string variant, Entrant[] entrants)
    {
        var id = Guid.NewGuid().ToString("N");
        foreach (var (player, fee, _) in entrants)
            if (fee != null) world.Inventory.Grant(world.Players.Find(player)!, fee with { Amount = -fee.Amount });
        entrants = Array.ConvertAll(entrants, WithBoosters);
        return world.Records.Add(id, new RunningMatch { Id = id, Table = table?.Id, Variant = variant, Entrants = entrants });
    }

    /// <summary>
    /// Adds the boosters that work in every match for a while. Before matches among friends and in towers, players aren't asked to choose
    /// any.
    /// </summary>
    Entrant WithBoosters(Entrant entrant)
    {
        var player = world.Players.Find(entrant.Player)!;
        string[] boosters = [.. entrant.Boosters.Union(world.Effects.BoostersOf(player))];
        return entrant with
        {
            Boosters = boosters,
            Free = Array.FindAll(boosters, booster => entrant.Free.Contains(booster) || world.Effects.IsFree(player, booster)),
        };
    }

    /// <summary>Gives the fees back.</summary>
    public void CallOff(RunningMatch match)
    {
        world.Records.Remove<RunningMatch>(match.Id);
        foreach (var (player, fee, _) in match.Entrants)
            if (fee != null) world.Inventory.Grant(world.Players.Find(player)!, fee);
    }

    /// <summary>Books what the match has brought to both players, and lets the features add their part.</summary>
    public void Finish(RunningMatch match, Verdict verdict, IEnumerable<Feature> features)
    {
        world.Records.Remove<RunningMatch>(match.Id);
        for (var seat = 0; seat < 2; seat++)
        {
            var (player, opponent) = (world.Players.Find(match.Entrants[seat].Player)!,
                world.Players.Find(match.Entrants[1 - seat].Player)!);
            if (player.Computer != null) continue;
            var isWon = verdict.Winner == seat;
            // Whoever gives up before the first round is over gets nothing for the match.
            var isPlayed = isWon || verdict.HasRound;
            var table = world.Tables.Find(match.Table);
            var outcomes = Book(match, table, player, match.Entrants[seat], isWon, isPlayed, verdict.Rounds.Count);
            outcomes.GameOutcome = new(isWon, verdict.Scores[seat], verdict.Scores[1 - seat]);
            var finished = new FinishedMatch(player, opponent, table, match.Variant, verdict, seat, outcomes)
            {
                Tower = match.Entrants[seat].Tower,
                IsPlayed = isPlayed,
                Pack = isPlayed ? match.Entrants[seat].Pack : null,
            };
            foreach (var feature in features) feature.MatchFinished(finished);
            (world.Records.Find<LatestOutcomes>(player.UserId) ?? world.Records.Add(player.UserId, new LatestOutcomes())).Add(outcomes);
        }
    }

    /// <param name="isPlayed">If not, boosters for XP are kept for the next match.</param>
    GameOutcomes Book(RunningMatch match, Stake? table, Player player, Entrant entrant, bool isWon, bool isPlayed, int rounds)
    {
        // Boosters that the player no longer has don't count. Those for trophies double them after a win, and save them after a loss. They
        // are kept if the win alone brings all that are left here, or if there were none to lose.
        var trophies = table == null ? 0 : player.Trophies.GetValueOrDefault(table.Id);
        var canHelp = isWon ? trophies + table?.Trophies < table?.MaxTrophies : trophies > 0;
        var used = entrant.Boosters.Where(item => (entrant.Free.Contains(item) || player.Has(item) > 0)
            && (world.Catalogue.Find(item)!.Type == "trophyBoost" ? canHelp : isPlayed)).ToArray();
        world.Inventory.Grant(player, used.Except(entrant.Free).Select(item => new Goods(item, -1)));
        var isBoosted = used.Any(item => world.Catalogue.Find(item)!.Type == "xpBoost");
        var gain = isPlayed ? Experience(player, table, isWon, rounds, isBoosted) : [];
        var experience = world.Levels.Grant(player, [.. gain], match.Variant);

        player.MatchesPlayed++;
        player.WinsInARow = isWon ? player.WinsInARow + 1 : 0;
        if (isPlayed) Computers.Judge(player, isWon);
        var fee = entrant.Fee?.Name == "chips" ? entrant.Fee.Amount : 0;
        var prize = isWon && table != null ? table.Prize : 0;
        var before = player.Has("chips");
        if (isWon)
        {
            player.MatchesWon++;
            player.LastWin = world.Today;
        }
        // Players who lose their first match get the fee back: it was a lesson.
        var refund = isWon || player.MatchesPlayed > 1 ? 0 : fee;
        if (prize + refund > 0) world.Inventory.Grant(player, new Goods("chips", prize + refund));

        return new()
        {
            CompetitionId = match.Id,
            CurrencyOutcome = new(fee, prize),
            TrophyOutcome = table == null ? new(0, 0, false)
                : Trophies(player, table, isWon, used.Any(item => world.Catalogue.Find(item)!.Type == "trophyBoost")),
            XpOutcome = experience,
            FirstGameOutcome = refund > 0 ? new(refund) : null,
            StatisticsGameOutcome = new(isWon && player.MatchesWon == 1),
            TableUpsellOutcome = NextTable(player, table, before) is { } next ? new(table!.Id, next.Id) : null,
        };
    }

    /// <summary>The table above this one, if the player has just become rich enough for it.</summary>
    Stake? NextTable(Player player, Stake? table, long chipsBefore)
    {
        const int RichEnough = 5;
        var next = world.Settings.Tables.SkipWhile(other => other != table).ElementAtOrDefault(1);
        return next != null && player.MaySitAt(next) && chipsBefore < RichEnough * next.Entry
            && player.Has("chips") >= RichEnough * next.Entry ? next : null;
    }

    /// <summary>Where the experience comes from, the base first.</summary>
    IEnumerable<XpIncrement> Experience(Player player, Stake? table, bool isWon, int rounds, bool isBoosted)
    {
        var worth = world.Settings.MatchExperience;
        var sum = 0;
        yield return Add(isWon ? "win" : "loss", (isWon ? worth.Win : worth.Loss) + worth.Round * Math.Max(0, rounds - 1));
        if (isWon && player.LastWin < world.Today) yield return Add("firstWinOfTheDay", worth.FirstWinOfTheDay);
        if (isWon && player.WinsInARow > 0) yield return Add("consecutiveGame", worth.WinAfterWin);
        if (table?.Experience > 1) yield return Add("stakeMultiplier", sum * (table.Experience - 1));
        if (isBoosted) yield return Add("xpBoostMultiplier", sum * (worth.Booster - 1));

        XpIncrement Add(string id, int value)
        {
            sum += value;
            return new(id, value.ToString(CultureInfo.InvariantCulture));
        }
    }

    static TrophyOutcome Trophies(Player player, Stake table, bool isWon, bool isBoosted)
    {
        var before = player.Trophies.GetValueOrDefault(table.Id);
        var change = isWon ? table.Trophies * (isBoosted ? 2 : 1) : -table.Trophies / 2;
        change = (int)(Math.Clamp(before + change, 0, table.MaxTrophies) - before);
        if (isBoosted && !isWon) return new(0, change, TrophyProtection: true);
        player.Trophies[table.Id] = before + change;
        return new(change, change, TrophyProtection: false);
    }
}

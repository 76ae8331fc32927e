using System.Globalization;

namespace GinRummy.Server;

partial class Player
{
    public int MatchesPlayed { get; set; }
    public int MatchesWon { get; set; }

    /// <summary>Won in a row until now.</summary>
    public int WinsInARow { get; set; }

    /// <summary>The day of the latest win, counted from 1970.</summary>
    public long LastWin { get; set; }
}

/// <summary>
/// A match for which the fees are taken. It is kept until the match is booked, so that nobody loses his chips if the server ends before.
/// </summary>
sealed class RunningMatch
{
    public required string Id { get; init; }

    /// <summary>None if one player has challenged the other.</summary>
    public string? Table { get; init; }

    public required string Variant { get; init; }

    /// <summary>By seat. Computer players pay nothing and get nothing.</summary>
    public required Entrant[] Entrants { get; init; }
}

/// <param name="Fee">What the player has paid.</param>
/// <param name="Boosters">The items that the player takes along.</param>
sealed record Entrant(long Player, Goods? Fee, string[] Boosters)
{
    /// <summary>Those that cost nothing when the match began. They still don't when it ends.</summary>
    public string[] Free { get; init; } = [];

    /// <summary>Which tower of an event the player climbs by winning; null: none.</summary>
    public int? Tower { get; init; }
}

/// <summary>The end of a match for one of its players. Winnings, trophies and experience are booked already.</summary>
/// <param name="Table">None if one player has challenged the other.</param>
sealed record FinishedMatch(Player Player, Player Opponent, Stake? Table, string Variant, bool IsWon, GameOutcomes Outcomes)
{
    /// <summary>Those that the player has won, also in a lost match.</summary>
    public WonRound[] Rounds { get; init; } = [];

    /// <inheritdoc cref="Entrant.Tower"/>
    public int? Tower { get; init; }
}

partial class World
{
    public const int Day = 24 * 60 * 60;

    /// <summary>Takes the fees.</summary>
    public RunningMatch Begin(Stake? table, string variant, Entrant[] entrants)
    {
        var id = Guid.NewGuid().ToString("N");
        foreach (var (player, fee, _) in entrants)
            if (fee != null) Grant(Players.Find(player)!, fee with { Amount = -fee.Amount });
        entrants = [.. entrants.Select(entrant => entrant with { Free = [.. entrant.Boosters.Where(booster => IsFree(Players.Find(entrant.Player)!, booster))] })];
        return Records.Add(id, new RunningMatch { Id = id, Table = table?.Id, Variant = variant, Entrants = entrants });
    }

    /// <summary>Gives the fees back.</summary>
    public void CallOff(RunningMatch match)
    {
        Records.Remove<RunningMatch>(match.Id);
        foreach (var (player, fee, _) in match.Entrants)
            if (fee != null) Grant(Players.Find(player)!, fee);
    }

    /// <summary>Books what the match has brought to both players, and has the features add their part.</summary>
    public void Finish(RunningMatch match, int winner, Verdict verdict, IEnumerable<Feature> features)
    {
        Records.Remove<RunningMatch>(match.Id);
        for (var seat = 0; seat < 2; seat++)
        {
            var (player, opponent) = (Players.Find(match.Entrants[seat].Player)!, Players.Find(match.Entrants[1 - seat].Player)!);
            if (player.Computer != null) continue;
            var table = Settings.Tables.FirstOrDefault(table => table.Id == match.Table);
            var outcomes = Book(match, table, player, match.Entrants[seat], isWon: winner == seat);
            outcomes.GameOutcome = new(winner == seat, verdict.Scores[seat], verdict.Scores[1 - seat]);
            var finished = new FinishedMatch(player, opponent, table, match.Variant, winner == seat, outcomes)
            {
                Rounds = [.. verdict.Rounds.Where(round => round.Winner == seat)],
                Tower = match.Entrants[seat].Tower,
            };
            foreach (var feature in features) feature.MatchFinished(finished);
            (Records.Find<LatestOutcomes>(player.UserId) ?? Records.Add(player.UserId, new LatestOutcomes())).Add(outcomes);
        }
    }

    GameOutcomes Book(RunningMatch match, Stake? table, Player player, Entrant entrant, bool isWon)
    {
        // What was sold or used up in the meantime doesn't count.
        var used = entrant.Boosters.Where(item => entrant.Free.Contains(item) || player.Has(item) > 0).ToArray();
        Grant(player, used.Except(entrant.Free).Select(item => new Goods(item, -1)));
        var experience = GrantExperience(player, [.. Experience(player, table, isWon, used.Any(item => Catalogue.Find(item)!.Type == "xpBoost"))], match.Variant);

        player.MatchesPlayed++;
        player.WinsInARow = isWon ? player.WinsInARow + 1 : 0;
        var fee = entrant.Fee?.Name == "chips" ? entrant.Fee.Amount : 0;
        var prize = isWon && table != null ? table.Prize : 0;
        var before = player.Has("chips");
        if (isWon)
        {
            player.MatchesWon++;
            player.LastWin = Now / Day;
        }
        // A first match is a lesson.
        var refund = isWon || player.MatchesPlayed > 1 || player.OnboardingFlags.Contains("FtueFinished") ? 0 : fee;
        if (prize + refund > 0) Grant(player, new Goods("chips", prize + refund));

        return new()
        {
            CompetitionId = match.Id,
            CurrencyOutcome = new(fee, prize),
            TrophyOutcome = table == null ? new(0, 0, false) : Trophies(player, table, isWon, used.Any(item => Catalogue.Find(item)!.Type == "trophyBoost")),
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
        var next = Settings.Tables.SkipWhile(other => other != table).ElementAtOrDefault(1);
        return next != null && player.MaySitAt(next) && chipsBefore < RichEnough * next.Entry && player.Has("chips") >= RichEnough * next.Entry ? next : null;
    }

    /// <summary>Where the experience comes from, the base first.</summary>
    IEnumerable<XpIncrement> Experience(Player player, Stake? table, bool isWon, bool isBoosted)
    {
        var worth = Settings.MatchExperience;
        var sum = 0;
        yield return Add(isWon ? "win" : "loss", isWon ? worth.Win : worth.Loss);
        if (isWon && player.WinsInARow > 0) yield return Add("consecutiveGame", worth.WinAfterWin);
        if (isWon && player.LastWin < Now / Day) yield return Add("firstWinOfTheDay", worth.FirstWinOfTheDay);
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
        change = (int)(player.Trophies[table.Id] = Math.Clamp(before + change, 0, table.MaxTrophies)) - (int)before;
        return new(change, change, TrophyProtection: false);
    }
}

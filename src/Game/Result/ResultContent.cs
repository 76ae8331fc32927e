namespace GinRummy.Game;

/// <summary>What the match has brought, and what for.</summary>
sealed class ResultContent(LocalizationService texts, IEnumerable<IResultExtra> extras) : ITransient
{
    public IEnumerable<ResultRow> Of(ResultData result)
    {
        var (outcomes, table) = (result.outcomes, result.table);
        if (outcomes.currencyOutcome is { winnings: > 0 and var winnings })
            yield return new("ChipsSingle", "result.chips", [new(winnings)]);
        // A match among friends has no prize, so whoever has paid for it sees that even after a win.
        else if ((!result.IsWon || result.isChallenge) && outcomes.currencyOutcome is { entryFee: > 0 and var fee })
            yield return new("ChipsSingle", "result.chips", [new(-fee, result.isChallenge ? "result.entry.challenge" : "result.entry")]);
        // Without trophies there is nothing to lose, so the row is left out unless there is something to say.
        if (table?.trophiesForWin > 0 && outcomes.trophyOutcome is { } trophies
            && (trophies is not { trophiesDiff: 0, trophyProtection: false } || TrophyNote(result, table) != ""))
            yield return new("IconTrophySmall", "result.trophies", trophies.trophyProtection
                ? [new(trophies.trophiesDiffNoProtection), new(trophies.trophiesDiff - trophies.trophiesDiffNoProtection,
                    Join(Name("Immunity", trophies.trophiesDiff - trophies.trophiesDiffNoProtection), RankNote(result)))]
                // Only a booster brings more than the table does.
                : trophies.trophiesDiff > table.trophiesForWin
                ? [new(table.trophiesForWin), new(trophies.trophiesDiff - table.trophiesForWin,
                    Join(NameBonus("TrophyBoost", trophies.trophiesDiff - table.trophiesForWin), TrophyNote(result, table)))]
                : [new(trophies.trophiesDiff, TrophyNote(result, table))]);
        if (result.xp.FinalValue > 0)
            yield return new("XpSingle", "result.xp", [.. XpParts(result.xp.Increments)]);
        foreach (var extra in extras)
            if (extra.Find(result) is { } row) yield return row;
    }

    /// <summary>Each bonus is named with its own amount, and stays so when the next one is added. Two fit on a line.</summary>
    IEnumerable<ResultPart> XpParts(IReadOnlyList<XpIncrement> parts)
    {
        var bonuses = parts.Skip(1).Select(part => NameBonus($"{part.reason}", part.amount)).ToArray();
        return parts.Select((part, i) => i == 0
            ? new ResultPart(part.amount, Name($"{part.reason}", part.amount))
            : new(part.amount, Join(bonuses[..Math.Min(i, 2)])) { more = Join(bonuses[Math.Min(i, 2)..i]) });
    }

    string NameBonus(string reason, long amount) => Name(reason, amount) + texts.Say("result.bonus.value");

    string Name(string reason, long amount)
    {
        texts.SetLocaleData((LocaleDataKeys.PlayerBonusReason, reason), (LocaleDataKeys.PlayerBonusValue, amount));
        return texts.Say("result.bonus.text");
    }

    string TrophyNote(ResultData result, TableConfigVo table) => Join(
        table.TellsMaxTrophies(result.gameMode) && !result.isSpecialEvent ? texts.Say("result.trophies.all") : "",
        RankNote(result));

    /// <summary>How the match has changed the player's place in their league.</summary>
    string RankNote(ResultData result)
    {
        if (result.outcomes.leaguesOutcome is not { currentPosition: > 0 } league) return "";
        texts.SetLocaleData(LocaleDataKeys.ResultLeagueRank, league.currentPosition);
        return texts.Say(league.currentPosition < league.previousPosition
            ? "result.rank.up" : league.currentPosition > league.previousPosition ? "result.rank.down" : "result.rank.same");
    }

    static string Join(params string[] notes) => string.Join(" · ", notes.Where(note => note != ""));
}

/// <summary>Something extra that a match may have brought. Features bind their own.</summary>
interface IResultExtra
{
    ResultRow? Find(ResultData result);
}

/// <summary>Something that the match has brought.</summary>
/// <param name="parts">The amounts that it is made up of, the base amount first.</param>
sealed record ResultRow(string picture, string title, ResultPart[] parts)
{
    public long Sum => parts.Sum(part => part.amount);
}

/// <param name="reason">A text that says what the amount is for.</param>
sealed record ResultPart(long amount, string reason = "")
{
    /// <summary>The second line of a long reason.</summary>
    public string more = "";
}

partial class LocaleDataKeys
{
    public const string
        ResultLeagueRank = "resultLeagueRank", PlayerBonusReason = "playerBonusReason", PlayerBonusValue = "playerBonusValue";
}

using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about a match that is over.</summary>
static class ResultTexts
{
    /// <param name="terms">What a match with a friend costs.</param>
    public static void Describe(this LocalizationService texts, ResultData result, LobbyDirectChallengeConfig? terms)
    {
        var outcome = result.outcomes.gameOutcome ?? new();
        texts.SetChallengeFee(terms);
        texts.SetLocaleData(
            (PlayerWon, outcome.win), (FinalPlayerScore, outcome.score), (FinalOpponentScore, outcome.opponentScore),
            (MaxTableTrophies, result.table?.maxTrophies ?? 0), (WinStreakSaveState, "none"),
            (RematchEntryFee, (result.isChallenge ? terms?.challengerStake : result.table?.entryFee) ?? 0));
    }

    /// <summary>A table where the player can go on, and the ticket that would pay for it.</summary>
    public static void Describe(this LocalizationService texts, TableConfigVo table, UserInventoryItem? ticket) => texts.SetLocaleData(
        (TableId, table.id), (UpsellEntryFee, table.entryFee), (UpsellTrophies, table.trophiesForWin),
        (UpsellTicket, ticket is { amount: > 0 } ? ticket.name : ""), (FreeEntryFeeTicketCount, ticket?.amount ?? 0));
}

partial class LocaleDataKeys
{
    public const string
        PlayerWon = "result.playerWon",
        FinalPlayerScore = "finalPlayerScore",
        FinalOpponentScore = "finalOpponentScore",
        MaxTableTrophies = "maxTableTrophies",
        RematchEntryFee = "rematchEntryFee",
        UpsellEntryFee = "upsellEntryFee",
        UpsellTrophies = "result.upsellTable.tableTrophiesForWin",
        UpsellTicket = "result.upsellTable.ticket";
}

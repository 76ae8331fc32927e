using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about a match that is over.</summary>
static class ResultTexts
{
    /// <param name="terms">What a match with a friend costs.</param>
    public static void Describe(this LocalizationService texts, ResultData result, LobbyDirectChallengeConfig? terms)
    {
        texts.Describe(result.outcomes.gameOutcome);
        texts.SetChallengeFee(terms);
        texts.SetLocaleData(
            (MaxTableTrophies, result.table?.maxTrophies ?? 0),
            (RematchEntryFee, (result.isChallenge ? terms?.challengerStake : result.table?.entryFee) ?? 0));
    }

    public static void Describe(this LocalizationService texts, GameOutcome? outcome) => texts.SetLocaleData(
        (PlayerWon, outcome?.win == true), (FinalPlayerScore, outcome?.score ?? 0), (FinalOpponentScore, outcome?.opponentScore ?? 0));

    /// <summary>A table where the player can go on, and the ticket that would pay for it.</summary>
    public static void Describe(this LocalizationService texts, TableConfigVo table, UserInventoryItem? ticket) => texts.SetLocaleData(
        (TableId, table.id), (UpsellEntryFee, table.entryFee), (UpsellTrophies, table.trophiesForWin),
        (UpsellTicket, ticket is { amount: > 0 } ? ticket.name : ""), (FreeEntryFeeTicketCount, ticket?.amount ?? 0));
}

/// <summary>Players who have left the match, or whose opponent has, read about its outcome elsewhere.</summary>
sealed class DescribeOutcomeCommand(LocalizationService texts) : ICommand<ShowGenericErrorAction>, ICommand<GameResultReadyAction>
{
    /// <summary>They may be told before the result has come.</summary>
    public void Execute(AppState state, ShowGenericErrorAction action)
    {
        if (state is { KnowsOutcome: false, gameState: var match })
            texts.Describe(new GameOutcome(match.playerWon || match.opponentLeft, match.playerScore, match.opponentScore));
    }

    public void Execute(AppState state, GameResultReadyAction action) => texts.Describe(state.gameOutcomes?.gameOutcome);
}

/// <summary>Texts on other screens don't say what was true of this match, or that the player lacked something here.</summary>
sealed class ForgetResultTextsCommand(LocalizationService texts) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action) =>
        texts.SetLocaleData((IsChallengeHost, false), (OutOfFundsEntry, ""), (OutOfFundsWish, ""));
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

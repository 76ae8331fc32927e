namespace GinRummy.Game;

/// <summary>
/// The outcome of a match, and the parts of the player's document that it has changed. Each feature declares its own part beside the one in
/// <see cref="VelloranUserData"/>, under the same name, and picks it up on <see cref="GameResultReadyAction"/>.
/// </summary>
sealed partial record GameResult { public GameOutcomes? gameOutcomes; }

/// <param name="competitionId">Of the match.</param>
sealed record GameResultReadyAction(GameResult gameResult, string? competitionId = null) : Action;

/// <summary>
/// Asks the backend how a match ended. The answer arrives as an action, once, and counts on whatever screen the player is by then.
/// </summary>
sealed class RequestGameResultProcess(Mutations mutations, IEventStreamDispatcher events)
{
    /// <summary>Of the inventory, only the amounts. Everything else is asked for as in the player's document.</summary>
    static readonly Query<Answer> Query = "query ($competitionId:String!,$triggeredByWsMsg:Boolean) {me {" +
        Document.FieldsOf<VelloranUserData>(
            [.. from field in typeof(GameResult).GetFields() where field.Name != nameof(GameResult.inventory) select field.Name]) + """
         inventory {inventoryCategories {category items {amount name}}}
        gameOutcomes(competitionId:$competitionId, triggeredByWsMsg:$triggeredByWsMsg) {
        gameOutcome {win score opponentScore} currencyOutcome {entryFee winnings}
        trophyOutcome {trophiesDiffNoProtection trophiesDiff trophyProtection}
        xpOutcome {chestUpgrades {level upgraded} increments {detail {id value} xp} status {level progression {complete current}}
        rewards {consumables {amount name} features level tables {level variant tableId}}}
        leaguesOutcome {currentPosition divisionId previousPosition points} firstGameOutcome {refundedChips}
        statisticsGameOutcome {firstLifetimeWin} tableUpsellOutcome {currentTableId upsellTableId}
        winStreakOutcome {wonPiggyBankRewards {name amount}}}}}
        """;

    /// <summary>The server may announce results once more, and an older one must not replace what has come since.</summary>
    readonly HashSet<string> known = [];

    /// <param name="triggeredByWsMsg">Whether the server has said that the result is ready. If not, the game asks just in case.</param>
    public Task Execute(string? competitionId, bool triggeredByWsMsg) =>
        competitionId != null && known.Contains(competitionId)
            ? Task.CompletedTask : mutations.Once($"result of {competitionId}", () => Ask(competitionId, triggeredByWsMsg));

    async Task Ask(string? competitionId, bool triggeredByWsMsg)
    {
        try
        {
            var result = await mutations.Ask(
                new GraphQlRequest(Query, new { competitionId, triggeredByWsMsg }),
                (Answer answer) => answer.me?.gameOutcomes?.xpOutcome?.increments == null ? null : answer.me,
                name: $"Result of match {competitionId}");
            if (competitionId != null) known.Add(competitionId);
            events.Enqueue(new GameResultReadyAction(result, competitionId));
        }
        catch (ResponseException error) { Log.Warn($"The result of match {competitionId} is missing: {error.Message}"); }
    }

    sealed record Answer(GameResult? me = null);
}

namespace GinRummy.Game;

/// <summary>Tells the server that the player has seen how a season ended, and fetches what it brought them.</summary>
sealed class SeasonEndService(Mutations mutations)
{
    static readonly Mutation<LeaguesResultData> Confirm = $$"""
        mutation($id:String) {confirmLeaguesResult(seasonId:$id) {status goodsUpdates { {{GoodsUpdate.Fields}} } } }
        """;
    static readonly Mutation<LeaguesResultData> Loyalty = $$"""
        mutation {leaguesClaimRewardForConsecutiveParticipationInHighestDivision {status goodsUpdates { {{GoodsUpdate.RewardFields}} } } }
        """;

    /// <summary>The season whose result was confirmed last. The server may not have answered yet.</summary>
    public string? LastConfirmed { get; private set; }

    /// <exception cref="ResponseException">The server hasn't confirmed it, so the result counts as not seen.</exception>
    public Task<List<GoodsUpdate>> ConfirmLeagueResult(string seasonId) => mutations.Once($"end of season {seasonId}", async () =>
    {
        LastConfirmed = seasonId;
        try { return await mutations.Ask(Confirm, result => result.Goods, new { id = seasonId }); }
        catch (ResponseException)
        {
            LastConfirmed = null;
            throw;
        }
    });

    /// <summary>Confirms a result without showing what it brings, unless that has been done already.</summary>
    public async Task ConfirmOnce(string seasonId)
    {
        if (LastConfirmed == seasonId) return;
        try { await ConfirmLeagueResult(seasonId); }
        catch (ResponseException) { }
    }

    /// <summary>Claims the reward for several seasons in a row in the highest division.</summary>
    /// <exception cref="ResponseException">There is no such reward.</exception>
    public Task<List<GoodsUpdate>> ClaimLoyalty() => mutations.Once("seasons in the highest division",
        () => mutations.Ask(Loyalty, claimed => claimed.status == "SUCCESS" ? claimed.goodsUpdates : null));

    sealed record LeaguesResultData(string? status, List<GoodsUpdate>? goodsUpdates)
    {
        /// <summary>What the season has brought. Null: the server knows of no such season.</summary>
        public List<GoodsUpdate>? Goods =>
            status is "USER_NOT_FOUND" or "INVALID_SEASON" && goodsUpdates is null or [] ? null : goodsUpdates;
    }
}

/// <summary>The box of a season opens with the season's result.</summary>
sealed class OpenSeasonBoxCommand(SeasonEndService seasonEnd, OpenSuitcaseProcess boxes) : ICommand<RequestOpenSuitcaseAction>
{
    public void Execute(AppState state, RequestOpenSuitcaseAction action)
    {
        if (state.rewardBox.Find(action.name)?.origin == SuitcaseOrigin.LeagueSeasonReward)
            boxes.Execute(action.name, seasonEnd.ConfirmLeagueResult(state.processedRewardSeasonId!)).Forget();
    }
}

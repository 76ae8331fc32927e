namespace GinRummy.Game;

/// <summary>The kind of match the player is looking for. Values that are null aren't sent to the lobby.</summary>
sealed record AutoMatchParameter(GameVariant gameMode)
{
    public string? tableType, tableId, subscription, competitionType, gameStartedFrom, freeEntryFeeTicket;

    /// <summary>The mode of an event, which may have the number 0; null: the match belongs to no event.</summary>
    public int? specialEventModeId;

    public IReadOnlyList<LobbyItem> boosters = [];

    /// <summary>A match at the chosen table, or in the event that the player is taking part in.</summary>
    /// <param name="subscription">The player's subscription.</param>
    public static AutoMatchParameter Of(AppState state, TablesService tables, string? subscription)
    {
        var match = state.match;
        var wanted = new AutoMatchParameter(match.variant)
        {
            tableType = match.tableType,
            subscription = subscription,
            gameStartedFrom = match.startedFrom,
        };
        if (match.IsTower) return wanted with { competitionType = CompetitionType.SpecialEvent, specialEventModeId = match.tower };
        var table = match.table ?? throw new InvalidOperationException("No table is chosen");
        return wanted with
        {
            tableId = table.id,
            boosters = state.activeBoosters ?? [],
            freeEntryFeeTicket = tables.HasFreeEntryFeeTicket(table) ? table.freeEntryFeeItemName : null,
        };
    }
}

/// <summary>A booster that the player uses in the match.</summary>
/// <param name="parameter">The name of the booster in the request to the lobby.</param>
/// <param name="isFree">The player hasn't chosen it: a subscription or an effect provides it.</param>
sealed record LobbyItem(string parameter, UserInventoryItem item, bool isFree = false);

partial struct AppState
{
    /// <summary>The boosters that the player has chosen for the next match.</summary>
    public List<LobbyItem>? activeBoosters;
}

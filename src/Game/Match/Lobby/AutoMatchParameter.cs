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
    public static AutoMatchParameter Of(AppState state, TablesService tables, InventoryService inventory, string? subscription)
    {
        var wanted = new AutoMatchParameter(state.selectedGameMode)
        {
            tableType = state.selectedTableType,
            subscription = subscription,
            gameStartedFrom = state.resultFlowMatchType,
        };
        var table = tables.selectedTableConfig ?? throw new InvalidOperationException("No table is chosen");
        return state.specialEventGameData.isSpecialEvent
            ? wanted with { competitionType = table.competitionType, specialEventModeId = state.specialEventGameData.modeId }
            : wanted with
            {
                tableId = table.id,
                boosters = state.activeBoosters ?? [],
                freeEntryFeeTicket = tables.HasFreeEntryFeeTicket(table, inventory) ? table.freeEntryFeeItemName : null,
            };
    }
}

/// <summary>A booster that the player uses in the match.</summary>
/// <param name="parameter">The name of the booster in the request to the lobby.</param>
sealed record LobbyItem(string parameter, UserInventoryItem item);

partial struct AppState
{
    /// <summary>"xpcp" for a match that follows another one; else null.</summary>
    public string? selectedTableType;

    /// <summary>See <see cref="ResultFlowMatchType"/>.</summary>
    public string? resultFlowMatchType;

    /// <summary>The boosters that the player has chosen for the next match.</summary>
    public List<LobbyItem>? activeBoosters;
}

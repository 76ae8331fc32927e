namespace GinRummy.Game;

/// <summary>The player wants to play at a table.</summary>
sealed record OpenTableAction(TableConfigVo table, GameVariant gameMode) : Action
{
    /// <summary>The player has never played against anybody.</summary>
    public bool isFirstMatch;

    /// <summary>The player comes from the result of a match, where they have already chosen everything else.</summary>
    public bool isNextMatch;
}

/// <summary>The player can't pay the table's entry fee.</summary>
sealed record TableStakeOutOfFundsAction(TableConfigVo table) : Action;

sealed class OpenTableReducer : IReducer<OpenTableAction>
{
    public AppState Reduce(AppState state, OpenTableAction action)
    {
        if (action.isNextMatch) return state with { match = state.match with { table = action.table } };
        state.selectedGameMode = action.gameMode;
        var last = state.match;
        state.match = new()
        {
            variant = action.gameMode,
            table = action.table,
            startedFrom = action.isFirstMatch ? ResultFlowMatchType.FTUEFirstGame : null,
        };
        // Boosters that were chosen for a match that the player has left don't count here.
        state.activeBoosters = [];
        // If the last thing that the player has read is that a friend never came, this counts as another try, which keeps its type.
        if (state.lastError != AppError.OpponentNotConnected) return state;
        (state.match.tableType, state.match.startedFrom) = (last.tableType, last.startedFrom);
        return state with { lastError = null };
    }
}

/// <summary>A way to play at a table without the chips for its entry fee. Features that offer one bind it.</summary>
interface IEntryOffer
{
    /// <returns>What begins it; null: it isn't available now.</returns>
    Action? Find(AppState state, TableConfigVo table);
}

/// <summary>Goes to the match, unless something has to be settled first.</summary>
sealed class OpenTableCommand(
    TablesService tables, TableStakes stakes, IEnumerable<IEntryOffer> offers, OnboardingService onboarding, LocalizationService texts,
    IPopupService popups, SceneService scenes, IEventStreamDispatcher events) : ICommand<OpenTableAction>
{
    public void Execute(AppState state, OpenTableAction action)
    {
        var table = action.table;
        tables.Select(table.id);
        if (!table.IsPlayable()) return;
        stakes.Of(state, action.gameMode).Find(stake => stake.table.id == table.id)?.Describe(texts);
        tables.Describe(table, texts);
        if (!tables.CanPay(state, table))
        {
            var way = onboarding.IsFtueActive()
                ? null : offers.Select(offer => offer.Find(state, table)).FirstOrDefault(found => found != null);
            events.Enqueue(way ?? new TableStakeOutOfFundsAction(table));
            return;
        }
        if (action.isNextMatch) scenes.Open(SceneNames.Matchmaking, addToHistory: false);
        else if (IsWarningDue(state, table)) popups.Show(PopupNames.MaxTrophy);
        else if (action.gameMode == GameVariant.Oklahoma && onboarding.IsDue(OnboardingFlag.Oklahoma)) popups.Show(PopupNames.Oklahoma);
        else scenes.Open(SceneNames.Matchmaking);
    }

    bool IsWarningDue(AppState state, TableConfigVo table) =>
        table.TellsMaxTrophies(state.match.variant) && state.temporaryUserFlags.maxTrophyPopupActive
            && onboarding.IsMaxTrophyOnboardingEnabled();
}

/// <summary>Offers the missing chips. If the player buys them, the match begins.</summary>
sealed class TableStakeOutOfFundsCommand(IEventStreamDispatcher events) : ICommand<TableStakeOutOfFundsAction>
{
    public void Execute(AppState state, TableStakeOutOfFundsAction action)
    {
        var (table, offers, isNextMatch) =
            (action.table, state.outOfFundsConfig?.tableStakes ?? new(), state.currentScene == SceneNames.Result);
        var retry = new OpenTableAction(table, state.match.variant) { isNextMatch = isNextMatch };
        var entry = isNextMatch ? OutOfFundsLocaleEntry.OfNextMatch(state.match.startedFrom) : OutOfFundsLocaleEntry.Table;
        events.Enqueue(new OutOfFundsAction(table.entryFee, entry, retry)
        {
            place = (isNextMatch ? state.match.startedFrom : null) ?? state.currentScene,
            sections = offers.bestFitSections,
            packages = [.. offers.tables.Where(offer => offer.tableId == table.id).Select(offer => offer.package).OfType<string>()],
        });
    }
}

namespace GinRummy.Game;

/// <summary>The player wants to sit down at a table.</summary>
sealed record OpenTableAction(TableConfigVo table, GameVariant gameMode) : Action;

/// <summary>The player can't pay what the table takes.</summary>
sealed record TableStakeOutOfFundsAction(TableConfigVo table) : Action;

sealed class OpenTableReducer : IReducer<OpenTableAction>
{
    public AppState Reduce(AppState state, OpenTableAction action)
    {
        state.challengeData.isDirectChallenge = state.specialEventGameData.isSpecialEvent = false;
        state.selectedGameMode = action.gameMode;
        // Whose opponent didn't come goes on searching as before.
        if (state.lastError == AppError.OpponentNotConnected) state.lastError = null;
        else state.selectedTableType = state.resultFlowMatchType = null;
        return state;
    }
}

/// <summary>Leads to the match, unless something stands in its way.</summary>
sealed class OpenTableCommand(
    TablesService tables, InventoryService inventory, OnboardingService onboarding, LocalizationService texts, IPopupService popups, SceneService scenes,
    IEventStreamDispatcher events) : ICommand<OpenTableAction>
{
    public void Execute(AppState state, OpenTableAction action)
    {
        var table = action.table;
        (tables.selectedTableConfig, tables.selectedTableId) = (table, table.id);
        texts.SetLocaleData(LocaleDataKeys.TableEntry, table.entryFee);
        texts.SetLocaleData(LocaleDataKeys.TablePrize, table.prize);
        if (table.IsLocked()) return;
        if (state.softCurrencyBalance < table.entryFee && !tables.HasFreeEntryFeeTicket(table, inventory))
        {
            events.Enqueue(new TableStakeOutOfFundsAction(table));
            return;
        }
        if (IsWarningDue(state, table))
        {
            texts.SetLocaleData(LocaleDataKeys.TableCurrentTrophies, table.currentTrophies);
            texts.SetLocaleData(LocaleDataKeys.TableMaxTrophies, table.maxTrophies);
            popups.Show(PopupNames.MaxTrophy);
        }
        else if (action.gameMode == GameVariant.Oklahoma && onboarding.IsDue(OnboardingFlag.Oklahoma)) popups.Show(PopupNames.Oklahoma);
        else scenes.Open(SceneNames.Matchmaking);
    }

    bool IsWarningDue(AppState state, TableConfigVo table) =>
        table.currentTrophies >= table.maxTrophies && state.temporaryUserFlags.maxTrophyPopupActive && onboarding.IsMaxTrophyOnboardingEnabled()
        && table.GetLook(state.selectedGameMode)?.hideMaxTrophyInfo != true;
}

/// <summary>Finds the package of chips that will do.</summary>
sealed class TableStakeOutOfFundsReducer(ShopService shop) : IReducer<TableStakeOutOfFundsAction>
{
    public AppState Reduce(AppState state, TableStakeOutOfFundsAction action)
    {
        var package = shop.shopConfig.FindBestFit(action.table.entryFee - state.softCurrencyBalance, CurrencyType.Chips, [ShopSection.SoftCurrency]);
        state.pendingShopItems = package == null ? [] : [package];
        state.lastShopError = package is SoftCurrencyShopItem item && !state.CanPay(item) ? PurchaseError.NotEnoughFunds : PurchaseError.None;
        return state;
    }
}

/// <summary>Says what is missing, and offers it.</summary>
sealed class TableStakeOutOfFundsCommand(SceneObject canvas, LocalizationService texts, IPopupService popups, ITrackingService tracking) : ICommand<TableStakeOutOfFundsAction>
{
    public void Execute(AppState state, TableStakeOutOfFundsAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.MissingChips, action.table.entryFee - state.softCurrencyBalance);
        if (state.PendingShopItem == null)
        {
            canvas.Tell("tables.poor");
            return;
        }
        popups.Show(PopupNames.Shop);
        var currency = state.lastShopError == PurchaseError.NotEnoughFunds ? CurrencyType.Gems : CurrencyType.Chips;
        tracking.Track("Open_Out_Of_Currency", 1, new() { ["open_from"] = SceneNames.TableSelection, ["currency"] = currency });
    }
}

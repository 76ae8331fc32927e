namespace GinRummy.Game;

/// <summary>The player wants to enter a tower.</summary>
sealed record SpecialEventJoinButtonAction(string mode) : Action;

/// <summary>The player is in, and stands on the ground.</summary>
sealed record SpecialEventJoinSuccessAction : Action;

sealed record SpecialEventJoinFailedAction(string error) : Action;

/// <summary>The player can't pay.</summary>
sealed record SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction(SoftCurrencyShopItem shopItem, SpecialEventOutOfFundsOrigin outOfFundsOrigin) : Action;

/// <summary>What the player wanted to pay.</summary>
enum SpecialEventOutOfFundsOrigin { Life, Entry }

/// <summary>The player wants to play for the next floor.</summary>
sealed record SpecialEventPlayButtonAction(string mode) : Action;

/// <summary>
/// Asks the server for something that changes the player's climb, and has all events loaded anew. Only then the scene hears of it, once, and
/// shows it or says what went wrong. Until then nothing can be touched.
/// </summary>
sealed class SpecialEventRequest(SpecialEventSceneView view, SpecialEventsService specialEvents, Stage stage, DispatcherConfig scene)
{
    /// <summary>Nobody looks at a spinner any longer.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    public async Task Run(Func<Task<Action>> ask, Func<string, Action> fail)
    {
        view.Block();
        try { scene.Enqueue(await AskAndLoad().WaitAsync(Patience, stage.Time)); }
        catch (Exception error) when (error is ResponseException or PurchaseException or TimeoutException) { scene.Enqueue(fail(error.Message)); }

        async Task<Action> AskAndLoad()
        {
            var done = await ask();
            await specialEvents.UpdateAfterChange();
            return done;
        }
    }
}

/// <summary>A ticket goes first. Who has none pays the fee.</summary>
sealed class SpecialEventJoinCommand(ShownEvent shown, InventoryService inventory, SpecialEventPurchase purchase, SoftCurrencyShop server, SpecialEventRequest request)
    : ICommand<SpecialEventJoinButtonAction>
{
    public void Execute(AppState state, SpecialEventJoinButtonAction action)
    {
        if (shown.Event?.FindMode(action.mode) is not { Climb: null } mode) return;
        if (mode.freeEntryFeeTicketNames.Find(name => inventory.GetBalance(name) > 0) is not { } ticket)
            purchase.Execute(state, mode.entryFeePurchasable, SpecialEventOutOfFundsOrigin.Entry, new SpecialEventJoinSuccessAction(), Fail);
        else request.Run(async () =>
        {
            await server.ConsumeItem(ticket);
            return new SpecialEventJoinSuccessAction();
        }, Fail).Forget();

        static Action Fail(string error) => new SpecialEventJoinFailedAction(error);
    }
}

/// <summary>Buys the way in, or another life.</summary>
sealed class SpecialEventPurchase(ShopService shop, SoftCurrencyShop server, InventoryService inventory, SpecialEventRequest request, LeanplumService marketing, DispatcherConfig scene)
{
    public void Execute(AppState state, ShopPurchasable? wanted, SpecialEventOutOfFundsOrigin origin, Action done, Func<string, Action> fail)
    {
        if (shop.shopConfig.GetShopItem(wanted?.productId) is not SoftCurrencyShopItem item) Log.Error($"The shop doesn't sell {wanted?.productId} for chips or gems");
        else if (!CanPay(state, item)) scene.Enqueue(new SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction(item, origin));
        else request.Run(async () =>
        {
            await server.Purchase([item], consume: true);
            marketing.Track("Client_Purchase", new() { ["product_id"] = item.externalId });
            return done;
        }, fail).Forget();
    }

    /// <summary>Of a thing that the player never had only the server knows.</summary>
    bool CanPay(AppState state, SoftCurrencyShopItem item) => item.billingCurrency is CurrencyType.Chips or CurrencyType.Gems
        ? state.CanPay(item)
        : inventory.GetItem(item.billingCurrency) is not { } held || held.amount >= item.priceInHardCurrency;
}

/// <summary>The shop's popup says what is missing.</summary>
sealed class SpecialEventNotEnoughFundsReducer : IReducer<SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction>
{
    public AppState Reduce(AppState state, SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction action) =>
        state with { pendingShopItems = [action.shopItem], lastShopError = PurchaseError.NotEnoughFunds };
}

/// <summary>Offers what the player lacks. Then he can try once more.</summary>
sealed class ShowSpecialEventOutOfFundsPopupCommand(ShownEvent shown, IPopupService popups, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction>
{
    public void Execute(AppState state, SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction action)
    {
        var (item, isEntry) = (action.shopItem, action.outOfFundsOrigin == SpecialEventOutOfFundsOrigin.Entry);
        tracking.Track("Open_Out_Of_Currency", 1, new() { ["open_from"] = "special_events", ["currency"] = item.billingCurrency });
        if (item.billingCurrency != CurrencyType.Chips)
        {
            popups.ShowSurely(PopupNames.Shop);
            return;
        }
        var offers = Array.Find(state.outOfFundsConfig?.specialEvents.modes ?? [], mode => mode.name == shown.Mode?.modeName) ?? new();
        events.Enqueue(new OutOfFundsAction(item.priceInHardCurrency, isEntry ? "SpecialEventJoin" : "SpecialEventSave")
        {
            sections = offers.bestFitSections,
            packages = !isEntry ? offers.life.packages : offers.entry.package is { } package ? [package] : [],
        });
    }
}

/// <summary>The match is played at no table of the list, and without boosters. The table that the player has chosen there stays his.</summary>
sealed class SpecialEventPlayReducer(ShownEvent shown, TablesService tables) : IReducer<SpecialEventPlayButtonAction>
{
    public AppState Reduce(AppState state, SpecialEventPlayButtonAction action)
    {
        if (shown.Event is not { } one || one.FindMode(action.mode) is not { } mode) return state;
        tables.selectedTableConfig = new() { lockState = TableLockState.Unlocked, competitionType = CompetitionType.SpecialEvent };
        state.selectedGameMode = one.Variant;
        state.specialEventGameData = new(isSpecialEvent: true, mode.modeId);
        state.matchingSceneSkipBoosters = true;
        state.challengeData.isDirectChallenge = false;
        state.selectedTableType = state.resultFlowMatchType = null;
        return state;
    }
}

sealed class SpecialEventPlayCommand(ShownEvent shown, SpecialEventsService specialEvents, SceneService scenes, LocalizationService texts) : ICommand<SpecialEventPlayButtonAction>
{
    public void Execute(AppState state, SpecialEventPlayButtonAction action)
    {
        if (shown.Event?.FindMode(action.mode) == null) return;
        texts.SetLocaleData("gameMode", (string?)state.selectedGameMode);
        specialEvents.updateNeeded = true;
        scenes.Open(SceneNames.Matchmaking);
    }
}

namespace GinRummy.Game;

sealed record RequestOpenSuitcaseAction(string name) : Action;

sealed record OpenSuitcaseProcessSuccessAction(string name, List<GoodsUpdate> goods) : Action;

/// <summary>The server has refused to open the box.</summary>
sealed record OpenSuitcaseProcessFailedAction : Action;

sealed class OpenSuitcaseReducer : IReducer<RequestOpenSuitcaseAction>
{
    public AppState Reduce(AppState state, RequestOpenSuitcaseAction action)
    {
        state.rewardBox.boxOpeningInProgress = state.rewardBox.Find(action.name) != null;
        return state;
    }
}

sealed class OpenSuitcaseCommand(OpenSuitcaseProcess process) : ICommand<RequestOpenSuitcaseAction>
{
    public void Execute(AppState state, RequestOpenSuitcaseAction action)
    {
        if (state.rewardBox.Find(action.name) is { HasWaited: true })
            process.Execute(action.name, openedFromInbox: state.currentScene == SceneNames.AppInbox).Forget();
    }
}

/// <summary>Asks the server to open a box. The server books the contents, and sends the new balances by itself.</summary>
sealed class OpenSuitcaseProcess(Mutations mutations, InventoryService inventory, AnswerTimeout timeout, IEventStreamDispatcher events)
{
    static readonly Mutation<OpenedSuitcase> Mutation = $$"""
        mutation($name:String, $openedFromInbox:Boolean) {openSuitcase(name:$name, openedFromInbox:$openedFromInbox)
        {state goodsUpdates { {{GoodsUpdate.Fields}} } } }
        """;

    public Task Execute(string suitcaseName, bool openedFromInbox) => Execute(suitcaseName, mutations.Once($"open {suitcaseName}", async () =>
    {
        var goods = await mutations.Ask(Mutation, box => box.Goods, new { name = suitcaseName, openedFromInbox }, nameof(OpenSuitcaseProcess));
        // The server leaves the counting to us. Whoever no longer waits would otherwise be offered the empty box, and refused.
        if (inventory.GetPendingSuitcases().Find(box => box.name == suitcaseName) is { } waiting)
            inventory.UpdateBalance(waiting.name, waiting.amount - 1, InventoryItemType.Box);
        return goods;
    }));

    /// <summary>Waits with the player while a box is being opened. If that takes too long, they can go on.</summary>
    public async Task Execute(string suitcaseName, Task<List<GoodsUpdate>> opening)
    {
        try { events.Enqueue(new OpenSuitcaseProcessSuccessAction(suitcaseName, await timeout.For(opening))); }
        catch (OperationCanceledException) { events.Enqueue(new CloseRewardBoxPopupAction()); }
        catch (ResponseException)
        {
            events.Enqueue(new OpenSuitcaseProcessFailedAction());
            // The server may not know this box, so the inventory is reloaded.
            events.Enqueue(new LoadInventoryAction());
        }
    }

    sealed record OpenedSuitcase(string? state, List<GoodsUpdate>? goodsUpdates)
    {
        /// <summary>Null: the server has refused to open the box.</summary>
        public List<GoodsUpdate>? Goods => goodsUpdates is [] && state is "rejected" or "failed" ? null : goodsUpdates;
    }
}

/// <summary>Puts the goods into the box.</summary>
sealed class OpenSuitcaseSuccessReducer : IReducer<OpenSuitcaseProcessSuccessAction>
{
    public AppState Reduce(AppState state, OpenSuitcaseProcessSuccessAction action)
    {
        if (state.rewardBox.Find(action.name) is not { } suitcase) return state;
        suitcase.Fill(action.goods);
        suitcase.isOpen = true;
        if (state.leanplumRewardSuitcase is not { } best || suitcase.tier >= best.tier) state.leanplumRewardSuitcase = suitcase;
        return state;
    }
}

/// <summary>The player has seen all that was in a box.</summary>
/// <param name="skippingUsed">The player tapped to see everything at once.</param>
sealed record BoxAllRewardsShownAction(bool skippingUsed, SuitcaseOrigin chestType, SuitcaseTier chestQuality, int chestContent) : Action;

sealed class AllRewardsShownReducer : IReducer<BoxAllRewardsShownAction>
{
    public AppState Reduce(AppState state, BoxAllRewardsShownAction action)
    {
        state.rewardBox.boxOpeningInProgress = false;
        return state;
    }
}

sealed class TrackOpenChestFlowCommand(ITrackingService tracking) : ICommand<BoxAllRewardsShownAction>
{
    public void Execute(AppState state, BoxAllRewardsShownAction action) => tracking.Track("Open_Chest_Flow", 1, new()
    {
        ["skipping_used"] = action.skippingUsed,
        ["chest_type"] = $"{action.chestType}",
        ["chest_quality"] = $"{action.chestQuality}".ToLowerInvariant(),
        ["chest_content"] = action.chestContent,
    });
}

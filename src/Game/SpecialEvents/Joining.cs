namespace GinRummy.Game;

/// <summary>The player wants to enter a tower.</summary>
sealed record SpecialEventJoinButtonAction(string mode) : Action;

/// <summary>The player is in, and stands on the ground.</summary>
sealed record SpecialEventJoinSuccessAction : Action;

sealed record SpecialEventJoinFailedAction(string error) : Action;

/// <summary>The player wants to play for the next floor.</summary>
sealed record SpecialEventPlayButtonAction(string mode) : Action;

/// <summary>Lets the player into a tower: for a ticket if they have one, otherwise for the fee.</summary>
sealed class SpecialEventJoinCommand(ShownEvent shown, InventoryService inventory, SpecialEventPurchase purchase, SoftCurrencyShop server,
    SpecialEventRequest request)
    : ICommand<SpecialEventJoinButtonAction>
{
    public void Execute(AppState state, SpecialEventJoinButtonAction action)
    {
        if (shown.Event?.FindMode(action.mode) is not { Climb: null } mode) return;
        if (mode.FindTicket(inventory) is not { } ticket)
            purchase.Execute(state, mode.entryFeePurchasable, TowerPrice.Entry, new SpecialEventJoinSuccessAction(), Fail);
        else request.Run($"enter {mode.modeName}", async () =>
        {
            await server.ConsumeItem(ticket);
            return new SpecialEventJoinSuccessAction();
        }, Fail).Forget();

        static Action Fail(string error) => new SpecialEventJoinFailedAction(error);
    }
}

/// <summary>The match is played without boosters.</summary>
sealed class SpecialEventPlayReducer(ShownEvent shown) : IReducer<SpecialEventPlayButtonAction>
{
    public AppState Reduce(AppState state, SpecialEventPlayButtonAction action)
    {
        if (shown.Event is not { } one || one.FindMode(action.mode) is not { } mode) return state;
        state.match = new() { variant = one.Variant, tower = mode.modeId, climb = mode.Climb, skipsBoosters = true };
        return state;
    }
}

partial record struct MatchChoice
{
    /// <summary>The player's climb in the tower before the match.</summary>
    public SpecialEventUserEntry? climb;
}

/// <summary>Leads to a match of the event.</summary>
sealed class SpecialEventPlayCommand(ShownEvent shown, SceneService scenes, LocalizationService texts)
    : ICommand<SpecialEventPlayButtonAction>
{
    public void Execute(AppState state, SpecialEventPlayButtonAction action)
    {
        if (shown.Event?.FindMode(action.mode) == null) return;
        texts.SetLocaleData(LocaleDataKeys.SpecialEventModeName, action.mode);
        scenes.Open(SceneNames.Matchmaking);
    }
}

namespace GinRummy.Game;

/// <summary>The player wants another life.</summary>
sealed record SpecialEventSaveButtonAction(string mode) : Action;

sealed record SpecialEventSaveAttemptSuccessAction : Action;
sealed record SpecialEventSaveAttemptFailedAction(string error) : Action;

/// <summary>The player gives up, and may start again.</summary>
sealed record SpecialEventRejoinButtonAction : Action;

sealed record SpecialEventDenySaveSuccessAction : Action;
sealed record SpecialEventDenySaveFailedAction(string error) : Action;

/// <summary>The player has received what they won.</summary>
sealed record SpecialEventRewardClaimedAction(List<GoodsUpdate> rewards) : Action;

sealed record SpecialEventRewardClaimFailedAction(string error) : Action;

/// <param name="winsBeforeRejoin">How far the player had come when they gave up.</param>
record struct SpecialEventTrackingData(int winsBeforeRejoin);

partial struct AppState { public SpecialEventTrackingData specialEventTrackingData; }

sealed class SaveSpecialEventCommand(ShownEvent shown, SpecialEventPurchase purchase) : ICommand<SpecialEventSaveButtonAction>
{
    public void Execute(AppState state, SpecialEventSaveButtonAction action)
    {
        if (shown.Event?.FindMode(action.mode)?.Climb is not { } climb) return;
        purchase.Execute(state, climb.purchasableForNewAttempt, TowerPrice.Life, new SpecialEventSaveAttemptSuccessAction(),
            error => new SpecialEventSaveAttemptFailedAction(error));
    }
}

sealed class SpecialEventRejoinButtonReducer(ShownEvent shown) : IReducer<SpecialEventRejoinButtonAction>
{
    public AppState Reduce(AppState state, SpecialEventRejoinButtonAction action) =>
        state with { specialEventTrackingData = new(shown.Mode?.Climb?.progress ?? 0) };
}

sealed class SpecialEventRejoinCommand(ShownEvent shown, SpecialEventsService specialEvents, SpecialEventRequest request)
    : ICommand<SpecialEventRejoinButtonAction>
{
    public void Execute(AppState state, SpecialEventRejoinButtonAction action)
    {
        if (shown.Mode is not { } mode) return;
        request.Run($"give up {mode.modeName}", async () =>
        {
            await specialEvents.DenySave(mode);
            return new SpecialEventDenySaveSuccessAction();
        }, error => new SpecialEventDenySaveFailedAction(error)).Forget();
    }
}

/// <summary>Fetches what the player has won in a mode.</summary>
sealed class SpecialEventClaimRewardProcess(SpecialEventsService specialEvents, SpecialEventRequest request)
{
    public void Execute(SpecialEventMode mode) => request.Run(
        $"reward {mode.modeName}", async () => new SpecialEventRewardClaimedAction(await specialEvents.ClaimReward(mode)),
        error => new SpecialEventRewardClaimFailedAction(error)).Forget();
}

sealed class ShowJoinSuccessCommand(SpecialEventShow show) : ICommand<SpecialEventJoinSuccessAction>
{
    public void Execute(AppState state, SpecialEventJoinSuccessAction action) => show.Join();
}

sealed class ShowSpecialEventSaveCommand(SpecialEventShow show) : ICommand<SpecialEventSaveAttemptSuccessAction>
{
    public void Execute(AppState state, SpecialEventSaveAttemptSuccessAction action) => show.Save();
}

sealed class ShowDenySaveCommand(SpecialEventShow show) : ICommand<SpecialEventDenySaveSuccessAction>
{
    public void Execute(AppState state, SpecialEventDenySaveSuccessAction action) =>
        show.GiveUp(state.specialEventTrackingData.winsBeforeRejoin);
}

sealed class ShowSpecialEventRewardCommand(SpecialEventShow show) : ICommand<SpecialEventRewardClaimedAction>
{
    public void Execute(AppState state, SpecialEventRewardClaimedAction action) =>
        show.Reward([.. action.rewards.Select(good => good.reward)]);
}

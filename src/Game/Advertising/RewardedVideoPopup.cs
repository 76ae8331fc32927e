namespace GinRummy.Game;

/// <summary>Stays open behind a video: it shows that the video is loading, and collects the bonus afterwards.</summary>
sealed class RewardedVideoPopup : PopupScreen<RewardedVideoPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowRewardedVideoCommand>()
        .AddCommand<RewardedVideoEndedAction, RewardedVideoEndedCommand>()
        .Add<ClaimedActivityBonusAction, ClaimedRewardedVideoBonusReducer, ClaimedRewardedVideoBonusCommand>()
        .AddCommand<FailedActivityBonusAction, VideoBonusRefusedCommand>();
}

partial class PopupNames { public const string RewardedVideoDisplay = "Popup_RewardedVideoDisplay"; }

sealed class RewardedVideoPopupView
{
    public RewardedVideoPopupView(SceneObject canvas)
    {
        canvas.Attach<InvitationPause>();
        canvas.AddVeil(Look.Deep.WithAlpha(190));
        canvas.AddSpinner();
    }
}

sealed class ShowRewardedVideoCommand(RewardedVideoService videos, IEventStreamDispatcher events) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show(state.rewardedVideo!).Forget();

    async Task Show(StartRewardedVideoAction wanted)
    {
        var end = AdvertEnd.DisplayFailed;
        try { end = await videos.ShowRewardedVideo(wanted.bonusType, wanted.source); }
        finally { events.Enqueue(new RewardedVideoEndedAction(end)); }
        // Whoever has watched it gets the bonus, even if a link has led them elsewhere meanwhile.
        if (end == AdvertEnd.Finished) events.Enqueue(new ClaimActivityBonusAction(wanted.bonusType, wanted.source));
    }
}

sealed class RewardedVideoEndedCommand(Popup popup, IEventStreamDispatcher events) : ICommand<RewardedVideoEndedAction>
{
    public void Execute(AppState state, RewardedVideoEndedAction action)
    {
        if (action.end == AdvertEnd.Finished) return;
        popup.Close();
        if (ErrorOf(action.end) is { } error) events.Enqueue(new ShowGenericErrorAction(error));
    }

    static AppError? ErrorOf(AdvertEnd end) => end switch
    {
        AdvertEnd.LoadingFailed => AppError.RewardedVideoLoadingFailed,
        AdvertEnd.DisplayFailed => AppError.RewardedVideoDisplayFailed,
        AdvertEnd.NotAllowed => AppError.RewardedVideoNotAllowed,
        _ => null,
    };
}

sealed class VideoBonusRefusedCommand(Popup popup) : ICommand<FailedActivityBonusAction>
{
    public void Execute(AppState state, FailedActivityBonusAction action)
    {
        if (action.type == state.rewardedVideo?.bonusType) popup.Close();
    }
}

/// <summary>
/// Players who pay a table's entry with a video have already chosen their boosters, so the search for an opponent starts at once.
/// </summary>
sealed class ClaimedRewardedVideoBonusReducer : IReducer<ClaimedActivityBonusAction>
{
    public AppState Reduce(AppState state, ClaimedActivityBonusAction action) =>
        action.type == ActivityBonusTypes.FirstTableEntryForVideo
            ? state with { match = state.match with { skipsBoosters = true } } : state;
}

sealed class ClaimedRewardedVideoBonusCommand(Popup popup, InventoryService inventory, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<ClaimedActivityBonusAction>
{
    public void Execute(AppState state, ClaimedActivityBonusAction action)
    {
        if (action.type != state.rewardedVideo!.bonusType) return;
        foreach (var good in action.data.goodsUpdates)
        {
            if (inventory.GetItem(good.item.name) is not { } item) continue;
            inventory.UpdateBalance(item, good.item.amount);
            // A booster from a video is used in the next match.
            if (inventory.IsBooster(item)) events.Enqueue(new ActivateBoosterAction(item));
        }
        popup.Close();
        if (action.type == ActivityBonusTypes.FirstTableEntryForVideo) scenes.Open(SceneNames.Matchmaking, addToHistory: false);
    }
}

namespace GinRummy.Game;

/// <summary>Stands behind a video, shows that it is on its way, and gets the player what they have watched it for.</summary>
sealed class RewardedVideoPopup : PopupScreen<RewardedVideoPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowRewardedVideoCommand>()
        .AddCommand<RewardedVideoEndedAction, RewardedVideoEndedCommand>()
        .Add<ClaimedActivityBonusAction, ClaimedRewardedVideoBonusReducer, ClaimedRewardedVideoBonusCommand>()
        .AddCommand<FailedActivityBonusAction, VideoBonusEndedCommand>();
}

partial class PopupNames { public const string RewardedVideoDisplay = "Popup_RewardedVideoDisplay"; }

sealed class RewardedVideoPopupView
{
    public RewardedVideoPopupView(SceneObject canvas)
    {
        var veil = canvas.Add<Shade>("Veil");
        veil.Colour = Look.Deep.WithAlpha(190);
        veil.Object.Attach<WholeWindow>();
        veil.Object.Attach<TouchBlocker>();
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
    }
}

sealed class RewardedVideoEndedCommand(Popup popup, IEventStreamDispatcher events) : ICommand<RewardedVideoEndedAction>
{
    public void Execute(AppState state, RewardedVideoEndedAction action)
    {
        if (action.end == AdvertEnd.Finished)
        {
            events.Enqueue(new ClaimActivityBonusAction(state.rewardedVideo!.bonusType, state.rewardedVideo.source));
            return;
        }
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

/// <summary>Closes the popup when it is known what came of the video's bonus. Other presents may be on their way as well.</summary>
sealed class VideoBonusEndedCommand(Popup popup) : ICommand<ClaimedActivityBonusAction>, ICommand<FailedActivityBonusAction>
{
    public void Execute(AppState state, ClaimedActivityBonusAction action) => End(state, action.type);
    public void Execute(AppState state, FailedActivityBonusAction action) => End(state, action.type);

    void End(AppState state, string type)
    {
        if (type == state.rewardedVideo?.bonusType) popup.Close();
    }
}

/// <summary>
/// Who has paid a table's entry with a video has chosen their boosters before: the search for an opponent starts at once.
/// </summary>
sealed class ClaimedRewardedVideoBonusReducer : IReducer<ClaimedActivityBonusAction>
{
    public AppState Reduce(AppState state, ClaimedActivityBonusAction action) =>
        action.type == ActivityBonusTypes.FirstTableEntryForVideo ? state with { matchingSceneSkipBoosters = true } : state;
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
            // A booster got for a video goes along to the next match.
            if (inventory.IsBooster(item)) events.Enqueue(new ActivateBoosterAction(item));
        }
        popup.Close();
        if (action.type == ActivityBonusTypes.FirstTableEntryForVideo) scenes.Open(SceneNames.Matchmaking, addToHistory: false);
    }
}

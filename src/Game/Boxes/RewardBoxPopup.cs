namespace GinRummy.Game;

/// <summary>Shows the boxes of <see cref="RewardBoxData.rewardList"/> being opened, one after the other.</summary>
sealed class RewardBoxPopup : PopupScreen<RewardBoxView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, RewardBoxSceneReadyCommand>()
        .Add<BoxAllRewardsShownAction, AllRewardsShownReducer, TrackOpenChestFlowCommand>()
        .AddCommand<BackButtonAction, RewardBoxBackCommand>()
        .AddCommand<AllRewardsClaimedAction, CloseRewardPopupCommand>()
        .AddCommand<AllRewardsClaimedAction, ReportOpenedBoxCommand>()
        .AddCommand<CloseRewardBoxPopupAction, CloseRewardPopupCommand>()
        .AddCommand<CloseRewardBoxPopupAction, ReportOpenedBoxCommand>()
        .AddCommand<OpenSuitcaseProcessFailedAction, CloseRewardPopupCommand>()
        .AddCommand<OpenSuitcaseProcessFailedAction, TellRefusedBoxCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<RewardBoxPresenter>();
}

partial class PopupNames
{
    public const string RewardBox = "RewardBox";
}

/// <summary>The last box is open, and the player has collected its goods.</summary>
sealed record AllRewardsClaimedAction : Action;

/// <summary>The player leaves the other boxes for later.</summary>
sealed record CloseRewardBoxPopupAction : Action;

sealed class RewardBoxSceneReadyCommand(RewardBoxPresenter presenter, Popup popup) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (state.rewardBox.rewardList is { Count: > 0 } boxes)
        {
            presenter.ShowRewardBoxes(boxes, state).Forget();
            return;
        }
        Log.Error("RewardBox popup opened with an empty reward list");
        popup.Close();
    }
}

sealed class RewardBoxBackCommand(IEventStreamDispatcher events) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state is { online: true, rewardBox.boxOpeningInProgress: false }) events.Enqueue(new CloseRewardBoxPopupAction());
    }
}

sealed class CloseRewardPopupCommand(Popup popup, UpdateInboxProcess inbox) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        inbox.Execute().Forget();
        popup.Close();
    }
}

sealed class TellRefusedBoxCommand(Toasts toasts) : ICommand<OpenSuitcaseProcessFailedAction>
{
    /// <summary>Tells the player that the box can't be opened. The end of a season handles that itself.</summary>
    public void Execute(AppState state, OpenSuitcaseProcessFailedAction action)
    {
        if (state.rewardBox.rewardList?.FirstOrDefault()?.origin != SuitcaseOrigin.LeagueSeasonReward)
            toasts.Tell("rewardBox.refused");
    }
}

sealed class RewardBoxPresenter(
    RewardBoxView view, DispatcherConfig popup, InventoryService inventory, RewardPictures pictures,
    LocalizationService texts, IAssetManager assets, IEventStreamDispatcher events)
{
    public async Task ShowRewardBoxes(Queue<RewardSuitcase> boxes, AppState state)
    {
        view.ShowBalances(state.softCurrencyBalance - state.rewardBox.unseenChips, state.hardCurrencyBalance);
        if (boxes.Peek().origin == SuitcaseOrigin.LeagueSeasonReward)
            view.ShowLeague(LeagueUtil.GetBadge(state.leagueReward?.divisionId));
        view.Left.AddListener(() => events.Enqueue(new CloseRewardBoxPopupAction()));
        for (var isTapped = state.rewardBox.isTapped; boxes.TryPeek(out var box); isTapped = false)
        {
            // The server opens it while the player is still looking at the closed box.
            var opened = AwaitContent(box);
            events.Enqueue(new RequestOpenSuitcaseAction(box.name));
            await view.ShowClosed(box.tier, isTapped);
            view.Shake();
            await opened;
            var isForNewcomers =
                boxes.Count == 1 && state is { currentScene: SceneNames.HomeOnboarding, firstVictoryLeagueAwarenessButtonTriggered: false };
            texts.SetLocaleData(
                (LocaleDataKeys.RemainingSuitcases, isForNewcomers ? "ftue" : boxes.Count - 1), (LocaleDataKeys.BoxGoods, box.goods.Count));
            var goods = await Task.WhenAll(box.goods.Select(Prepare));
            var skipped = await view.Open(box.tier, goods);
            if (view.IsLeft) return;
            boxes.Dequeue();
            events.Enqueue(new BoxAllRewardsShownAction(skipped, box.origin, box.tier, box.goods.Count));
            await view.Collect(goods, mayLeave: boxes.Count > 0);
            // Whoever has left while the chips were flying finds the others closed.
            if (view.IsLeft) return;
        }
        events.Enqueue(new AllRewardsClaimedAction());
    }

    /// <summary>Ends when this box is open. A late answer may be about another one.</summary>
    async Task AwaitContent(RewardSuitcase box)
    {
        while (!box.isOpen) await popup.Next<OpenSuitcaseProcessSuccessAction>();
    }

    async Task<RevealedGood> Prepare(GoodsUpdate good)
    {
        var (item, amount) = (good.item, good.changeAmount);
        if (item.name is CurrencyType.Chips or CurrencyType.Gems)
        {
            var before = inventory.GetItem(good.DuplicateOf) is { } owned ? await PictureOf(owned) : null;
            return new(await PictureOf(item.name, pictures.Find(item.name)), texts.LocalizeNumber(amount),
                before == null ? "" : "rewardBox.duplicate")
            { Currency = item.name, Amount = amount, Before = before };
        }
        var picture = await PictureOf(UserInventoryItem.FromInventoryItem(item));
        texts.SetLocaleData(LocaleDataKeys.BoxGoodAmount, amount);
        return new(picture, texts.Describe(item.name, amount));
    }

    async Task<Picture> PictureOf(UserInventoryItem item)
    {
        var picture = await PictureOf(item.name, ItemProperties.PictureOf(item));
        return item.type == InventoryItemType.AvatarFrame ? await pictures.PutFaceIn(picture) : picture;
    }

    /// <summary>The player already owns the goods, so none is left out because its picture is missing.</summary>
    async Task<Picture> PictureOf(string good, string? url)
    {
        try
        {
            return await assets.Get<Picture>(url ?? "", timeout: 5);
        }
        catch (Exception error)
        {
            Log.Warn($"{good} is shown without its picture: {error.Message}");
            return await assets.Get<Picture>("Reward_Bundle");
        }
    }
}

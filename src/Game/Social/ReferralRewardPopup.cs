namespace GinRummy.Game;

/// <summary>Hands out what the player gets for friends who joined the game, one thing at a time.</summary>
sealed class ReferralRewardPopup : PopupScreen<ReferralRewardView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowReferralRewardCommand>()
        .AddCommand<CollectReferralRewardTriggeredAction, CollectReferralRewardCommand>();
}

partial class PopupNames { public const string CollectReferralReward = "Popup_Collect_Referral_Reward"; }

sealed record CollectReferralRewardTriggeredAction : Action;

/// <summary>The player has collected a present for a friend who joined the game.</summary>
sealed record CollectReferralRewardResponseAction(List<GoodsUpdate> goods) : Action;

sealed class ReferralNews(IPopupService popups, CollectReferralRewardProcess process) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.Referral;

    public void Show(AppState state)
    {
        if (state.referral is { collectableRewards.Count: > 0 } && !process.IsRunning) popups.Show(PopupNames.CollectReferralReward);
    }
}

/// <summary>Asks for the next present. The server knows which one that is.</summary>
sealed class CollectReferralRewardProcess(Mutations mutations, IEventStreamDispatcher events)
{
    const string Wish = "present for a friend";

    static readonly Mutation<Collected> Mutation =
        $$"""mutation {collectReferralReward {status goodsUpdates { {{GoodsUpdate.RewardFields}} } } }""";

    /// <summary>A present is on its way, and it isn't known yet what comes next.</summary>
    public bool IsRunning => mutations.IsUnderWay(Wish);

    /// <exception cref="ResponseException">There is nothing to collect.</exception>
    public Task<List<GoodsUpdate>> Execute() => mutations.Once(Wish, async () =>
    {
        var goods = await mutations.Ask(Mutation, present => present.goodsUpdates, name: "CollectReferralReward");
        events.Enqueue(new CollectReferralRewardResponseAction(goods));
        return goods;
    });

    sealed record Collected(string? status, List<GoodsUpdate>? goodsUpdates);
}

sealed class ReferralRewardView
{
    readonly SceneObject place;
    readonly Button collect;

    public ReferralRewardView(SceneObject canvas, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        place = panel.AddPlace(160);
        place.Add<Image>("Rays").Show(Festive.Rays).Size(300, 300).Object.Opacity = 0.6f;
        panel.AddTitle("referral.title");
        panel.AddBody("referral.body");
        collect = panel.AddButton("referral.collect").OnClick(() =>
        {
            collect!.SetBusy();
            events.Enqueue(new CollectReferralRewardTriggeredAction());
        });
    }

    public void Show(Reward reward, RewardPictures pictures)
    {
        pictures.Add(place, reward);
        place.PlaySound("reward");
    }
}

sealed class ShowReferralRewardCommand(ReferralRewardView view, Popup popup, RewardPictures pictures, LocalizationService texts)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (state.referral?.collectableRewards.FirstOrDefault() is not { } reward)
        {
            popup.Close();
            return;
        }
        texts.DescribeReferral(reward);
        view.Show(reward, pictures);
    }
}

/// <summary>Collects the present. A box is opened at once.</summary>
sealed class CollectReferralRewardCommand(
    SceneObject canvas, CollectReferralRewardProcess process, Popup popup, DispatcherConfig screen,
    AnswerTimeout timeout, ITrackingService tracking, LeanplumService marketing, IEventStreamDispatcher events)
    : ICommand<CollectReferralRewardTriggeredAction>
{
    public void Execute(AppState state, CollectReferralRewardTriggeredAction action)
    {
        tracking.Track("Invite_Reward", 1, null);
        marketing.Track("Collected_Invitation_Bonus");
        Collect().Forget();
    }

    async Task Collect()
    {
        try
        {
            string[] boxes = [.. SuitcaseUtil.BoxesIn((await timeout.For(process.Execute())).Select(good => good.reward))];
            // For players whom a link has led away meanwhile, the box waits at home.
            if (boxes.Length > 0 && !canvas.IsLeft)
            {
                var end = screen.UntilBoxesAreSeen();
                events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Referral, boxes));
                await end;
            }
        }
        catch (OperationCanceledException) { }
        catch (ResponseException)
        {
            // Home offers it again.
            if (!canvas.IsLeft) events.Enqueue(new ShowGenericErrorAction(AppError.CollectingReferralRewardFailed));
        }
        popup.Close();
    }
}

sealed class ReferralRewardReducer : IReducer<CollectReferralRewardResponseAction>
{
    public AppState Reduce(AppState state, CollectReferralRewardResponseAction action) => state with
    {
        referral = (state.referral ?? new()) with
        {
            // The server may give several at once.
            collectableRewards = [.. (state.referral?.collectableRewards ?? []).Skip(Math.Max(1, action.goods.Count))],
        },
    };
}

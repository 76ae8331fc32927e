namespace GinRummy.Game;

/// <summary>The player wants a booster that they can buy, or get for a video.</summary>
sealed record BoosterForRewardedVideoPopupRequestedAction(SoftCurrencyShopItem shopItem) : Action;

/// <summary>Offers a video to players who would have to buy a booster.</summary>
sealed class BoosterForVideo(RewardedVideoService videos, ActivityBonusService bonuses) : IBoosterOffer
{
    /// <summary>For the popup when it opens next.</summary>
    public SoftCurrencyShopItem? Offered { get; set; }

    public Action? Find(UserInventoryItem item, SoftCurrencyShopItem shopItem) =>
        TypeOf(item) is { } type && videos.IsRvAvailableForType(type) && bonuses.GetNextBonus(type) != null
            ? new BoosterForRewardedVideoPopupRequestedAction(shopItem) : null;

    public bool IsReady(UserInventoryItem item) => videos.IsReady(TypeOf(item));

    public static string? TypeOf(UserInventoryItem? item) => item?.type switch
    {
        InventoryItemType.XpBoost => ActivityBonusTypes.XpBoostForVideo,
        InventoryItemType.TrophyBoost => ActivityBonusTypes.TrophyBoostForVideo,
        _ => null,
    };
}

sealed class BoosterForVideoCommand(BoosterForVideo boosters, IPopupService popups)
    : ICommand<BoosterForRewardedVideoPopupRequestedAction>
{
    public void Execute(AppState state, BoosterForRewardedVideoPopupRequestedAction action)
    {
        boosters.Offered = action.shopItem;
        popups.Show(PopupNames.BoosterForRewardedVideo);
    }
}

/// <summary>Offers a booster for gems, or for a video if the server allows one.</summary>
sealed class BoosterForVideoPopup : PopupScreen<BoosterForVideoPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowBoosterForVideoCommand>()
        .AddCommand<RewardedVideoEndedAction, BoosterVideoEndedCommand>()
        .AddCommand<ClaimedActivityBonusAction, BoosterVideoEndedCommand>()
        .AddCommand<FailedActivityBonusAction, BoosterVideoEndedCommand>()
        .AddCommand<BuyBoosterAction, BuyBoosterCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, BuyBoosterCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string BoosterForRewardedVideo = "Popup_BoosterForRewardedVideo"; }

partial class LocaleDataKeys
{
    public const string
        BoosterForVideoTitle = "boosterForRV.popup.headline.format",
        BoosterForVideoBody = "boosterForRV.popup.description.format",
        BoosterForVideoPrice = "boosterForRV.popup.purchaseBooster.price.value",
        BoosterForVideoCurrency = "boosterForRV.popup.purchaseBooster.price.currency",
        BoosterForVideoBought = "boosterForRV.popup.purchaseBooster.amount.value",
        BoosterForVideoFree = "boosterForRV.popup.freeBooster.amount.value";
}

sealed class BoosterForVideoPopupView
{
    readonly SceneObject panel;
    readonly Prize free, bought;
    readonly Label later;
    readonly Countdown countdown;
    readonly Popup popup;

    public BoosterForVideoPopupView(SceneObject canvas, Popup popup)
    {
        this.popup = popup;
        panel = canvas.AddDialog();
        panel.AddTitle("boosterForRV.popup.headline.format");
        panel.AddBody("boosterForRV.popup.description.format");
        var place = panel.AddPlace(150);
        (bought, free) = (AddOffer(-96), AddOffer(96));
        free.Object.Parent!.AddRibbon("boosterForRV.popup.free");
        later = panel.AddText("", Look.Note);
        countdown = panel.AddPlace(32).AddCountdown("boosterForRV.popup.freeBooster.countdown").At(Corner.Center);
        (Buy, Watch) = panel.AddChoice("", "boosterForRV.popup.watch");
        panel.AddCloseButton().OnClick(popup.Close);

        Prize AddOffer(float x)
        {
            var offer = place.Add<Image>("Offer").Show(Look.Panel).Size(176, 146).At(x, 0);
            return offer.Object.AddPrize("BoostersGenericSmall", "").Size(120, 128);
        }
    }

    public Button Watch { get; }
    public Button Buy { get; }
    public Signal TimeIsOver => countdown.Finished;

    /// <summary>The type of the bonus that the video would bring.</summary>
    public string Bonus { get; set; } = "";

    public void Show(string picture, string freeAmount, string boughtAmount, string price)
    {
        free.Show(picture, freeAmount);
        bought.Show(picture, boughtAmount);
        Buy.SetText(price);
    }

    /// <param name="next">When the next video is available, in Unix seconds. Null: never.</param>
    public void ShowVideo(bool isReady, long? next)
    {
        Watch.Interactable = isReady;
        free.Picture.Grey = isReady ? 0 : 1;
        later.SetText(next == null ? "boosterForRV.popup.none" : "boosterForRV.popup.later").Hidden(isReady);
        countdown.Object.Parent!.Active = !isReady && next != null;
        if (!isReady && next is { } time) countdown.Show(time);
    }

    /// <summary>Locks the popup, and shows whether the purchase or the video is in progress. Null: neither.</summary>
    public void SetBusy(Button? button)
    {
        Buy.SetBusy(Buy == button);
        Watch.SetBusy(Watch == button);
        panel.Interactable = button == null;
        popup.IsBusy = button != null;
    }
}

sealed class ShowBoosterForVideoCommand(
    BoosterForVideoPopupView view, BoosterForVideo boosters, InventoryService inventory, ActivityBonusService bonuses,
    RewardPictures pictures, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (boosters.Offered is not { shopGoods: [var good, ..] } offer) return;
        var item = inventory.GetItem(good.itemName);
        var type = view.Bonus = BoosterForVideo.TypeOf(item) ?? "";
        var reward = bonuses.GetNextBonus(type)?.rewards.FirstOrDefault()?.amount ?? 0;
        texts.SetLocaleData(
            (LocaleDataKeys.BoosterForVideoTitle, item?.type), (LocaleDataKeys.BoosterForVideoBody, item?.type),
            (LocaleDataKeys.BoosterForVideoPrice, offer.price), (LocaleDataKeys.BoosterForVideoCurrency, offer.billingCurrency),
            (LocaleDataKeys.BoosterForVideoBought, good.amount), (LocaleDataKeys.BoosterForVideoFree, reward));
        var picture = $"{pictures.Find(good.itemName)}|{offer.iconId}|Reward_Bundle";
        view.Show(picture, $"{reward}", $"{good.amount}", texts.DescribePrice(offer));
        // Even then the server may keep it back.
        view.TimeIsOver.AddListener(() => view.ShowVideo(bonuses.IsAvailable(type), next: null));
        view.ShowVideo(bonuses.IsAvailable(type), bonuses.GetNextBonus(type)?.nextClaimingTs);
        view.Buy.OnClick(() => events.Enqueue(new BuyBoosterAction(offer)));
        view.Watch.OnClick(() =>
        {
            view.SetBusy(view.Watch);
            events.Enqueue(new StartRewardedVideoAction(type, state.currentScene switch
            {
                SceneNames.Matchmaking => RewardedVideoRewardSources.FreeBoosterMatchingScene,
                SceneNames.Result => RewardedVideoRewardSources.FreeBoosterResultScene,
                _ => "",
            }));
        });
    }
}

/// <summary>
/// After a failed video the player can choose again. If they cancelled it, they don't want the booster, and the popup closes. So it does when
/// the booster has been granted or refused; a late answer may be about another one.
/// </summary>
sealed class BoosterVideoEndedCommand(BoosterForVideoPopupView view, Popup popup)
    : ICommand<RewardedVideoEndedAction>, ICommand<ClaimedActivityBonusAction>, ICommand<FailedActivityBonusAction>
{
    public void Execute(AppState state, ClaimedActivityBonusAction action) => End(action.type);
    public void Execute(AppState state, FailedActivityBonusAction action) => End(action.type);

    void End(string bonus)
    {
        if (bonus == view.Bonus) popup.Close();
    }

    public void Execute(AppState state, RewardedVideoEndedAction action)
    {
        if (action.end == AdvertEnd.Aborted) popup.Close();
        else if (action.end != AdvertEnd.Finished) view.SetBusy(null);
    }
}

/// <summary>The player buys the booster instead of watching a video.</summary>
sealed record BuyBoosterAction(SoftCurrencyShopItem shopItem) : Action;

sealed class BuyBoosterCommand(BoosterForVideoPopupView view, Popup popup, BoosterForVideo boosters, ShopService shop)
    : ICommand<BuyBoosterAction>, ICommand<SoftCurrencyPurchaseSuccessAction>
{
    public void Execute(AppState state, BuyBoosterAction action) => Buy(action.shopItem, state.BoosterEntry()).Forget();

    /// <summary>However late it comes, the player has the booster and isn't asked again.</summary>
    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action)
    {
        if (action.Brings(boosters.Offered)) popup.Close();
    }

    async Task Buy(SoftCurrencyShopItem item, string entry)
    {
        view.SetBusy(view.Buy);
        var offer = new OutOfFundsAction(item.price, entry) { place = "booster_for_rewarded_video_popup" };
        if (await shop.Buy([item], offer: offer) != PurchaseEnd.Done) view.SetBusy(null);
    }
}

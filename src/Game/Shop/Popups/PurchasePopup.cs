namespace GinRummy.Game;

/// <summary>
/// Asks before something is bought, and tells what became of it. Who opens it has put the thing into
/// <see cref="AppState.pendingShopItems"/>, or says in <see cref="AppState.lastShopError"/> what went wrong elsewhere.
/// </summary>
sealed class PurchasePopup : PopupScreen<PurchasePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OpenPurchasePopupCommand>()
        .Add<ClosePopupAction, PurchasePopupClosedReducer, AllowChallengesAfterPurchaseCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyForGemsCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, HoldPurchasePopupCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, PurchaseDoneCommand>()
        .AddCommand<HardCurrencyPurchaseErrorAction, PurchaseFailedCommand>()
        .AddCommand<PurchaseLateAction, PurchaseFailedCommand>()
        .AddCommand<SoftCurrencyPurchaseNotEnoughFundsAction, OpenPurchasePopupCommand>()
        .AddCommand<OutOfFundsAction, OpenPurchasePopupCommand>()
        .AddCommand<AbortPurchaseAction, ClosePopupCommand>()
        .AddCommand<BackButtonAction, AbortPurchaseCommand>()
        .AddCommand<OpenPopupAction, TrackLinkedOfferCommand>()
        .AddCommand<AbortPurchaseAction, TrackLinkedOfferCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, TrackLinkedOfferCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, TrackLinkedOfferCommand>();
}

sealed class PurchasePopupView
{
    const float DaysWidth = 380;

    readonly SceneObject canvas;
    readonly Popup popup;
    readonly IEventStreamDispatcher events;
    readonly LocalizationService texts;
    readonly IAssetManager assets;
    readonly RewardPictures pictures;
    readonly StyleService styles;
    readonly ShopService shop;
    readonly Lazy<Earnings> earnings;
    SceneObject panel;
    Image? picture;
    Button? buy;

    /// <summary>The popup says that the player has paid, so closing it doesn't count as a purchase called off.</summary>
    bool isPaid;

    public PurchasePopupView(
        SceneObject canvas, Popup popup, IEventStreamDispatcher events, LocalizationService texts, IAssetManager assets,
        RewardPictures pictures, StyleService styles, ShopService shop)
    {
        (this.canvas, this.popup, this.events, this.texts, this.assets, this.pictures, this.styles, this.shop) =
            (canvas, popup, events, texts, assets, pictures, styles, shop);
        panel = canvas.AddDialog();
        earnings = new(() => Earnings.Over(canvas));
    }

    /// <param name="wanted">What the player wanted when he ran out of chips or gems, which this package brings.</param>
    public void Ask(ShopItem item, Wanted? wanted = null)
    {
        Begin();
        var url = item.isShopOffer ? styles.PictureOf(item) : item.iconId ?? pictures.Find(item.shopGoods[0].itemName);
        picture = panel.AddPicture("Reward_Bundle", 150);
        picture.Show(assets.Get<Picture>(string.IsNullOrEmpty(url) ? "Reward_Bundle.png" : url)).Forget();
        if (item.isShopOffer)
        {
            panel.AddTitle($"shop.offer.title.{item.name}");
            if (DailyGoods.Of(item, shop.dailyPresents) is { } days)
            {
                panel.AddBody("shop.offer.daily");
                panel.AddPlace(60).Add("Days").Size(DaysWidth, 52).AddDays(days, DaysWidth, texts);
            }
            else foreach (var row in item.shopGoods.Chunk(item.shopGoods.Count == 3 ? 3 : 2)) AddGoods(row);
            if (item.endTimestamp > 0) panel.AddPlace(32).AddCountdown().Show(item.endTimestamp);
        }
        else if (wanted != null)
        {
            TellWanted();
            AddGoods(item.shopGoods);
        }
        else
        {
            panel.AddTitle(item.useName
                ? $"shop.item.name.{item.name}" : texts.Describe(item.shopGoods[0].itemName, item.shopGoods[0].amount));
            panel.AddBody($"shopPopup.note.{item.shopSection}");
            if (item.useName) AddGoods(item.shopGoods);
        }
        AddPrice(item);
        if (wanted != null) AddWayTo(SectionOf(wanted), ButtonKind.Quiet);
    }

    /// <summary>The player lacks gems. If there is a package that brings enough, it is right here.</summary>
    public void OfferGems(HardCurrencyShopItem? package, long missing)
    {
        Begin();
        texts.SetLocaleData(LocaleDataKeys.MissingGems, missing);
        panel.AddPicture("ShopGems3", 132);
        panel.AddTitle("shopPopup.poor.title");
        panel.AddBody("shopPopup.poor.body");
        if (package != null)
        {
            AddGoods(package.shopGoods);
            AddPrice(package);
        }
        AddWayTo(ShopSection.HardCurrency, package == null ? ButtonKind.Go : ButtonKind.Quiet);
    }

    /// <summary>Says what the player lacks when no package brings enough of it, and leads to the shop.</summary>
    public void TellWanted(Wanted wanted)
    {
        Begin();
        panel.AddPicture(wanted.currency == CurrencyType.Gems ? "ShopGems3" : "ShopChips3", 132);
        TellWanted();
        AddWayTo(SectionOf(wanted), ButtonKind.Go);
    }

    static string SectionOf(Wanted wanted) => wanted.currency == CurrencyType.Gems ? ShopSection.HardCurrency : ShopSection.SoftCurrency;

    void TellWanted()
    {
        panel.AddTitle("outOfFunds.title");
        panel.AddBody("outOfFunds.body");
    }

    void AddWayTo(string section, ButtonKind kind) => panel.AddButton($"shopPopup.all.{section}", kind).OnClick(() =>
    {
        Leave();
        events.Enqueue(new RequestShopWithSectionAction(section));
    });

    /// <param name="isLate">It is paid, and arrives later.</param>
    public void TellFailure(bool isLate)
    {
        Begin();
        isPaid = isLate;
        var text = isLate ? "shopPopup.late" : "shopPopup.error";
        panel.AddPicture(isLate ? "Clock" : "Info", 72);
        panel.AddTitle(text + ".title");
        panel.AddBody(text + ".body");
        var (help, ok) = panel.AddChoice("shopPopup.error.help", "shopPopup.error.button");
        help.OnClick(() => events.Enqueue(new RequestHelpAction(HelpSection.ShopError)));
        ok.OnClick(() => Leave());
    }

    /// <summary>What was bought flies to the player's counters.</summary>
    public async Task Celebrate(IEnumerable<Reward> goods)
    {
        if (picture is { } from && !canvas.IsDestroyed) await earnings.Value.Collect(from, goods, pictures.Of);
    }

    /// <summary>Something is being bought, so the popup can't be closed.</summary>
    public bool IsBusy { get; private set; }

    /// <param name="showsBalance">Where the screen below doesn't.</param>
    public void SetBusy(bool showsBalance)
    {
        IsBusy = true;
        buy?.SetBusy();
        panel.Named("Close")?.Hidden();
        if (showsBalance) earnings.Value.Hold();
    }

    void Begin()
    {
        panel.DestroyChildren();
        (picture, buy, IsBusy, isPaid) = (null, null, false, false);
        panel.AddCloseButton().OnClick(() => Leave());
    }

    public void Leave(string reason = AbortPurchaseReason.PopupClosedAction)
    {
        if (isPaid) popup.Close();
        else events.Enqueue(new AbortPurchaseAction(reason));
    }

    void AddGoods(IEnumerable<ShopPurchasableGoods> goods)
    {
        var line = panel.AddLine();
        line.Attach<FixedSize>().Height = 40;
        foreach (var good in goods)
        {
            var pill = line.Add("Good").FitPill().Size(100, 40);
            pill.AddText(texts.DescribeWithSprite(good.itemName, good.amount), Look.OnTab);
        }
    }

    void AddPrice(ShopItem item) => buy = panel.AddButton(texts.DescribePrice(item), ButtonKind.Gold).OnClick(() => Buy(item));

    public void Buy(ShopItem item) =>
        events.Enqueue(item is HardCurrencyShopItem forMoney
            ? new ShopHardCurrencyPurchaseAction(forMoney) : new ShopSoftCurrencyPurchaseAction());
}

/// <summary>Shows what there is to say. If the player can't pay what was asked here, that is the next thing.</summary>
sealed class OpenPurchasePopupCommand(
    PurchasePopupView view, Popup popup, ShopService shop, IEnumerable<IGemsOffer> offers, SocialNotificationService challenges,
    ITrackingService tracking)
    : ICommand<OpenPopupAction>, ICommand<SoftCurrencyPurchaseNotEnoughFundsAction>, ICommand<OutOfFundsAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        challenges.BlockChallenges();
        Show(state, "shop_purchase_error");
    }

    public void Execute(AppState state, SoftCurrencyPurchaseNotEnoughFundsAction action) => Show(state, "shop_purchase");
    public void Execute(AppState state, OutOfFundsAction action) => Show(state, "shop_purchase");

    void Show(AppState state, string place)
    {
        switch (state.lastShopError)
        {
            case PurchaseError.NotEnoughFunds:
                var own = state.PendingShopItem is { } dear
                    ? offers.Select(offer => offer.Find(dear)).FirstOrDefault(found => found != null) : null;
                TrackLack(own?.Place ?? place, CurrencyType.Gems);
                OfferGems(state, own?.Section);
                break;
            case PurchaseError.None when state.PendingShopItem is { shopGoods.Count: > 0 } item:
                Track(state.wanted);
                view.Ask(item, state.wanted);
                if (state.isPurchaseDecided) view.Buy(item);
                break;
            case PurchaseError.None when state.wanted != null:
                Track(state.wanted);
                view.TellWanted(state.wanted);
                break;
            case PurchaseError.None:
                Log.Warn("There is nothing to buy");
                popup.Close();
                break;
            default:
                view.TellFailure(isLate: state.lastShopError == PurchaseError.PaymentPending);
                break;
        }

        void Track(Wanted? wanted)
        {
            if (wanted != null) TrackLack(wanted.place ?? state.currentScene, wanted.currency);
        }
    }

    void TrackLack(string? place, string currency) =>
        tracking.Track("Open_Out_Of_Currency", 1, new() { ["open_from"] = place, ["currency"] = currency });

    /// <summary>The smallest package that makes the pending thing affordable, unless there is one just for it.</summary>
    void OfferGems(AppState state, string? section)
    {
        var price = state.pendingShopItems?.OfType<SoftCurrencyShopItem>().Sum(item => item.price) ?? 0;
        var missing = Math.Max(1, price - state.hardCurrencyBalance);
        var own = shop.shopConfig.hardCurrencyShopItems.Find(item => item.shopSection == section && item.priceString != null);
        shop.paymentSource = PaymentTrackingData.OutOfFunds;
        view.OfferGems(own ?? shop.FindGems(missing), missing);
    }
}

/// <summary>Finds the package of gems for a player who can't pay for a feature's thing. Each feature binds its own.</summary>
interface IGemsOffer
{
    /// <returns>
    /// The section of the package, if there is one just for this, and the place as our figures call it. Null: it is something else.
    /// </returns>
    (string? Section, string Place)? Find(ShopItem wanted);
}

sealed class PurchasePopupClosedReducer : IReducer<ClosePopupAction>
{
    public AppState Reduce(AppState state, ClosePopupAction action) =>
        state with { lastShopError = PurchaseError.None, wanted = null, isPurchaseDecided = false };
}

/// <summary>Lets invitations to a match appear again after the popup, but not while the player plays or is about to.</summary>
sealed class AllowChallengesAfterPurchaseCommand(SocialNotificationService challenges) : ICommand<ClosePopupAction>
{
    public void Execute(AppState state, ClosePopupAction action)
    {
        if (LinkScenes.All.Contains(state.currentScene)) challenges.AllowChallengesInScene();
    }
}

sealed class BuyForGemsCommand(PurchasePopupView view, Popup popup, ShopService shop, PurchaseDoneCommand done)
    : ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action)
    {
        if (state.PendingShopItem is SoftCurrencyShopItem item) Buy(state, item, action.consume).Forget();
        else Log.Warn("What is to be bought for gems costs none");
    }

    async Task Buy(AppState state, SoftCurrencyShopItem item, bool consume)
    {
        view.SetBusy(showsBalance: state.currentScene != SceneNames.Shop);
        switch (await shop.Buy([item], consume))
        {
            case PurchaseEnd.Done: await done.End(state); break;
            case PurchaseEnd.Failed: view.TellFailure(isLate: false); break;
            case PurchaseEnd.Late: popup.Close(); break;
        }
    }
}

/// <summary>Blocks the popup until the store has sold, or has refused.</summary>
sealed class HoldPurchasePopupCommand(PurchasePopupView view) : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action) =>
        view.SetBusy(showsBalance: state.currentScene != SceneNames.Shop);
}

/// <summary>Shows what the player got. If the shop lies below the popup, it does that itself.</summary>
sealed class PurchaseDoneCommand(PurchasePopupView view, Popup popup, UpdateInboxProcess inbox, IEventStreamDispatcher events)
    : ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        if (action.isAwaited && view.IsBusy) End(state).Forget();
    }

    public async Task End(AppState state)
    {
        if (state.currentScene != SceneNames.Shop)
        {
            inbox.Execute().Forget();
            await view.Celebrate(state.PendingShopItem?.shopGoods.Select(good => new Reward(good.itemName, good.amount)) ?? []);
        }
        popup.Close();
        if (state.wanted is { then: { } next }) events.Enqueue(next);
    }
}

/// <summary>Tells what became of the payment that was begun here.</summary>
sealed class PurchaseFailedCommand(PurchasePopupView view) : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<PurchaseLateAction>
{
    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action)
    {
        if (view.IsBusy && !action.isBought) view.TellFailure(isLate: false);
    }

    public void Execute(AppState state, PurchaseLateAction action)
    {
        if (view.IsBusy && action.isPaid) view.TellFailure(isLate: true);
    }
}

sealed class AbortPurchaseCommand(PurchasePopupView view) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsBusy) view.Leave(AbortPurchaseReason.BackButtonAction);
    }
}

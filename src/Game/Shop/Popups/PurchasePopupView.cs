namespace GinRummy.Game;

/// <summary>One dialog after another: what is for sale, what was bought, or why it couldn't be bought.</summary>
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

    /// <summary>The popup says that the player has paid, so closing it doesn't count as a cancelled purchase.</summary>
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

    /// <param name="wanted">What the player has run out of. The package brings it, or gems to buy it with.</param>
    public void Ask(ShopItem item, Wanted? wanted = null)
    {
        Begin();
        var url = item.isShopOffer ? styles.PictureOf(item) : item.iconId ?? pictures.Find(item.shopGoods[0].itemName);
        picture = panel.AddPicture("Reward_Bundle", 150);
        var good = item.isShopOffer ? null : item.shopGoods[0].itemName;
        picture.Show(pictures.Load(string.IsNullOrEmpty(url) ? "Reward_Bundle.png" : url, good)).Forget();
        if (item.isShopOffer)
        {
            panel.AddTitle($"shop.offer.title.{item.name}");
            if (DailyGoods.Of(item, shop.dailyPresents) is { } days)
            {
                panel.AddBody("shop.offer.daily");
                panel.AddPlace(60).Add("Days").Size(DaysWidth, 52).AddDays(days, DaysWidth, texts);
            }
            else foreach (var row in styles.RowsOf(item)) AddGoods(row, item);
            if (item.endTimestamp > 0)
                panel.AddPlace(32).AddCountdown().Show(item.endTimestamp).Finished.AddListener(() => buy?.Interactable = false);
        }
        else if (wanted != null)
        {
            TellWanted();
            if (!IsDirect(item, wanted)) panel.AddBody("outOfFunds.gems");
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
        if (wanted != null) AddWayTo(IsDirect(item, wanted) ? SectionOf(wanted) : ShopSection.HardCurrency, ButtonKind.Quiet);
        panel.WriteOnce(texts);
    }

    /// <summary>Tells the player that they are short of gems, and offers a package that brings enough, if there is one.</summary>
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
        panel.WriteOnce(texts);
    }

    /// <summary>Says what the player is short of when no package brings enough of it, and leads to the shop.</summary>
    public void TellWanted(Wanted wanted)
    {
        Begin();
        panel.AddPicture(wanted.currency == CurrencyType.Gems ? "ShopGems3" : "ShopChips3", 132);
        TellWanted();
        AddWayTo(SectionOf(wanted), ButtonKind.Go);
        panel.WriteOnce(texts);
    }

    /// <summary>Whether the package brings what the player is short of. Otherwise it brings the gems to buy that with.</summary>
    static bool IsDirect(ShopItem item, Wanted wanted) => item.AmountOf(wanted.currency) != null;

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

    /// <summary>Says why nothing was bought, or that what was paid for arrives later.</summary>
    public void TellFailure(PurchaseError error)
    {
        Begin();
        isPaid = error == PurchaseError.PaymentPending;
        var text = error switch
        {
            PurchaseError.PaymentPending => "shopPopup.late",
            // The server has refused it, so nothing was paid. For real money only the store knows that.
            PurchaseError.SoftCurrencyPurchaseFailure => "shopPopup.refused",
            _ => "shopPopup.error",
        };
        panel.AddPicture(isPaid ? "Clock" : "Info", 72);
        panel.AddTitle(text + ".title");
        panel.AddBody(text + ".body");
        var (help, ok) = panel.AddChoice("shopPopup.error.help", "shopPopup.error.button");
        help.OnClick(() => events.Enqueue(new RequestHelpAction(HelpSection.ShopError)));
        ok.OnClick(() => Leave());
    }

    /// <summary>What was bought flies to the player's counters.</summary>
    public async Task Celebrate(ShopItem item)
    {
        if (picture is { } from && !canvas.IsDestroyed) await earnings.Value.CollectBought(from, item, pictures.Of);
    }

    /// <summary>What the popup offers, if anything.</summary>
    public ShopItem? Item { get; private set; }

    /// <summary>Something is being bought, so the popup can't be closed.</summary>
    public bool IsBusy { get; private set; }

    /// <param name="showsBalance">Set if the screen below doesn't show it.</param>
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
        (picture, buy, Item, IsBusy, isPaid) = (null, null, null, false, false);
        panel.AddCloseButton().OnClick(() => Leave());
    }

    public void Leave(string reason = AbortPurchaseReason.PopupClosedAction)
    {
        if (isPaid) popup.Close();
        else events.Enqueue(new AbortPurchaseAction(reason));
    }

    /// <param name="offer">The offer whose style may have pictures for the goods.</param>
    void AddGoods(IEnumerable<ShopPurchasableGoods> goods, ShopItem? offer = null)
    {
        var line = panel.AddLine();
        line.Attach<FixedSize>().Height = 40;
        foreach (var good in goods)
        {
            var pill = line.Add("Good").FitPill().Size(100, 40);
            var icon = styles.IconOf(good, offer);
            if (icon != null)
            {
                var place = pill.Add("Icon");
                place.Attach<FixedSize>().Width = 30;
                place.Add<Image>("Picture").Size(26, 26).At(Corner.Left).Show(assets.Get<Picture>(icon)).Forget();
            }
            pill.AddText(icon == null ? texts.DescribeWithSprite(good.itemName, good.amount)
                : texts.Describe(good.itemName, good.amount, isShort: true), Look.OnTab);
        }
    }

    /// <summary>The buy button only works after a moment, since an offer may come up by itself while the player is tapping.</summary>
    void AddPrice(ShopItem item)
    {
        Item = item;
        buy = panel.AddButton(texts.DescribePrice(item), ButtonKind.Gold).OnClick(() => Buy(item));
        buy.Object.Rest();
    }

    public void Buy(ShopItem item) =>
        events.Enqueue(item is HardCurrencyShopItem forMoney
            ? new ShopHardCurrencyPurchaseAction(forMoney) : new ShopSoftCurrencyPurchaseAction([(SoftCurrencyShopItem)item]));
}

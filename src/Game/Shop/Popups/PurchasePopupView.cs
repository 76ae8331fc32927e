namespace GinRummy.Game;

/// <summary>One dialog after another: what is for sale, what was bought, or why it couldn't be bought.</summary>
sealed class PurchasePopupView
{
    const float DaysWidth = 380, RowHeight = 40, RowGap = 8;

    /// <summary>How wide the goods of a row can be. That is a little more than the row has, so the gaps become smaller.</summary>
    const float MostWidth = 392;

    /// <summary>How many rows of goods fit on the screen with everything else.</summary>
    const int MostRows = 5;

    readonly SceneObject canvas;
    readonly Popup popup;
    readonly IEventStreamDispatcher events;
    readonly LocalizationService texts;
    readonly RewardPictures pictures;
    readonly StyleService styles;
    readonly ShopService shop;
    readonly InventoryService inventory;
    readonly Lazy<Earnings> earnings;
    SceneObject panel;
    Image? picture;
    Button? buy;

    public PurchasePopupView(
        SceneObject canvas, Popup popup, IEventStreamDispatcher events, LocalizationService texts, RewardPictures pictures,
        StyleService styles, ShopService shop, InventoryService inventory)
    {
        (this.canvas, this.popup, this.events, this.texts, this.pictures, this.styles, this.shop, this.inventory) =
            (canvas, popup, events, texts, pictures, styles, shop, inventory);
        canvas.Attach<InvitationPause>();
        panel = canvas.AddDialog();
        earnings = new(() => Earnings.Over(canvas));
    }

    public PurchaseTopic Topic { get; private set; } = new();

    /// <summary>What the popup offers, if anything.</summary>
    public ShopItem? Item => Topic.item;

    /// <summary>The shop is open below the popup, and shows by itself what the player gets, because it lists it.</summary>
    public bool IsShownBelow(AppState state) => state.currentScene == SceneNames.Shop && Item is not { displayInShop: false };

    /// <summary>The player has it, and is reading that.</summary>
    public bool IsBought { get; private set; }

    public void Show(AppState state, PurchaseTopic topic)
    {
        Topic = topic;
        (picture, buy) = (null, null);
        popup.IsBusy = IsBought = false;
        if (earnings.IsValueCreated) earnings.Value.Release();
        panel.DestroyChildren();
        panel.Interactable = true;
        panel.AddCloseButton().OnClick(() => Leave());
        texts.SetLocaleData(LocaleDataKeys.OutOfFundsEntry, topic.lack?.wish.entry);
        if (topic.error is { } error) Tell(error);
        else if (topic.lack is { } lack) Tell(lack);
        else Ask(Item!, state);
        panel.WriteOnce(texts);
    }

    void Ask(ShopItem item, AppState state)
    {
        texts.Describe(item);
        texts.DescribeBox(item.shopGoods[0].itemName, state.rewardsInfo ?? []);
        AddPicture(item);
        if ((item.isShopOffer ? styles.HighlightOf(item) : item.amountIconUrl) is { } second && canvas.Stage.Pictures.Has(second))
            picture!.Object.Add<Image>("Highlight").Size(96, 96).At(Corner.Bottom, 112, 0).Show(second);
        if (item.isShopOffer)
        {
            panel.AddTitle("shop.offer.title");
            if (DailyGoods.Of(item, shop.DailyPresents) is { } days)
            {
                panel.AddBody("shop.offer.daily");
                panel.AddPlace(DailyGoodsTexts.Height + 8).Add("Days").Size(DaysWidth, DailyGoodsTexts.Height)
                    .AddDays(days, days.IconIn(pictures), DaysWidth, texts);
                AddRows([.. days.Others.Chunk(3)], item);
            }
            else AddRows([.. styles.RowsOf(item)], item);
            if (SuitcaseUtil.IsSuitcase(item.shopGoods[0].itemName)) panel.AddBody("shopPopup.box");
        }
        else
        {
            panel.AddTitle(texts.NameOf(item));
            var note = $"shopPopup.note.{item.shopSection}";
            if (texts.HasContent(note)) panel.AddBody(note);
            else if (SuitcaseUtil.IsSuitcase(item.shopGoods[0].itemName)) panel.AddBody("shopPopup.box");
            if (item.useName) AddRows([[.. item.shopGoods]], null);
        }
        if (item.autoConsumeItems.Length > 0) panel.AddBody("shopPopup.atOnce");
        if (state.booster?.isUnlocked == false && SellsBoosters) panel.AddBody("shopPopup.boosters.locked");
        if (item is { isShopOffer: true, endTimestamp: > 0 and var end })
            panel.AddPlace(32).AddCountdown("shop.purchase.popup.countdown").Show(end).Finished
                .AddListener(() => buy?.Interactable = false);
        AddPrice();
    }

    public bool SellsBoosters => Item?.shopGoods.Exists(good =>
        inventory.GetParameter(inventory.GetItem(good.itemName), ItemProperties.Feature, "") == "booster") == true;

    /// <summary>Lists goods row by row. If there are too many, the list scrolls, and half a row shows that there are more.</summary>
    /// <param name="offer">The offer whose style may have pictures for the goods.</param>
    void AddRows(ShopPurchasableGoods[][] rows, ShopItem? offer)
    {
        SceneObject[] lines = [.. rows.SelectMany(row => AddGoods(row, offer))];
        if (lines.Length <= MostRows) return;
        var list = panel.AddPlace((MostRows - 0.5f) * (RowHeight + RowGap)).AddScroll(RowGap).Fill();
        foreach (var line in lines) line.MoveTo(list.Content, keepWorldPlace: false);
    }

    /// <summary>Says what the player is short of, offers what brings enough of it, and leads to all the shop has of it.</summary>
    void Tell(Lack lack)
    {
        var (currency, item) = (lack.wish.currency, Item);
        // Tickets can be missing as well.
        var section = currency switch
        {
            CurrencyType.Gems => ShopSection.HardCurrency,
            CurrencyType.Chips => ShopSection.SoftCurrency,
            _ => lack.wish.sections.FirstOrDefault(),
        };
        texts.Describe(lack, item);
        var style = item == null ? null : styles.GetOutOfFundsPopupStyle(item);
        if (item != null) AddPicture(item, style?.mainImage);
        else panel.AddPicture(currency switch
        {
            CurrencyType.Gems => "ShopGems3",
            CurrencyType.Chips => "ShopChips3",
            _ => pictures.Of(currency),
        }, 132);
        panel.AddTitle("outOfFunds.title");
        panel.AddBody("outOfFunds.body");
        if (item != null)
        {
            if (!lack.isCovered) panel.AddBody("outOfFunds.part");
            else if (item.AmountOf(currency) == null) panel.AddBody("outOfFunds.gems");
            AddRows(style?.RowsOf(item.shopGoods) ?? [[.. item.shopGoods]], null);
            AddPrice();
        }
        var all = Array.Find([$"shopPopup.all.{section}", $"shop.sectionName.{section}"], texts.HasContent);
        if (section == null || all == null) panel.AddButton("shopPopup.error.button").OnClick(() => Leave());
        else panel.AddButton(all, item == null ? ButtonKind.Go : ButtonKind.Quiet).OnClick(() =>
        {
            events.Enqueue(new RequestShopWithSectionAction(section));
            Leave();
        });
    }

    /// <summary>Says why nothing was bought.</summary>
    void Tell(PurchaseError error)
    {
        // If the server has refused it, nothing was paid. For real money only the store knows that.
        var text = error == PurchaseError.SoftCurrencyPurchaseFailure ? "shopPopup.refused" : "shopPopup.error";
        if (shop.shopConfig.GetShopItem(Topic.product) is { } item) texts.Describe(item);
        panel.AddPicture("Info", 72);
        panel.AddTitle(text + ".title");
        panel.AddBody(text + ".body");
        var (help, ok) = panel.AddChoice("shopPopup.error.help", "shopPopup.error.button");
        help.OnClick(() =>
        {
            events.Enqueue(new RequestHelpAction(HelpSection.ShopError));
            Leave();
        });
        ok.OnClick(() => Leave());
    }

    /// <summary>What was bought flies to the player's counters.</summary>
    public async Task Celebrate()
    {
        if (picture is { } from && !canvas.IsLeft)
            await earnings.Value.CollectBought(from, Item!, pictures.Of, Topic.lack == null ? null : FlightOf);
    }

    AnimationStyle? FlightOf(string good) =>
        styles.GetOutOfFundsPopupStyle(Item!)?.shopGoods.Find(style => style.name == good)?.Flight;

    /// <summary>Says what the player has bought.</summary>
    public void TellBought()
    {
        (IsBought, buy) = (true, null);
        popup.IsBusy = false;
        texts.Describe(Item!);
        panel.DestroyChildren();
        panel.Interactable = true;
        panel.AddCloseButton().OnClick(popup.Close);
        AddPicture(Item!);
        panel.AddTitle("shopPopup.bought.title");
        if (Item!.shopGoods is [var only]) panel.AddBody(texts.Describe(only.itemName, only.amount));
        else AddRows([.. Item.shopGoods.Chunk(2)], Item.isShopOffer ? Item : null);
        if (Item.autoConsumeItems.Length > 0) panel.AddBody(shop.IsUnused(Item) ? "shop.bought.unused" : "shop.bought.atOnce");
        panel.AddButton("shopPopup.bought.button").OnClick(popup.Close);
        panel.WriteOnce(texts);
        panel.AskAgain();
    }

    /// <param name="showsBalance">Set if the screen below doesn't show it.</param>
    public void SetBusy(bool showsBalance)
    {
        popup.IsBusy = true;
        buy?.SetBusy();
        panel.Interactable = false;
        panel.Named("Close")?.Hidden();
        if (showsBalance) earnings.Value.Hold();
    }

    /// <summary>Closes the popup. If the player has already bought something, that doesn't count as a cancelled purchase.</summary>
    public void Leave(string reason = AbortPurchaseReason.PopupClosedAction)
    {
        if (IsBought) popup.Close();
        else events.Enqueue(new AbortPurchaseAction(reason, Topic.lack is { } lack ? lack.wish.item : Item, popup));
    }

    /// <param name="chosen">The picture that the server's styles name for this place.</param>
    void AddPicture(ShopItem item, string? chosen = null)
    {
        var first = item.shopGoods[0].itemName;
        var name = pictures.Of(first, chosen ?? (item.isShopOffer ? styles.PictureOf(item) : item.iconId));
        picture = panel.AddPicture(name, 150);
        pictures.Show(picture, name, item.isShopOffer || chosen != null ? null : first);
    }

    /// <summary>Things side by side. Those that don't fit go on in further lines.</summary>
    List<SceneObject> AddGoods(ShopPurchasableGoods[] goods, ShopItem? offer)
    {
        var text = Topic.lack == null ? "shopPopup.special.content" : "outOfFunds.popup.row.item";
        List<SceneObject> lines = [AddLine()];
        foreach (var good in goods)
        {
            var pill = lines[^1].Add("Good").FitPill().Size(100, 40);
            var icon = styles.IconOf(good, offer);
            if (icon != null)
            {
                var place = pill.Add("Icon");
                place.Attach<FixedSize>().Width = 30;
                place.Add<Image>("Picture").Size(26, 26).At(Corner.Left).Show($"{icon}|{pictures.IconOf(good.itemName)}");
            }
            pill.AddText(icon == null ? texts.DescribeWithSprite(good.itemName, good.amount, text)
                : texts.Describe(good.itemName, good.amount, text), Look.OnTab);
            if (lines[^1].Children.Count == 1 || Layouts.Measure(lines[^1], Axis.Horizontal).Preferred <= MostWidth) continue;
            lines.Add(AddLine());
            pill.MoveTo(lines[^1], keepWorldPlace: false);
        }
        return lines;

        SceneObject AddLine()
        {
            var line = panel.AddLine();
            line.Attach<FixedSize>().Height = RowHeight;
            return line;
        }
    }

    /// <summary>The buy button only works after a moment, since an offer may come up by itself while the player is tapping.</summary>
    void AddPrice()
    {
        buy = panel.AddButton(texts.DescribePrice(Item!, styles.PriceSignOf(Item!)), ButtonKind.Gold).OnClick(Buy);
        buy.Object.IgnoreTaps();
    }

    public void Buy() => events.Enqueue(Item is HardCurrencyShopItem forMoney
        ? new ShopHardCurrencyPurchaseAction(forMoney) { source = Topic.source }
        : new ShopSoftCurrencyPurchaseAction([(SoftCurrencyShopItem)Item!]));
}

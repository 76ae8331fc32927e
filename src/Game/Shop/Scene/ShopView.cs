namespace GinRummy.Game;

sealed class ShopView
{
    /// <summary>The space between the top bar and the section that the shop scrolls to, as a fraction of the view's height.</summary>
    const float Breath = 0.015f;

    readonly SceneObject canvas;
    readonly ListView<ShopRow> list;
    readonly ShopContent content;
    readonly Lazy<Earnings> earnings;
    readonly ShopService shop;
    readonly StyleService styles;
    readonly RewardPictures pictures;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;

    /// <summary>Keeps the player from touching anything while something is being bought.</summary>
    readonly TouchBlocker blocker;

    public ShopView(
        SceneObject canvas, ShopContent content, Lazy<Earnings> earnings, ShopService shop, StyleService styles, RewardPictures pictures,
        LocalizationService texts, ShopAssets assets, IPopupService popups, IEventStreamDispatcher events)
    {
        (this.canvas, this.content, this.earnings, this.shop, this.styles, this.pictures, this.texts, this.events) =
            (canvas, content, earnings, shop, styles, pictures, texts, events);
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<ShopRow>(row => row.kind switch
        {
            ShopRowKind.Header => new ShopHeaderRow(this, popups, texts),
            ShopRowKind.Offer => new ShopOfferRow(this, shop, styles, texts, assets),
            ShopRowKind.Subscriptions => new ShopSubscriptionRow(this, styles, texts, assets),
            _ => new ShopTilesRow(this, styles, texts, assets),
        }, ShopTile.Height, gap: 14, before: 8, after: 20).Fill(0, 76, 0, BottomNavigationView.Height);
        blocker = canvas.Add<TouchBlocker>("Blocker").Hidden();
        blocker.Object.Attach<WholeWindow>();
        blocker.Object.Lift = 300;
    }

    /// <summary>What lies between the bars.</summary>
    public SceneObject List => list.Object;

    /// <summary>Nothing is shown yet.</summary>
    public bool IsEmpty => list.Items.Count == 0;

    public bool IsLeft => canvas.IsLeft;

    /// <summary>A new catalogue has arrived, but hasn't been shown yet.</summary>
    public bool IsOutdated { get; set; }

    /// <summary>Fills the list. What the player is looking at stays in place, even if an offer above it has gone.</summary>
    public void Fill()
    {
        IsOutdated = false;
        var rows = content.Rows();
        var seen = list.Rows.Select(row => (row.Item, Place: -row.Object.Position.Y / list.ViewLength)).ToList();
        list.Show(rows, none: "shop.empty", "Icon_shop");
        if (list.IsMoving) return;
        foreach (var (item, place) in seen)
            if (rows.FindIndex(item.IsLike) is >= 0 and var index)
            {
                list.JumpTo(index, place);
                return;
            }
    }

    /// <summary>Scrolls to a section; "" is the top. If it doesn't exist, the shop stays where it is.</summary>
    public Task ScrollTo(ShopFocusedSectionData place)
    {
        var rows = list.Items.ToList();
        var index = place.section == "" ? 0 : place.scrollToLastEntry
            ? rows.FindLastIndex(row => row.section == place.section) : rows.FindIndex(row => row.section == place.section);
        if (index >= 0) return list.GlideTo(index, place.scrollTime, Breath);
        Log.Warn($"Section {place.section} does not exist");
        return Task.CompletedTask;
    }

    /// <summary>Scrolls up through the shop, to show first-time visitors how much there is. A touch stops it.</summary>
    /// <param name="end">The section that the player came for; null: the first one.</param>
    public async Task ShowAround(string? end)
    {
        var tour = canvas.Add<InvitationPause>("Tour");
        list.JumpTo(list.Items.Count - 1);
        await list.GlideTo(Math.Max(0, list.Items.ToList().FindIndex(row => row.section == end)), 1.4f, Breath);
        tour.Hidden();
    }

    public bool IsFirst(ShopRow row) => row == list.Items.First(other => other.kind == row.kind);

    /// <summary>The player has tapped a tile.</summary>
    public void Choose(ShopTileModel tile)
    {
        // While something flies, the shop may still show what it no longer sells, or old prices. Presents can be taken.
        if (IsHeld || IsBusy && tile.bonus == null) return;
        if (tile.bonus != null) Take(tile);
        else if (tile.subscription != null) events.Enqueue(new StartSubscriptionPurchaseAction(tile.subscription.id, isRenewal: false));
        else Buy(tile.item!);
    }

    /// <summary>Says what can be in a free box.</summary>
    public void Explain(ShopTileModel tile)
    {
        if (!IsHeld) events.Enqueue(new BoxInfoRequestedAction(tile.bonus!.Box!));
    }

    void Take(ShopTileModel tile)
    {
        if (tile.isLocked) events.Enqueue(new StartSubscriptionPurchaseAction(null, isRenewal: false));
        else if (tile is { isAvailable: true, bonus.Box: { } box })
            events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.ActivityBonusReward, [box]) { present = tile.id });
        else if (tile.isAvailable)
        {
            Hold(tile.id);
            events.Enqueue(new ClaimActivityBonusAction(tile.id));
        }
    }

    void Buy(ShopItem item)
    {
        if (item.priceString == null)
        {
            Log.Warn($"No price for item {item.externalId}");
            // The store may be back by now.
            shop.UpdatePackages().Forget();
            events.Enqueue(new ShowGenericErrorAction(AppError.NoShopLogin));
            return;
        }
        events.Enqueue(new ShopPurchaseRequestedAction(item));
    }

    public bool IsHeld => blocker.Object.Active;

    /// <summary>Whether the player is buying or collecting something, or still sees it fly.</summary>
    public bool IsBusy => IsHeld || Tiles.Any(tile => tile.isLeaving);

    /// <summary>Blocks the shop until the server has given the player what they are buying or collecting.</summary>
    public void Hold(string id)
    {
        blocker.Hidden(false);
        earnings.Value.Hold();
        if (Tiles.FirstOrDefault(tile => tile.id == id) is not { } tile) return;
        tile.inProgress = true;
        Refresh(tile);
    }

    /// <summary>
    /// Unblocks the shop after a purchase, and shows the catalogue that is new since. Without one, whatever is no longer for sale, for
    /// instance because the player now has a part of it, stays in its place, but can't be bought.
    /// </summary>
    public void Release()
    {
        blocker.Hidden();
        // The counters go on waiting for what still flies to them.
        if (!Tiles.Any(tile => tile.isLeaving)) earnings.Value.Release();
        if (IsOutdated && !IsLeft) Fill();
        foreach (var tile in Tiles)
        {
            var isGone = tile.isAvailable && tile.item is { } item && shop.IsDeprecated(item.externalId);
            if (!isGone && !tile.inProgress) continue;
            tile.isAvailable &= !isGone;
            tile.inProgress = false;
            Refresh(tile);
        }
    }

    /// <summary>
    /// Shows the purchase flying to where the player keeps it. Then unblocks the shop, unless the next purchase is already under way.
    /// </summary>
    public async Task ShowPurchase(string productId)
    {
        // The player may have bought the last one, but sees it in its place until there is something new.
        IsOutdated &= HasNews();
        if (Tiles.FirstOrDefault(tile => tile.id == productId) is { item: { } item } tile)
        {
            var kept = item.KeptGoods.Select(good => good.itemName).ToArray();
            tile.isOwned = kept.Length > 0;
            // A bundle may bring what another tile sells.
            foreach (var other in Tiles)
                if (other.item is { shopGoods: [var only] } && kept.Contains(only.itemName)) other.isOwned = true;
            var first = item.shopGoods[0].itemName;
            texts.Describe(item);
            // Some goods are used elsewhere in the game. A message says where, since nothing can be seen here.
            if (texts.HasContent($"shop.bought.{first}")) canvas.Tell(texts.Say($"shop.bought.{first}"));
            else if (item.autoConsumeItems.Length > 0)
                canvas.Tell(texts.Say(shop.IsUnused(item) ? "shop.bought.unused" : "shop.bought.atOnce"));
            if (item.Box is { } box) events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, [box]));
            else await Empty(tile, from => earnings.Value.CollectBought(from, item, pictures.Of));
        }
        ReleaseAfter(productId);
    }

    /// <summary>
    /// Shows a present flying to where the player keeps it. Its tile then counts down to the next one. If it comes late, the player may be
    /// buying something by then.
    /// </summary>
    public async Task ShowTaken(string type, IEnumerable<Reward> goods, long nextTs)
    {
        if (Tiles.FirstOrDefault(tile => tile.id == type) is { } tile)
        {
            (tile.isAvailable, tile.endTs) = (false, nextTs);
            // Players see what is in a box while they open it.
            if (tile.bonus!.Box != null) Refresh(tile);
            else await Empty(tile,
                from => earnings.Value.Collect(from, goods, pictures.Of, good => styles.GetPresentAnimation(type, good)));
        }
        ReleaseAfter(type);
    }

    /// <summary>Whether the catalogue has something that the player doesn't see here, or at another price, or until another day.</summary>
    bool HasNews() => content.Rows().SelectMany(row => row.tiles).Any(tile => !Tiles.Any(shown =>
        (shown.id, shown.item?.priceString, shown.item?.endTimestamp) == (tile.id, tile.item?.priceString, tile.item?.endTimestamp)));

    void ReleaseAfter(string id)
    {
        if (!Tiles.Any(other => other.inProgress && other.id != id)) Release();
    }

    /// <summary>Updates which presents can be collected.</summary>
    public void Update(ActivityBonusService bonuses)
    {
        foreach (var tile in Tiles.Where(tile => tile.bonus != null && !tile.inProgress))
        {
            tile.isAvailable = bonuses.IsAvailable(tile.id);
            Refresh(tile);
        }
    }

    /// <summary>
    /// Lets what the player has got fly out of its tile, which keeps its colours until then. The player can go on meanwhile.
    /// </summary>
    async Task Empty(ShopTileModel tile, Func<IPlaced, Task> collect)
    {
        (tile.inProgress, tile.isLeaving) = (false, true);
        blocker.Hidden(!Tiles.Any(other => other.inProgress));
        Refresh(tile);
        if (!canvas.IsLeft && Find(tile)?.PictureOf(tile) is { } from) await collect(from);
        tile.isLeaving = false;
        Refresh(tile);
    }

    IEnumerable<ShopTileModel> Tiles => list.Items.SelectMany(row => row.tiles);

    IShopRow? Find(ShopTileModel tile) => list.Rows.FirstOrDefault(row => row.Item.tiles.Contains(tile)) as IShopRow;

    void Refresh(ShopTileModel tile)
    {
        if (!canvas.IsLeft) Find(tile)?.Refresh();
    }
}

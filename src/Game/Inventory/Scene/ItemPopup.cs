namespace GinRummy.Game;

/// <summary>Shows one thing at large, and offers what can be done with it. The screen that opened it does that.</summary>
sealed class ItemPopup : PopupScreen<ItemPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowItemCommand>()
        .AddCommand<BackButtonAction, CloseItemCommand>();
}

/// <param name="button">The text of what the player can do; null: nothing.</param>
/// <param name="note">What the player should know about the thing now, such as how to get it.</param>
/// <param name="category">Where the thing belongs, if the screen behind the popup doesn't say so.</param>
sealed record ItemOffer(string note, string? button = null, bool isEnabled = true, string? category = null);

sealed class ItemPopupView(SceneObject canvas, InventoryService inventory, IAssetManager assets, LocalizationService texts,
    DateTimeProvider clock, IEventStreamDispatcher events)
{
    readonly SceneObject panel = canvas.AddDialog();
    readonly double opened = clock.TimestampNow.TotalMilliseconds;
    UserInventoryItem? item;
    long highResLoadingTime = -1;

    long TimeInPopup => (long)(clock.TimestampNow.TotalMilliseconds - opened);

    public void Show(UserInventoryItem thing, ItemOffer offer, bool hasShopItem)
    {
        item = thing;
        // Its upper edge leaves room for the cross in the corner.
        var light = panel.AddPlace(234).Add<Image>("Panel").Show(Look.Field).Fill(0, 8, 0, 0).Object;
        var size =
            thing.IsBooster || thing.type is InventoryItemType.Avatar or InventoryItemType.AvatarFrame ? 170 : 200;
        var picture = light.Add("Picture").Size(320, size).Attach(new ItemPicture(inventory, assets) { IsLarge = true });
        picture.Loaded.AddListener(() => highResLoadingTime = TimeInPopup);
        picture.Show(thing);
        if (thing is { IsTemporary: true, amount: > 0 }) light.AddRibbon("inventory.item.temp.label", Tone.Information);
        // A thing may have a longer name here than on its tile.
        var name = $"inventory.selectItemPopup.name.{thing.name}";
        panel.AddTitle(texts.HasContent(name) ? name : $"inventory.tile.name.{thing.name}");
        if (offer.category != null) panel.AddText("inventory.category.name", Look.Note);
        // Some things have a text of their own, others share one for their kind.
        var about = "inventory.selectItemPopup.description.";
        if (Array.Find([about + thing.name, about + thing.type], texts.HasContent) is { } key) panel.AddBody(texts.Say(key));
        if (offer.note != "") panel.AddText(offer.note, Look.OnTab).Colour = Look.Gold;
        if (thing is { expireTs: > 0, amount: > 0 })
            panel.AddPlace(32).AddCountdown("inventory.temporaryItem.countdown").Show(thing.expireTs).RanOut.AddListener(Leave);
        if (offer.button != null)
        {
            var button = panel.AddButton(offer.button).OnClick(() => events.Enqueue(
                new ConfirmInventorySelectionAction(thing.name, thing.amount, hasShopItem, TimeInPopup, highResLoadingTime)));
            button.Interactable = offer.isEnabled;
        }
        panel.AddCloseButton().OnClick(Leave);
        panel.WriteOnce(texts);
    }

    public void Leave()
    {
        if (item != null)
            events.Enqueue(new CloseInventorySelectionAction(item.name, item.amount > 0, TimeInPopup, highResLoadingTime));
    }
}

sealed class CloseItemCommand(ItemPopupView view) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online) view.Leave();
    }
}

sealed class ShowItemCommand(ItemPopupView view, InventoryService inventory, ShopService shop, SpecialEventsService specialEvents,
    LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var preview = state.selectedInventoryItem!;
        // A thing on a profile may be somebody else's. The note is about whether the player has one.
        var item = preview.isPreview ? inventory.GetItem(preview.item.name) ?? preview.item : preview.item;
        var offer = shop.shopConfig.GetVisibleShopItem(item.name);
        var locked = (state.features ?? []).FindAll(feature => feature.level > (state.currentUserXpData?.currentXpLevel ?? 0));
        view.Show(preview.item, Offer(preview,
            new(item, inventory.IsLocked(item, locked, out var feature) ? feature : null, offer)), offer != null);
    }

    ItemOffer Offer(InventoryItemPreview preview, ItemCell cell)
    {
        texts.SetLocaleData(LocaleDataKeys.HasOpenTower, specialEvents.GetSpecialEventsInProgress().Any());
        texts.Describe(preview, cell);
        var note = texts.DescribeState(cell);
        var info = texts.Say("inventory.selectItemPopup.info") is { Length: > 0 } own ? own : note;
        if (preview.isPreview)
            return new(note, preview.allowGoToInventory ? "inventory.do.toInventory" : null,
                category: cell.item.clientConfig.GetValueOrDefault(ItemProperties.Category));
        if (cell.lockedBy != null) return new(info);
        if (cell.item.IsActive) return new(note);
        return SelectionBehaviour.Of(cell.item, cell.item.amount) switch
        {
            SelectionBehaviour.Select when cell.item.amount > 0 => new("", "inventory.do.select"),
            SelectionBehaviour.ToShop when cell.offer != null => new(info, "inventory.do.toShop"),
            SelectionBehaviour.ToTable => new(note, "inventory.do.toTable"),
            SelectionBehaviour.Consume when cell.item.amount > 0 => new(info, "inventory.do.consume"),
            SelectionBehaviour.ToSpecialEvent =>
                new(note, "inventory.do.toSpecialEvent", isEnabled: specialEvents.FindWay(cell.item) != null),
            _ => new(cell.item.amount > 0 ? note : info),
        };
    }
}

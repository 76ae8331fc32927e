using SkiaSharp;

namespace GinRummy.Game;

interface IShopRow
{
    /// <summary>Updates the tiles after one of them has changed.</summary>
    void Refresh();

    /// <summary>Where a bought item flies from.</summary>
    IPlaced? PictureOf(ShopTileModel tile);
}

/// <summary>The title of a section. The first one also leads to an explanation of the shop.</summary>
sealed class ShopHeaderRow(ShopView view, IPopupService popups, LocalizationService texts) : Row<ShopRow>
{
    Label title = null!, note = null!;
    Button info = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 52);
        title = Object.AddText("", Look.Heading, Corner.Left).Size(ShopTilesRow.Width, 28).At(Corner.Top, 0, -6);
        note = Object.AddText("", Look.Note, Corner.Left).Size(ShopTilesRow.Width, 18).At(Corner.Top, 0, -34);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        info = Object.Add("Shelf").Size(ShopTilesRow.Width, 52).AddIconButton("Info").Size(46, 46).At(Corner.Right)
            .OnClick(() => popups.Show(PopupNames.ShopInfo));
    }

    public override bool Accepts(ShopRow row) => row.kind == ShopRowKind.Header;

    protected override void Show(ShopRow row)
    {
        title.Text = texts.Say($"shop.sectionName.{row.section}");
        note.Text = texts.Say($"shop.sectionNote.{row.section}");
        info.Hidden(!view.IsFirst(row));
    }
}

/// <summary>Up to three things side by side. Fewer have the whole width, too.</summary>
sealed class ShopTilesRow(ShopView view, StyleService styles, LocalizationService texts, ShopAssets assets) : Row<ShopRow>, IShopRow
{
    public const float Width = 500;
    const float Gap = 13;

    readonly ShopTile[] tiles = new ShopTile[3];
    SceneObject shelf = null!;

    protected override void Created()
    {
        shelf = Object.Add("Shelf");
        for (var i = 0; i < tiles.Length; i++) tiles[i] = shelf.Add("Tile").Attach(new ShopTile(view, styles, texts, assets));
    }

    public override bool Accepts(ShopRow row) => row.kind == ShopRowKind.Tiles;

    protected override void Show(ShopRow row)
    {
        var height = row.tiles.Max(ShopTile.HeightOf);
        this.Size(Object.Width, height);
        shelf.Size(Width, height);
        var leavesRoom = row.tiles.Any(ShopTile.HasBonus);
        var width = (Width + Gap) / row.tiles.Length - Gap;
        for (var i = 0; i < tiles.Length; i++)
            tiles[i].At(Corner.Left, i * (width + Gap)).Show(row.tiles.ElementAtOrDefault(i), width, height, leavesRoom);
        var size = tiles.Min(tile => tile.TitleSize);
        foreach (var tile in tiles) tile.TitleSize = size;
    }

    public void Refresh() => ShowAgain();

    public IPlaced? PictureOf(ShopTileModel tile) => Array.Find(tiles, one => one.Model == tile)?.Picture;
}

/// <summary>Subscriptions side by side: the active one, or those that can be bought. One alone has the whole width.</summary>
sealed class ShopSubscriptionRow(ShopView view, StyleService styles, LocalizationService texts, ShopAssets assets)
    : Row<ShopRow>, IShopRow
{
    const float Height = 150, TileWidth = 243;

    readonly SubscriptionTile[] tiles = new SubscriptionTile[2];

    protected override void Created()
    {
        this.Size(Object.Width, Height);
        var shelf = Object.Add("Shelf").Size(ShopTilesRow.Width, Height);
        for (var i = 0; i < tiles.Length; i++)
            tiles[i] = new(shelf.Add("Tile").Size(TileWidth, Height).At(i == 0 ? Corner.Left : Corner.Right), view, assets);
    }

    public override bool Accepts(ShopRow row) => row.kind == ShopRowKind.Subscriptions;

    protected override void Show(ShopRow row)
    {
        for (var i = 0; i < tiles.Length; i++) tiles[i].Show(row.tiles.ElementAtOrDefault(i), row.tiles.Length == 1, styles, texts, assets);
    }

    public void Refresh() => ShowAgain();

    public IPlaced? PictureOf(ShopTileModel tile) => null;

    sealed class SubscriptionTile
    {
        /// <summary>The colours of each tier.</summary>
        static readonly Dictionary<string, Picture> Panels = new()
        {
            ["copper"] = Of("#6B4236", "#3C2331"), ["silver"] = Of("#44587F", "#26365C"), ["gold"] = Of("#7B5B22", "#47311B"),
        };

        readonly SceneObject node;
        readonly Label title, note;
        readonly Image panel, icon;
        readonly TemplatePlace template;
        readonly PriceTag price;
        readonly Countdown left;
        ShopTileModel? model;

        public SubscriptionTile(SceneObject node, ShopView view, ShopAssets assets)
        {
            this.node = node;
            var button = node.Attach<Button>();
            panel = node.Add<Image>("Face").Fill();
            var face = button.Face = panel.Object;
            button.WithFeedback().OnClick(() => view.Choose(model!));
            template = face.Add("Own panel").Fill().Attach(new TemplatePlace(assets.FindTemplate));
            icon = face.AddPicture("Vip", 66).At(Corner.TopLeft, 14, -14);
            title = face.AddText("", Look.Heading, Corner.Left).Fill(92, 14, 12, 106);
            note = face.AddText("", Look.Note, Corner.TopLeft).Fill(92, 43, 12, 60);
            title.Fit = new(SingleLine: true, Shrinks: true);
            price = new(face);
            left = face.AddCountdown().At(Corner.Bottom, 0, 18);
        }

        static Picture Of(string light, string dark) =>
            Shapes.Panel(24, SKColor.Parse(light), SKColor.Parse(dark), edge: Look.Gold.WithAlpha(70));

        public void Show(ShopTileModel? tile, bool isAlone, StyleService styles, LocalizationService texts, ShopAssets assets)
        {
            model = tile;
            node.Active = tile != null;
            if (tile == null) return;
            node.Size(isAlone ? ShopTilesRow.Width : TileWidth, Height);
            var style = styles.GetSubscriptionItemStyle(tile.item?.style);
            panel.Show(Panels.GetValueOrDefault(style?.tier ?? "", Look.Offer));
            template.Show(isAlone ? style?.prefab_single : style?.prefab_multiple);
            assets.Show(icon, $"{style?.popup_icon}|Vip").Forget();
            texts.Describe(tile.subscription, tile.item);
            var name = $"shop.item.name.{tile.subscription!.id}";
            title.Text = texts.Say(texts.HasContent(name) ? name : "shop.subscription.title");
            note.Text = texts.Say(
                tile.isActive ? "shop.subscription.active" : isAlone ? "shop.subscription.infoText" : "shop.subscription.note");
            node.Opacity = tile.isAvailable || tile.isActive ? 1 : 0.5f;
            price.Show(tile, texts);
            price.Object.Active = !tile.isActive;
            left.Key = tile.countdown;
            left.Show(tile.isActive ? tile.endTs : null);
        }
    }
}

/// <summary>An offer has a row of its own.</summary>
sealed class ShopOfferRow(ShopView view, ShopService shop, StyleService styles, LocalizationService texts, ShopAssets assets)
    : Row<ShopRow>, IShopRow
{
    ShopOfferPanel panel = null!;

    protected override void Created()
    {
        this.Size(Object.Width, ShopOfferPanel.Height + 8);
        panel = new(Object, ShopTilesRow.Width, assets, () => view.Choose(Item.tiles[0]));
    }

    public override bool Accepts(ShopRow row) => row.kind == ShopRowKind.Offer;

    protected override void Show(ShopRow row) => panel.Show(row.tiles[0], shop, styles, texts, assets);

    public void Refresh() => ShowAgain();

    public IPlaced? PictureOf(ShopTileModel tile) => panel.Picture;
}

/// <summary>An offer with all that is in it.</summary>
sealed class ShopOfferPanel
{
    public const float Height = 178;

    readonly SceneObject panel, days;
    readonly TemplatePlace template;
    readonly Label title, goods, badge;
    readonly PriceTag price;
    readonly Countdown ends;

    public ShopOfferPanel(SceneObject parent, float width, ShopAssets assets, System.Action buy)
    {
        panel = parent.Add<Image>("Panel").Show(Look.Offer).Size(width, Height).At(Corner.Bottom).Object;
        template = panel.Add("Own panel").Fill().Attach(new TemplatePlace(assets.FindOfferTemplate));
        Picture = panel.Add<Image>("Picture").Size(148, 148).At(Corner.Left, 14);
        days = panel.Add("Days").Size(width - 192, DailyGoodsTexts.Height).At(Corner.TopLeft, 176, -46);
        title = panel.AddText("", Look.Heading, Corner.Left).Fill(176, 16, 16, 132);
        goods = panel.AddText("", Look.OnTab, Corner.TopLeft).Fill(176, 52, 16, 66);
        title.Fit = new(SingleLine: true, Shrinks: true);
        goods.Fit = new(Shrinks: true);
        var button = panel.Add<Button>("Buy").Size(132, 48).At(Corner.BottomLeft, 176, 14);
        button.Face = button.Object.Add("Face").Fill();
        button.WithFeedback().OnClick(buy);
        price = new(button.Face, fills: true);
        ends = panel.AddCountdown().At(Corner.BottomRight, -16, 22);
        ends.Finished.AddListener(() => (panel.Interactable, panel.Opacity) = (false, 0.5f));
        badge = panel.AddRibbon("");
    }

    public Image Picture { get; }

    /// <summary>The texts that say what it is called, and what each thing in it is.</summary>
    public string TitleKey { get; init; } = "shop.offer.title";
    public string GoodKey { get; init; } = "shop.offer.good.amount";

    public void Show(ShopTileModel tile, ShopService shop, StyleService styles, LocalizationService texts, ShopAssets assets)
    {
        var item = tile.item!;
        template.Show(styles.GetShopOfferTemplateStyle(item.style));
        assets.Show(Picture, styles.PictureOf(item)).Forget();
        texts.Describe(item);
        title.SetText(texts.Say(TitleKey));
        badge.Text = texts.DescribeBonus(item);
        badge.Object.Parent!.Active = badge.Text != "";
        days.DestroyChildren();
        var byDay = DailyGoods.Of(item, shop.DailyPresents);
        // If there are other things in the package, a text has room for them.
        if (byDay is { Others: [] }) days.AddDays(byDay, assets.IconOf(byDay), days.Width, texts);
        goods.Text = byDay is { Others: [] } ? "" : texts.DescribeGoods(item, byDay, styles, GoodKey);
        price.Show(tile, texts, styles.PriceSignOf(item));
        panel.Interactable = tile.IsLit;
        panel.Opacity = tile.IsLit ? 1 : 0.5f;
        ends.Key = tile.countdown;
        ends.Show(tile.endTs);
    }
}

namespace GinRummy.Game;

/// <summary>A thing on the shelf: its picture, how much of it, and what it costs.</summary>
sealed class ShopTile(ShopView view, StyleService styles, LocalizationService texts, ShopAssets assets) : Component
{
    public const float Width = 158, Height = 196;

    Label amount = null!, count = null!, ribbon = null!, bonus = null!;
    Image amountIcon = null!, vip = null!;
    PriceTag price = null!;
    Countdown back = null!, ends = null!;

    public ShopTileModel? Model { get; private set; }
    public Image Picture { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(Width, Height);
        var button = Object.Attach<Button>();
        var face = button.Face = Object.AddPanel("Face").Fill();
        Picture = face.Add<Image>("Picture").Size(96, 92).At(Corner.Top, 0, -20);
        amount = face.AddText("", Look.OnTab).Along(Edge.Bottom, 26, 58, margin: 8);
        amount.Fit = new(SingleLine: true, Shrinks: true);
        amountIcon = face.Add<Image>("Amount icon").Size(34, 34).At(Corner.TopLeft, 100, -76);
        count = face.Add("Count").FitPill().Size(60, 26).At(Corner.Top, 0, -88).AddText("", Look.OnPill);
        vip = face.Add<Image>("Vip").Show("Vip").Size(34, 34).At(Corner.TopLeft, 8, -34);
        bonus = face.Add("Bonus").FitPill().Size(60, 26).At(Corner.TopRight, -8, -8).AddText("", Look.OnPill);
        price = new(face);
        back = face.AddCountdown().At(Corner.Bottom, 0, 14);
        ends = face.AddCountdown().At(Corner.Top, 0, -82);
        ribbon = face.AddRibbon("", Tone.Alert);
        ribbon.Object.Parent!.At(Corner.TopLeft, -5, 10);
        button.WithFeedback().OnClick(() => view.Choose(Model!));
    }

    public void Show(ShopTileModel? tile)
    {
        Model = tile;
        Object.Active = tile != null;
        if (tile == null) return;
        var goods = tile.item?.shopGoods.Select(good => new Reward(good.itemName, good.amount)).ToList() ?? tile.bonus!.rewards;
        var picture = tile.item?.iconId ?? styles.GetItemStyle(tile.id)?.goods.FirstOrDefault()?.icon;
        if (!string.IsNullOrEmpty(picture)) assets.Show(Picture, picture).Forget();
        amount.Text = goods is [var good, ..] ? texts.Describe(good.name, good.amount, isShort: true) : "";
        var isNamed = tile.item is { useName: true };
        Write(count, isNamed ? amount.Text : "");
        if (isNamed) amount.Text = texts.Say($"shop.item.name.{tile.item!.name}");
        // A smaller picture leaves room for the amount above the name.
        _ = isNamed ? Picture.Size(82, 78).At(Corner.Top, 0, -14) : Picture.Size(96, 92).At(Corner.Top, 0, -20);
        amountIcon.Hidden(string.IsNullOrEmpty(tile.item?.amountIconUrl));
        if (tile.item?.amountIconUrl is { Length: > 0 } icon) assets.Show(amountIcon, icon).Forget();
        vip.Hidden(tile.item?.isVip != true && tile.id != ActivityBonusTypes.Subscription);
        Write(ribbon, tile.item?.promotionTag is { Length: > 0 } tag ? texts.Say($"shop.promotionTag.{tag}") : "");
        Write(bonus, tile.item is { } item ? texts.DescribeBonus(item) : "");
        var isWaiting = tile.bonus != null && !tile.isAvailable && !tile.isLocked;
        price.Show(tile, texts);
        price.Object.Active = !isWaiting;
        back.Show(isWaiting ? tile.endTs : null);
        ends.Show(tile.item != null ? tile.endTs : null);
        Object.Interactable = tile.isAvailable || tile.isLocked;
        face.Opacity = Object.Interactable || isWaiting ? 1 : 0.5f;

        static void Write(Label label, string text)
        {
            label.Text = text;
            label.Object.Parent!.Active = text != "";
        }
    }

    SceneObject face => Object.Child("Face")!;
}

/// <summary>What something costs, if anything.</summary>
sealed class PriceTag
{
    readonly Image back, foot;
    readonly Label text;
    readonly Spinner spinner;

    public PriceTag(SceneObject parent, bool fills = false)
    {
        Object = parent.Add("Price");
        if (fills) Object.Fill();
        else Object.Along(Edge.Bottom, 46, 8, margin: 8);
        foot = Object.Add<Image>("Foot").Fill(0, 4, 0, 0);
        back = Object.Add<Image>("Back").Fill(0, 0, 0, 4);
        text = Object.AddText("", Look.OnButton with { Size = 20 }).Fill(8, 2, 8, 6);
        text.Fit = new(SingleLine: true, Shrinks: true);
        spinner = Object.Add<Spinner>("Busy").Size(28, 28).At(0, 2).Hidden();
        spinner.Colour = SkiaSharp.SKColors.White;
    }

    public SceneObject Object { get; }

    public void Show(ShopTileModel tile, LocalizationService texts)
    {
        var kind = tile.isLocked ? ButtonKind.Gem : tile.item == null ? ButtonKind.Go : ButtonKind.Gold;
        back.Show(kind.Face);
        foot.Show(kind.Foot);
        text.Text =
            tile.isLocked ? texts.Say("shop.vipOnly")
            : !tile.isAvailable && tile.subscription == null ? texts.Say("shop.soldOut")
            : tile.item == null ? texts.Say("shop.free")
            : texts.DescribePrice(tile.item);
        text.Hidden(tile.inProgress);
        spinner.Hidden(!tile.inProgress);
    }
}

namespace GinRummy.Game;

/// <summary>An item in the shop: its picture, the amount, and the price.</summary>
sealed class ShopTile(ShopView view, StyleService styles, LocalizationService texts, ShopAssets assets) : Component
{
    /// <summary>The height of most tiles. A name, or the time until a sale ends, adds a line.</summary>
    public const float Height = 216;

    const float PictureWidth = 120, PictureHeight = 104, PictureBelowBonus = 90, Top = 20, Margin = 8;
    const float Foot = 58, TitleHeight = 26, NoteHeight = 20, NoteGap = 5, TimeHeight = 38, IconSize = 24;

    Label title = null!, note = null!, ribbon = null!, bonus = null!;
    Image amountIcon = null!, vip = null!;
    TemplatePlace template = null!;
    PriceTag price = null!;
    Button button = null!, info = null!;
    Countdown back = null!, ends = null!;

    public ShopTileModel? Model { get; private set; }
    public Image Picture { get; private set; } = null!;

    public static float HeightOf(ShopTileModel tile) =>
        Height + (IsNamed(tile) ? NoteGap + NoteHeight : 0) + (IsLimited(tile) ? TimeHeight : 0);

    /// <summary>Whether the tile says in its upper corner how much more than usual it brings.</summary>
    public static bool HasBonus(ShopTileModel tile) => tile.item is { percentFree: > 0 } or { offerAmount: > 0 };

    static bool IsNamed(ShopTileModel tile) => tile.item is { useName: true };
    static bool IsLimited(ShopTileModel tile) => tile is { endTs: > 0 } and ({ item: not null } or { isLocked: true });

    protected override void Created()
    {
        button = Object.Attach<Button>();
        var face = button.Face = Object.AddPanel("Face").Fill();
        template = face.Add("Own tile").Fill().Attach(new TemplatePlace(assets.FindTemplate));
        Picture = face.Add<Image>("Picture");
        title = face.AddText("", Look.OnTab);
        note = face.AddText("", Look.Note);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        amountIcon = face.Add<Image>("Amount icon").Size(IconSize, IconSize);
        vip = face.Add<Image>("Vip").Show("Vip").Size(28, 28);
        ribbon = face.AddRibbon("", Tone.Alert);
        ribbon.Object.Parent!.At(Corner.TopLeft, -5, 10);
        // In front of the ribbon, which is long in some languages.
        bonus = face.Add("Bonus").FitPill().Size(60, 26).At(Corner.TopRight, -5, -8).AddText("", Look.OnPill with { Size = 15 });
        bonus.Object.Parent!.Get<Line>()!.Padding = new(8, 0);
        price = new(face);
        back = face.AddCountdown().At(Corner.Bottom, 0, 14);
        ends = face.AddCountdown().At(Corner.Bottom, 0, Foot + 2);
        ends.Finished.AddListener(() =>
        {
            // A tile that isn't needed any more still counts down.
            if (Model?.isLocked == true) ends.Show(null);
            else (button.Interactable, face.Opacity) = (false, 0.5f);
        });
        // While it can't be tapped, the tile counts down or fades, but keeps its colours.
        button.Feedback = () => this.PlaySound("tap");
        button.OnClick(() => view.Choose(Model!));
        info = Object.AddIconButton("Info").Size(44, 44).At(Corner.TopRight, 2, 2).OnClick(() => view.Explain(Model!));
    }

    /// <summary>How large the title can be. All titles of a row have the same size.</summary>
    public float TitleSize
    {
        get => Model == null ? Look.OnTab.Size
            : Look.OnTab.Size * Math.Min(1, (Object.Width - 2 * Margin) / title.Measure(Axis.Horizontal).Preferred);
        set => title.Style = Look.OnTab with { Size = value };
    }

    /// <param name="height">The height of the whole row.</param>
    /// <param name="leavesRoom">For the corners in which some tiles of the row have a bonus.</param>
    public void Show(ShopTileModel? tile, float width, float height, bool leavesRoom)
    {
        Model = tile;
        Object.Active = tile != null;
        if (tile == null) return;
        this.Size(width, height);
        var goods = tile.item?.shopGoods.Select(good => new Reward(good.itemName, good.amount)).ToList() ?? tile.bonus!.rewards;
        var first = goods.FirstOrDefault()?.name ?? "";
        var picture = tile.item?.iconId ?? styles.GetItemStyle(tile.id)?.goods.Find(good => good.name == first)?.icon;
        assets.Show(Picture, string.IsNullOrEmpty(picture) ? assets.PictureOf(first) : picture, first).Forget();
        if (tile.item is { } sold) texts.Describe(sold);
        else
            texts.SetLocaleData(
                (LocaleDataKeys.ShopItemName, tile.id), (LocaleDataKeys.ShopItemAmount, goods.FirstOrDefault()?.amount ?? 0));
        // Several things only have their pictures here, since their names don't fit.
        var amount = tile.item == null && texts.Say("shop.item.free.header") is { Length: > 0 } own ? own
            : goods is not [var only] ? string.Join(' ', goods.Select(good => RewardPictures.SignOf(good.name).Write()))
            : tile.item == null ? texts.Describe(only.name, only.amount, "shop.item.short") : texts.DescribeAmount(only);
        title.Style = Look.OnTab;
        title.Text = IsNamed(tile) ? texts.NameOf(tile.item!) : amount;
        note.Text = IsNamed(tile) ? amount : "";
        Write(ribbon, tile.item == null ? "" : texts.Say("shop.promotionTag"));
        Write(bonus, tile.item == null ? "" : texts.DescribeBonus(tile.item));
        template.Show(styles.GetItemStyle(tile.id)?.prefab);
        info.Hidden(tile.bonus?.Box == null);
        vip.Hidden(tile.item?.isVip != true && tile.id != ActivityBonusTypes.Subscription)
            .At(Corner.TopLeft, 5, ribbon.Object.Parent!.Active ? -42 : -7);
        _ = leavesRoom ? Picture.Size(PictureBelowBonus, PictureBelowBonus) : Picture.Size(PictureWidth, PictureHeight);
        Arrange(tile, height);
        var isWaiting = tile.bonus != null && !tile.IsLit && !tile.isLocked;
        price.Show(tile, texts);
        price.Object.Active = !isWaiting;
        back.Key = ends.Key = tile.countdown;
        back.Show(isWaiting ? tile.endTs : null);
        button.Interactable = tile.IsLit || tile.isLocked;
        face.Opacity = button.Interactable || isWaiting ? 1 : 0.5f;
        ends.Show(IsLimited(tile) ? tile.endTs : null);

        static void Write(Label label, string text)
        {
            label.Text = text;
            label.Object.Parent!.Active = text != "";
        }
    }

    /// <summary>Stacks the lines above the price. The picture is centred in the space that is left of the height.</summary>
    void Arrange(ShopTileModel tile, float height)
    {
        var y = Foot + (IsLimited(tile) ? TimeHeight : 0) + (IsNamed(tile) ? NoteGap : 0);
        var amount = IsNamed(tile) ? note : title;
        note.Along(Edge.Bottom, NoteHeight, y, Margin);
        if (IsNamed(tile)) y += NoteHeight;
        title.Along(Edge.Bottom, TitleHeight, y, Margin);
        Picture.At(Corner.Bottom, 0, y + TitleHeight + (height - Top - PictureHeight - y - TitleHeight) / 2);

        var icon = tile.item?.amountIconUrl;
        amountIcon.Hidden(string.IsNullOrEmpty(icon));
        amount.Object.Shift = new(string.IsNullOrEmpty(icon) ? 0 : IconSize / 2 + 2, 0);
        if (string.IsNullOrEmpty(icon)) return;
        assets.Show(amountIcon, icon, tile.item!.shopGoods[0].itemName).Forget();
        amountIcon.At(Corner.Bottom, -2 - amount.Measure(Axis.Horizontal).Preferred / 2, IsNamed(tile) ? y - NoteHeight - 2 : y + 1);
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
        text = Object.AddText().Fill(8, 2, 8, 6);
        text.Fit = new(SingleLine: true, Shrinks: true);
        spinner = Object.Add<Spinner>("Busy").Size(28, 28).At(0, 2).Hidden();
    }

    public SceneObject Object { get; }

    /// <param name="sign">The picture before the price, if it isn't the usual one.</param>
    public void Show(ShopTileModel tile, LocalizationService texts, string? sign = null)
    {
        var kind = tile.isLocked ? ButtonKind.Gem : tile.item == null ? ButtonKind.Go : ButtonKind.Gold;
        back.Show(kind.Face);
        foot.Show(kind.Foot);
        text.Style = kind.Letters with { Size = 20 };
        spinner.Colour = text.Style.Colour;
        text.Text =
            tile.isLocked ? texts.Say("shop.item.free.discount.locked")
            : tile.isOwned && !tile.IsLit && tile.subscription == null ? texts.Say("shop.soldOut")
            : tile.item == null ? texts.Say("shop.item.free.price")
            : texts.DescribePrice(tile.item, sign);
        text.Hidden(tile.inProgress);
        spinner.Hidden(!tile.inProgress);
    }
}

namespace GinRummy.Game;

/// <summary>The player as others see them: their face and frame, and their cards on their table.</summary>
sealed class LookRow(InventoryService inventory) : Row<InventoryCell, LookCell>
{
    public const float Height = 136;
    const float Card = 54;

    AvatarViewInterface player = null!;
    Image table = null!;
    readonly Image[] cards = new Image[3];

    protected override void Created()
    {
        this.Size(Object.Width, Height);
        var panel = Object.AddPanel("Look").Fill();
        player = panel.AddAvatar(96);
        player.Object.At(Corner.Left, 18);
        panel.AddText("inventory.look.title", Look.Heading, Corner.Left).Fill(130, 30, 190, 76).Fit = new(SingleLine: true, Shrinks: true);
        panel.AddText("inventory.look.note", Look.Note, Corner.TopLeft).Fill(130, 62, 196, 12).Fit = new(Shrinks: true);
        table = panel.Add<Image>("Table").Size(150, 100).At(Corner.Right, -18);
        for (var i = 0; i < cards.Length; i++)
            cards[i] = table.Object.Add<Image>("Card").Size(Card, Card * 140 / 96).At((i - 1) * 26, i == 1 ? 2 : -2).Turned((1 - i) * 12);
    }

    protected override void Show(LookCell cell)
    {
        player.Show(AvatarHelper.GetProfileUrls(inventory));
        Show(table, InventoryItemType.IngameBackground, "BackgroundFeltTile.png");
        foreach (var card in cards) Show(card, InventoryItemType.CardBack, "card-back.png");
    }

    void Show(Image image, string type, string none) =>
        image.Show($"{ItemProperties.PictureOf(inventory.GetActiveItem(type))}|{none}");
}

/// <summary>Keeps room for the tabs in the list.</summary>
sealed class TabsRow(float height) : Row<InventoryCell, TabsCell>
{
    protected override void Created() => this.Size(Object.Width, height);
    protected override void Show(TabsCell cell) { }
}

sealed class CategoryRow(LocalizationService texts) : Row<InventoryCell, CategoryCell>
{
    Label title = null!, progress = null!;

    protected override void Created()
    {
        this.Size(Object.Width, 40);
        title = Object.AddText("", Look.Heading, Corner.BottomLeft).Fill(4, 0, 130, 4);
        progress = Object.AddText("", Look.Number, Corner.BottomRight).Fill(300, 0, 4, 5);
        title.Fit = progress.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(CategoryCell cell)
    {
        texts.Describe(cell);
        title.Text = texts.Say("inventory.category.name");
        progress.Text = texts.Say("inventory.category.progress");
        progress.Colour = cell.owned == cell.all ? Look.Gold : Look.Quiet;
        progress.Hidden(cell.isUsedUp);
    }
}

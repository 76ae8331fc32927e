using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The tile of a thing that the player has, or could have.</summary>
sealed class ItemTile(InventoryService inventory, LocalizationService texts, IAssetManager assets, IEventStreamDispatcher events)
    : Row<InventoryCell, ItemCell>
{
    public const float Height = 184;

    static readonly Picture Chosen = Shapes.Panel(22, SKColor.Parse("#31477F"), SKColor.Parse("#22325B"), Look.Gold);

    static readonly SKColor Shade = SKColor.Parse("#8F97AA");

    Image panel = null!, sign = null!;
    ItemPicture picture = null!;
    Label name = null!, note = null!, ribbon = null!;
    Countdown left = null!;
    TemplatePlace shelf = null!;

    protected override void Created()
    {
        this.Size(Object.Width, Height);
        var button = Object.Attach<Button>();
        panel = Object.Add<Image>("Face").Fill();
        var face = button.Face = panel.Object;
        shelf = face.Add("Shelf").Fill().Attach(new TemplatePlace(assets));
        picture = face.Add("Picture").Size(114, 104).At(Corner.Top, 0, -16).Attach(new ItemPicture(inventory, assets));
        name = face.AddText("", Look.OnTab with { Size = 16 });
        note = face.AddText("", Look.Note).Along(Edge.Bottom, 18, 13, margin: 8);
        name.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        left = face.AddCountdown().At(Corner.Bottom, 0, 5);
        left.RanOut.AddListener(() => events.Enqueue(new LoanEndedAction()));
        sign = face.Add<Image>("Sign").Size(22, 22).At(Corner.TopRight, -9, -8);
        ribbon = face.AddRibbon("");
        ribbon.Object.Parent!.At(Corner.TopLeft, 0, 2);
        button.WithFeedback().OnClick(() => events.Enqueue(new SelectInventoryItemAction(Item.item)));
    }

    protected override void Show(ItemCell cell)
    {
        var (item, lockedBy, offer) = cell;
        var (isLent, isOwned) = (item.expireTs > 0 && item.amount > 0, item.amount > 0);
        picture.Show(item, item.inProgress);
        Object.Interactable = !item.inProgress;
        // What can neither be used nor bought lies in the shade.
        picture.Tint = isOwned || offer != null ? SKColors.White : Shade;
        panel.Show(item.IsActive ? Chosen : Look.Panel);
        // A countdown is higher than the note whose place it takes.
        picture.Size(114, isLent ? 94 : 104).At(Corner.Top, 0, isLent ? -14 : -16);
        name.Along(Edge.Bottom, 22, isLent ? 38 : 34, margin: 8);
        note.Text = texts.DescribeState(cell);
        name.Text = texts.Say("inventory.item.name") is { Length: > 0 } own ? own : texts.Say($"inventory.tile.name.{item.name}");
        note.Colour = item.IsActive ? Look.Gold : Look.Quiet;
        note.Hidden(isLent);
        left.Show(isLent ? item.expireTs : null);
        sign.Show(item.IsActive ? "Check" : "Lock").Hidden(lockedBy == null && !item.IsActive);
        ribbon.Text = texts.Say("inventory.new");
        ribbon.Object.Parent!.Active = item.IsNew();
        shelf.Show(item.clientConfig.GetValueOrDefault(ItemProperties.Prefab));
    }
}

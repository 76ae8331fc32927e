using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The boosters side by side. Other things can be added to the same row.</summary>
sealed class BoosterRow(IEventStreamDispatcher events, LocalizationService texts) : Component
{
    readonly List<BoosterSlot> slots = [];

    protected override void Created()
    {
        Object.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Center, SizesAlong = false, Gap = 12 });
    }

    public void Show(IReadOnlyList<BoosterData> boosters)
    {
        texts.SetLocaleData(LocaleDataKeys.AreBoostersFree, boosters.All(booster => booster.isFree));
        while (slots.Count < boosters.Count) slots.Add(Object.Add("Booster").Attach(new BoosterSlot(events, texts)));
        foreach (var (slot, booster) in slots.Zip(boosters)) slot.Show(booster);
    }

    /// <summary>Ends the selection: boosters that the player hasn't chosen disappear.</summary>
    public void Close()
    {
        foreach (var slot in slots) slot.Close();
    }
}

sealed class BoosterSlot(IEventStreamDispatcher events, LocalizationService texts) : Component
{
    static readonly Picture
        Plain = Shapes.Panel(20, Look.Deep.WithAlpha(150), edge: new(255, 255, 255, 46)),
        Chosen = Shapes.Panel(20, SKColor.Parse("#4B3A8C"), SKColor.Parse("#33206F"), Look.Gold);

    Button button = null!;
    Image panel = null!, picture = null!, sign = null!;
    Label note = null!, count = null!;
    Countdown left = null!;
    BoosterData booster = null!;

    protected override void Created()
    {
        button = this.Size(104, 88).Object.Attach<Button>().OnClick(() =>
        {
            events.Enqueue(new BoosterTriggeredAction(booster));
            // The second tap of a double tap would take it back.
            Object.IgnoreTaps(0.4f);
        });
        var face = button.Face = Object.Add("Face").Fill();
        panel = face.Add<Image>("Panel").Fill();
        picture = face.Add<Image>("Picture").Size(46, 46).At(Corner.Top, 0, -10);
        sign = face.Add<Image>("Sign").Size(20, 20).At(Corner.TopLeft, 10, -10);
        note = face.AddText("", Look.UnderPicture).Along(Edge.Bottom, 20, 8, margin: 9);
        note.Fit = new(SingleLine: true, Shrinks: true);
        left = face.AddCountdown().Size(80, 24).At(Corner.Bottom, 0, 5);
        // Three digits would cover the picture.
        count = face.AddText("", Look.OnBadge, Corner.Right).Size(28, 20).At(Corner.TopRight, -7, -10);
        count.Fit = new(SingleLine: true, Shrinks: true, Overflows: true);
        button.WithFeedback();
    }

    public void Show(BoosterData data)
    {
        booster = data;
        var isEmpty = data is { isLocked: false, isFree: false, item.amount: 0 };
        picture.Show($"{data.item.clientConfig.GetValueOrDefault(ItemProperties.IconUrl)}|BoostersGenericSmall");
        picture.Object.Opacity = data.isLocked || isEmpty && !data.isGift ? 0.5f : 1;
        panel.Show(data.isActive ? Chosen : Plain);
        sign.Show(data.isLocked ? "Lock" : isEmpty ? "Plus" : "Check").Hidden(!data.isLocked && !isEmpty && !data.isActive);
        count.Text = data.isLocked || data.isFree || isEmpty ? "" : $"{data.item.amount}";
        note.SetText(data switch
        {
            { isLocked: true } => "boosters.locked",
            { isFree: true } or { isGift: true } => "boosters.free",
            { item.amount: 0, shopItem: { } offer } => texts.DescribePrice(offer),
            { onlySaves: true } => "boosters.saves",
            _ => $"boosters.{data.item.name}",
        });
        note.Hidden(data.freeUntil > 0);
        left.Key = $"boosterSelect.timed.timer.{data.item.name}";
        left.Show(data.freeUntil);
        button.Interactable = !data.isLocked;
    }

    public void Close() => this.Hidden(booster is { isActive: false, isLocked: false }).Object.Interactable = false;
}

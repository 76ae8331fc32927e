using SkiaSharp;

namespace GinRummy.Game;

sealed class InboxView
{
    const float Head = 132;

    readonly SceneObject canvas;
    readonly LocalizationService texts;
    readonly DateTimeProvider clock;
    readonly IEventStreamDispatcher events;
    readonly IAssetManager assets;
    readonly ListView<Letter> list;
    readonly Label note;
    OpenLetter? open;

    public InboxView(
        SceneObject canvas, LocalizationService texts, DateTimeProvider clock, IEventStreamDispatcher events, IAssetManager assets)
    {
        (this.canvas, this.texts, this.clock, this.events, this.assets) = (canvas, texts, clock, events, assets);
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<Letter>(_ => new InboxRow(this, events), InboxRow.Height, before: 12, after: 16)
            .Fill(0, Head, 0, BottomNavigationView.Height);
        // The list scrolls behind the head.
        canvas.AddBar(Edge.Top, Head);
        var head = canvas.Add("Title").Size(InboxRow.Width - 8, 40).At(Corner.Top, 0, -84);
        head.AddText("inbox.title", Look.Title, Corner.Left).Fill();
        note = head.AddText("", Look.Note, Corner.Right).Fill();
    }

    /// <summary>The letter that the player is reading.</summary>
    public Letter? Opened => open?.Letter;

    public void Show(List<Letter> letters)
    {
        list.Show(letters, none: "inbox.none", "Inbox");
        note.SetText(letters.Exists(letter => !letter.isRead) ? "inbox.unread" : "");
    }

    /// <summary>Adds new letters and removes old ones. If the open letter is among those removed, it is closed.</summary>
    public void Update(List<Letter> letters)
    {
        list.Move(() => Show(letters));
        if (Opened is { } read && !letters.Exists(letter => letter.id == read.id)) Close();
    }

    public void Open(Letter letter)
    {
        Close();
        open = new(canvas, letter, TimeOf(letter), assets, events);
    }

    /// <summary>Does what the cross on the letter does.</summary>
    public void Leave() => open?.Leave();

    public void Close()
    {
        open?.Close();
        open = null;
    }

    public void Tell(string text) => canvas.Tell(text);

    /// <summary>When a letter arrived. For those of the last day the time of day is enough.</summary>
    public string TimeOf(Letter letter)
    {
        if (letter.deliveryTimestamp == 0) return "";
        var time = letter.deliveryTimestamp.ToDateTime();
        return texts.LocalizeTime(time, withDate: clock.Now - time > TimeSpan.FromDays(1));
    }
}

sealed class InboxRow(InboxView view, IEventStreamDispatcher events) : Row<Letter>
{
    public const float Width = 500, Height = 96;

    static readonly Picture Unread = Shapes.Panel(22, SKColor.Parse("#2D4573"), SKColor.Parse("#22365E"), Look.Gold.WithAlpha(120));

    Image face = null!, picture = null!;
    Label title = null!, subtitle = null!, time = null!;
    SceneObject dot = null!;

    protected override void Created()
    {
        this.Size(Object.Width, Height);
        var button = Object.Add<Button>("Message").Size(Width, Height).WithFeedback("card-flip")
            .OnClick(() => events.Enqueue(new AppInboxMessageClickedAction(Item)));
        face = button.Object.Add<Image>("Face").Fill();
        button.Face = face.Object;
        var content = face.Object;
        content.Add<Image>("Light").Show(Look.Light).Size(64, 64).At(Corner.Left, 16);
        picture = content.Add<Image>("Picture").Size(44, 44).At(Corner.Left, 26);
        title = content.AddText("", Look.OnTab, Corner.Left).Fill(96, 20, 20, 48);
        subtitle = content.AddText("", Look.Note, Corner.Left);
        title.Fit = subtitle.Fit = new(SingleLine: true, Shrinks: true);
        time = content.AddText("", Look.Note, Corner.Right);
        time.Fit = new(SingleLine: true, Shrinks: true);
        dot = content.Add<Image>("New").Show(Look.Badge).Size(14, 14).At(Corner.TopLeft, 66, -14).Object;
    }

    protected override void Show(Letter letter)
    {
        face.Show(letter.isRead ? Look.Panel : Unread);
        picture.Show($"{letter.image}|Letter");
        picture.Object.Opacity = letter.isRead ? 0.6f : 1;
        title.Text = letter.title;
        title.Colour = letter.isRead ? Look.Quiet : SKColors.White;
        subtitle.Text = letter.subtitle;
        time.Text = view.TimeOf(letter);
        // The longest dates take up to 190 units, and the text beside them has the rest.
        var width = Math.Min(time.PreferredWidth + 1, 190);
        time.Size(width, 26).At(Corner.BottomRight, -18, 22);
        subtitle.Fill(96, 48, width + 28, 22);
        dot.Active = !letter.isRead;
    }

    protected override void Leave()
    {
        Object.StopTweens();
        (Object.Opacity, Object.Shift) = (1, default);
    }
}

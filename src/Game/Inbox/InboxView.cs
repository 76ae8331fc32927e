using SkiaSharp;

namespace GinRummy.Game;

sealed class InboxView
{
    const float Head = 132;

    readonly SceneObject canvas;
    readonly LocalizationService texts;
    readonly DateTimeProvider clock;
    readonly IEventStreamDispatcher events;
    readonly ListView<AppInboxMessage> list;
    readonly Label note;
    InboxLetter? letter;

    public InboxView(SceneObject canvas, LocalizationService texts, DateTimeProvider clock, IEventStreamDispatcher events)
    {
        (this.canvas, this.texts, this.clock, this.events) = (canvas, texts, clock, events);
        canvas.AddBackdrop(Look.Night);
        list = canvas.AddList<AppInboxMessage>(_ => new InboxRow(this, events)).Fill(0, Head, 0, BottomNavigationView.Height);
        (list.UsualLength, list.Before, list.After) = (InboxRow.Height, 12, 16);
        // The list scrolls behind the head.
        canvas.AddBar(Edge.Top, Head);
        var head = canvas.Add("Title").Size(InboxRow.Width - 8, 40).At(Corner.Top, 0, -84);
        head.AddText("inbox.title", Look.Title, Corner.Left).Fill();
        note = head.AddText("", Look.Note, Corner.Right).Fill();
    }

    /// <summary>The message that the player is reading.</summary>
    public AppInboxMessage? Opened => letter?.Message;

    public void Show(List<AppInboxMessage> messages)
    {
        list.Show(messages, none: "inbox.none", "Inbox");
        note.SetText(messages.Exists(message => !message.isRead) ? "inbox.unread" : "");
    }

    /// <summary>Adds new messages and removes old ones. If the open message is among those removed, it is closed.</summary>
    public void Update(List<AppInboxMessage> messages)
    {
        list.Move(() => Show(messages));
        if (Opened is { } open && !messages.Exists(message => message.messageId == open.messageId)) Close();
    }

    public void Open(AppInboxMessage message)
    {
        Close();
        letter = new(canvas, message, TimeOf(message), events);
    }

    /// <summary>Does what the cross on the letter does.</summary>
    public void Leave() => letter?.Leave();

    public void Close()
    {
        letter?.Close();
        letter = null;
    }

    /// <summary>Keeps the letter open and busy until Release.</summary>
    public void Hold() => letter?.Hold();

    public void Release() => letter?.SetBusy(false);

    public void Tell(string text) => canvas.Tell(text);

    /// <summary>When a message arrived. For those of the last day the time of day is enough.</summary>
    public string TimeOf(AppInboxMessage message)
    {
        if (message.deliveryTimestamp == 0) return "";
        var time = message.deliveryTimestamp.ToDateTime();
        return texts.LocalizeTime(time, withDate: clock.Now - time > TimeSpan.FromDays(1));
    }
}

sealed class InboxRow(InboxView view, IEventStreamDispatcher events) : Row<AppInboxMessage>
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
        subtitle = content.AddText("", Look.Note, Corner.Left).Fill(96, 48, 168, 22);
        title.Fit = subtitle.Fit = new(SingleLine: true, Shrinks: true);
        time = content.AddText("", Look.Note, Corner.Right).Size(144, 26).At(Corner.BottomRight, -18, 22);
        time.Fit = new(SingleLine: true, Shrinks: true);
        dot = content.Add<Image>("New").Show(Look.Badge).Size(14, 14).At(Corner.TopLeft, 66, -14).Object;
    }

    protected override void Show(AppInboxMessage message)
    {
        face.Show(message.isRead ? Look.Panel : Unread);
        picture.Show(message.image ?? "Letter");
        picture.Object.Opacity = message.isRead ? 0.6f : 1;
        title.Text = message.title;
        title.Colour = message.isRead ? Look.Quiet : SKColors.White;
        subtitle.Text = message.subtitle;
        time.Text = view.TimeOf(message);
        dot.Active = !message.isRead;
    }

    protected override void Leave()
    {
        Object.StopTweens();
        (Object.Opacity, Object.Shift) = (1, default);
    }
}

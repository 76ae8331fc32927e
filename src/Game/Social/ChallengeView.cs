using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The two at a table that isn't laid yet: the friend, the rules, and what it costs.</summary>
sealed class ChallengeView
{
    static readonly Picture felt = Picture.Stretch(default, (canvas, size) =>
    {
        canvas.ClipRoundRect(new(SKRect.Create(size), 28), antialias: true);
        SKColor[] colours = [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")];
        using var paint = new SKPaint { Shader = SKShader.CreateRadialGradient(new(size.Width / 2, size.Height * 0.38f), size.Height * 0.8f, colours, [0, 0.55f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(paint);
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White.WithAlpha(30) };
        canvas.DrawOval(size.Width / 2, size.Height * 0.36f, size.Width * 0.42f, size.Height * 0.27f, line);
        canvas.DrawRoundRect(new(SKRect.Create(size), 28), line);
    });

    readonly AvatarViewInterface face;
    readonly Label name, rules;
    readonly OnlineSign sign;
    readonly Tabs<GameVariant> tabs;
    readonly Button challenge;
    readonly IEventStreamDispatcher events;
    BuddyUserProfile? friend;
    GameVariant[] modes = [];
    GameVariant mode;

    public ChallengeView(SceneObject canvas, IPopupService popups, IEventStreamDispatcher events)
    {
        this.events = events;
        canvas.AddBackdrop(Look.Night);
        var place = canvas.Add("Place").Fill(20, TopMenuBarView.Height + 16, 20, BottomNavigationView.Height + 16);
        place.Attach<SwipeReceiverComponent>().onSwipe.AddListener(way => Choose(Array.IndexOf(modes, mode) + (way == SwipeDirection.Left ? 1 : -1)));
        var table = place.Add<Image>("Table").Show(felt).Fill().Object;

        foreach (var (turn, x) in new[] { (16f, -118f), (-16f, 118f) })
            table.AddPicture("card-back", 88, 128).At(Corner.Top, x, -100).Turned(turn);
        face = table.AddAvatar(148);
        face.Object.At(Corner.Top, 0, -84);
        name = table.AddPlayersText("", Look.Title).Along(Edge.Top, 44, 248, margin: 24);
        name.Fit = new(SingleLine: true, Shrinks: true);
        sign = table.Add("Status").Size(140, 24).At(Corner.Top, 0, -294).Attach(new OnlineSign());
        table.AddIconButton("Info").Size(48, 48).At(Corner.TopRight, -14, -14).OnClick(() => popups.Show(PopupNames.ChallengeIntroduction));

        tabs = table.AddTabs<GameVariant>().Along(Edge.Bottom, 48, 212, margin: 24);
        tabs.Toggles.onToggleClick.AddListener(clicked => Choose(Array.IndexOf(modes, clicked)));
        rules = table.AddText("", Look.Body with { Colour = Look.QuietOnFelt }).Along(Edge.Bottom, 26, 172, margin: 24);
        rules.Fit = new(SingleLine: true, Shrinks: true);
        challenge = table.AddButton("challenge.button").Size(280, 68).At(Corner.Bottom, 0, 78).OnClick(() => events.Enqueue(new ChallengeRequestedAction(friend!, mode)));
        table.AddText("challenge.fee", Look.Body).Along(Edge.Bottom, 26, 34, margin: 24).Fit = new(SingleLine: true, Shrinks: true);
    }

    public void Show(BuddyUserProfile friend, string guest)
    {
        this.friend = friend;
        face.Show(friend.Pictures);
        if (friend.xp?.status?.level is > 0 and var level) face.ShowLevel(level);
        name.Text = friend.NameOr(guest);
        ShowStatus(friend.onlineStatus ?? BuddyOnlineStatus.Online);
    }

    public void ShowStatus(string status)
    {
        sign.Show(status);
        challenge.Interactable = status == BuddyOnlineStatus.Online;
    }

    public void SetModes(GameVariant[] all, GameVariant selected)
    {
        modes = all;
        foreach (var one in all) tabs.Add($"tableStakes.tab.{(string?)one}", one);
        ShowMode(selected);
    }

    public void ShowMode(GameVariant selected)
    {
        mode = selected;
        tabs.Select(selected);
        rules.SetText($"challenge.rules.{(string?)selected}");
    }

    void Choose(int index)
    {
        if (index < 0 || index >= modes.Length || modes[index] == mode) return;
        tabs.Stage.Sounds.Play("swipe");
        events.Enqueue(new ChallengeSetGameModeAction(modes[index]));
    }
}

/// <summary>Whether a friend is there: a light and a word.</summary>
sealed class OnlineSign : Component
{
    static readonly Picture light = Picture.Paint(12, 12, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White };
        canvas.DrawCircle(6, 6, 5, paint);
    });

    Image dot = null!;
    Label word = null!;

    protected override void Created()
    {
        var line = Object.Attach<Line>();
        (line.Direction, line.Alignment, line.Gap) = (Axis.Horizontal, Corner.Center, 6);
        var place = Object.Add("Place");
        place.Attach<FixedSize>().Width = 12;
        dot = place.Add<Image>("Light").Show(light).Size(12, 12);
        word = Object.AddText("", Look.Note);
        word.Fit = new(SingleLine: true);
    }

    public void Show(string? status)
    {
        var colour = status switch
        {
            BuddyOnlineStatus.Online => Tone.Go.Light,
            BuddyOnlineStatus.Busy => Look.Gold,
            _ => Tone.Quiet.Light,
        };
        dot.Tint = colour;
        word.SetText($"friends.status.{status ?? BuddyOnlineStatus.Offline}");
        word.Colour = status is BuddyOnlineStatus.Online or BuddyOnlineStatus.Busy ? colour : Look.Quiet;
    }
}

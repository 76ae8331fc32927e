using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The table before the match: the friend, the rules, and the stake.</summary>
sealed class ChallengeView
{
    /// <summary>The height of the area at the bottom of the table, with everything there is to choose.</summary>
    const float Words = 286;

    static readonly Picture Felt = Picture.Stretch(default, (canvas, size) =>
    {
        canvas.ClipRoundRect(new(SKRect.Create(size), 28), antialias: true);
        Look.FillWithFelt(canvas, new(size.Width / 2, size.Height * 0.38f), new(size.Height * 0.8f, size.Height * 0.8f));
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White.WithAlpha(30) };
        canvas.DrawOval(size.Width / 2, (size.Height - Words) / 2, size.Width * 0.42f, (size.Height - Words) * 0.42f, line);
        canvas.DrawRoundRect(new(SKRect.Create(size), 28), line);
    });

    readonly MatchingSeat seat;
    readonly Label rules, note;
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
        var room = canvas.Add("Place").Fill(20, TopMenuBarView.Height + 16, 20, BottomNavigationView.Height + 16);
        room.Attach<SwipeReceiverComponent>().onSwipe.AddListener(
            way => Choose(Array.IndexOf(modes, mode) + (way == SwipeDirection.Left ? 1 : -1)));
        var table = room.Add<Image>("Table").Show(Felt).Fill().Object;

        // The friend sits in the same place as on the next screen, which looks for the match.
        var place = table.Add("Friend").Fill(0, 0, 0, Words);
        seat = place.Add("Seat").Attach(new MatchingSeat(MatchingSeat.Above)).At(0, 14);
        sign = place.Add("Status").Size(140, 24).At(0, -158).Attach(new OnlineSign());
        table.AddIconButton("Info").Size(48, 48).At(Corner.TopRight, -14, -14).OnClick(() => popups.Show(PopupNames.ChallengeIntroduction));

        tabs = table.AddTabs<GameVariant>().Along(Edge.Bottom, 48, 212, margin: 24);
        tabs.Toggles.onToggleClick.AddListener(clicked => Choose(Array.IndexOf(modes, clicked)));
        rules = table.AddText("", Look.Body with { Colour = Look.QuietOnFelt }).Along(Edge.Bottom, 26, 172, margin: 24);
        rules.Fit = new(SingleLine: true, Shrinks: true);
        challenge = table.AddButton("challenge.button").Size(280, 68).At(Corner.Bottom, 0, 78)
            .OnClick(() => events.Enqueue(new ChallengeRequestedAction(friend!, mode)));
        note = table.AddText("challenge.fee", Look.Body).Along(Edge.Bottom, 26, 34, margin: 24);
        note.Fit = new(SingleLine: true, Shrinks: true);
    }

    public void Show(BuddyUserProfile friend, string name)
    {
        this.friend = friend;
        seat.Show(name, friend.Pictures);
        if (friend.xp?.status?.level is > 0 and var level) seat.ShowLevel(level);
        if (ItemProperties.PictureOf(friend.publicInventory?.activeCardback) is { } back) seat.ShowCardback(back);
        ShowStatus(friend.onlineStatus ?? BuddyOnlineStatus.Online);
    }

    /// <summary>One can wait here for a friend who is away or playing, and hears when they are free.</summary>
    public void ShowStatus(string status)
    {
        var (wasFree, isFree) = (challenge.Interactable, status == BuddyOnlineStatus.Online);
        sign.Show(status);
        challenge.Interactable = isFree;
        note.SetText(isFree ? "challenge.fee" : status == BuddyOnlineStatus.Busy ? "challenge.wait.playing" : "challenge.wait.away");
        if (isFree && !wasFree) note.PlaySound("notice");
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
        rules.SetText($"challenge.rules.{GameMode.Displayed(selected)}");
    }

    void Choose(int index)
    {
        if (index < 0 || index >= modes.Length || modes[index] == mode) return;
        tabs.PlaySound("swipe");
        events.Enqueue(new ChallengeSetGameModeAction(modes[index]));
    }
}

using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The clubs' part of the season's end: the three best clubs, and the player's own.</summary>
sealed class ClubSeasonEnd(ClubsService clubs, LocalizationService texts) : ISeasonEndPart
{
    const float Ground = -90, StepWidth = 152;

    /// <summary>The podium's steps for the three best clubs, from first place to third.</summary>
    static readonly (float X, float Height, float Emblem, Picture Stone)[] Places =
    [
        (0, 206, 132, Shapes.Panel(18, SKColor.Parse("#D9A136"), SKColor.Parse("#7A4E14"), edge: Look.Hairline)),
        (-StepWidth - 8, 164, 104, Shapes.Panel(18, SKColor.Parse("#8D9CBB"), SKColor.Parse("#3D4A69"), edge: Look.Hairline)),
        (StepWidth + 8, 138, 104, Shapes.Panel(18, SKColor.Parse("#B9754A"), SKColor.Parse("#5E331E"), edge: Look.Hairline)),
    ];

    /// <summary>Around the step of the player's own club.</summary>
    static readonly Picture OwnFrame = Picture.Stretch(default, (canvas, size) =>
    {
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White };
        canvas.DrawRoundRect(SKRect.Create(size), 20, 20, line);
    }, bleed: 4);

    public bool HasNews(AppState state) => clubs.PreviousSeasonResult is { winners.Length: > 0 };

    public async Task Show(SceneObject canvas)
    {
        var result = clubs.PreviousSeasonResult!;
        var show = canvas.Add("Clubs").Fill();
        show.AddText("clubs.seasonEndFlow.title", Look.Title).Size(480, 48).At(0, 340).Fit = new(SingleLine: true, Shrinks: true);
        show.Add<Image>("Rays").Show(Festive.Rays).Size(560, 560).At(0, 190);
        foreach (var (winner, i) in result.winners.Take(Places.Length).Select((winner, i) => (winner, i)).Reverse())
            AddStep(show, winner, i);
        if (result.usersClubRanking is { } own) AddOwn(show, own);
        var next = show.AddButton("clubs.seasonEndFlow.confirm").Size(280, 68).At(Corner.Bottom, 0, 110);
        canvas.PlaySound("win");

        var popup = canvas.Above<Context>()!.Container!.Resolve<DispatcherConfig>();
        await Task.WhenAny(next.Clicked.Next(), popup.Next<BackButtonAction>());
        Confirm().Forget();
        show.Destroy();
    }

    /// <summary>Tells the server that the player has seen the result, so that they aren't shown it again.</summary>
    async Task Confirm()
    {
        try { await clubs.ClubsLeaderboardAckSeasonResultSeen(); }
        catch (ResponseException error)
        {
            Log.Warn($"The server couldn't be told that the player has seen the clubs' result: {error.Message}");
        }
    }

    /// <summary>Adds the podium's step for one of the three best clubs. The first place appears last.</summary>
    void AddStep(SceneObject show, ClubLeaderboardWinnerDTO club, int place)
    {
        var (x, height, size, stone) = Places[place];
        var delay = 0.2f + 0.35f * (Places.Length - 1 - place);
        var step = show.Add("Step").Size(StepWidth, height).At(x, Ground + height / 2);
        step.Add<Image>("Stone").Show(stone).Fill();
        var isOwn = clubs.IsOwnClubId(club.clubId);
        if (isOwn) step.Add<Image>("Own").Show(OwnFrame).Fill();
        texts.Describe(club);
        step.AddText(texts.Say("clubs.seasonEndFlow.list.position"), Look.Title with { EqualDigits = true }).Along(Edge.Top, 44, 12);
        step.AddText("", Look.OnTab).Write(texts.Say("clubs.seasonEndFlow.list.clubName")).Fill(12, 56, 12, 34).Fit = new(Shrinks: true);
        var score = texts.Say(isOwn ? "clubs.seasonEndFlow.list.player.contribution" : "clubs.seasonEndFlow.list.contribution");
        step.AddText(score, Look.OnPill).Along(Edge.Bottom, 20, 12, margin: 6).Fit = new(SingleLine: true, Shrinks: true);
        var emblem = step.AddClubEmblem(size).At(Corner.Top, 0, size + 4);
        emblem.Show(club.emblem);
        emblem.Object.AddClubRank(44).At(Corner.BottomRight, 8, -4).Show(club.leaderboardSeasonWonCounter);
        step.Opacity = 0;
        step.FadeTo(1, 0.2f).After(delay);
        emblem.Object.Scale = default;
        emblem.ScaleTo(1, 0.4f).Ease(Easing.OutBack).After(delay);
    }

    void AddOwn(SceneObject show, ClubLeaderboardWinnerDTO club)
    {
        var row = show.Add("Own").Size(480, 84).At(0, Ground - 72);
        row.Add<Image>("Panel").Show(ClubLook.Own).Fill();
        texts.Describe(club);
        row.AddText(texts.Say("clubs.seasonEndFlow.list.position"), Look.Heading with { EqualDigits = true }).Size(56, 30)
            .At(Corner.Left, 8).Fit = new(SingleLine: true, Shrinks: true);
        row.AddClubEmblem(58).At(Corner.Left, 68).Show(club.emblem);
        row.AddText("", Look.OnTab, Corner.Left).Write(texts.Say("clubs.seasonEndFlow.list.clubName"))
            .Fill(140, 16, 70, 42).Fit = new(SingleLine: true, Shrinks: true);
        row.AddText(texts.Say("clubs.seasonEndFlow.list.player.contribution"), Look.Body, Corner.Left)
            .Fill(140, 44, 70, 14).Fit = new(SingleLine: true, Shrinks: true);
        row.AddClubRank(46).At(Corner.Right, -14).Show(club.leaderboardSeasonWonCounter);
    }
}

using SkiaSharp;

namespace GinRummy.Game;

/// <summary>How the clubs' season has ended: the best on their steps, and the player's own.</summary>
sealed class ClubSeasonEnd(ClubsService clubs, LocalizationService texts) : ISeasonEndPart
{
    const int Steps = 3;
    const float Floor = -130;

    static readonly Picture step = Shapes.Panel(16, SKColor.Parse("#33477A"), SKColor.Parse("#1D2B49"), Look.Hairline);

    public bool HasNews(AppState state) => clubs.previousSeasonResult is { winners.Length: > 0 };

    public async Task Show(SceneObject canvas)
    {
        var result = clubs.previousSeasonResult!;
        var show = canvas.Add("Clubs").Fill();
        show.Add<Image>("Rays").Show(Festive.Rays[0]).Size(720, 720).At(0, 140).Object.Opacity = 0.7f;
        show.AddText("clubs.seasonEnd.title", Look.Title).Size(480, 48).At(0, 390).Fit = new(SingleLine: true, Shrinks: true);
        for (var i = Math.Min(Steps, result.winners.Length) - 1; i >= 0; i--) AddStep(show, result.winners[i], i);
        if (result.usersClubRanking is { } own) AddOwn(show, own);
        var confirm = show.AddButton("clubs.seasonEnd.confirm").Size(280, 68).At(Corner.Bottom, 0, 110);
        canvas.Stage.Sounds.Play("win");
        await confirm.Clicked.Next();
        // What didn't reach the server is shown again at the next start.
        try { await clubs.ClubsLeaderboardAckSeasonResultSeen(); }
        catch (ResponseException) { }
        show.Destroy();
    }

    /// <summary>The first stands in the middle, and highest.</summary>
    static void AddStep(SceneObject show, ClubLeaderboardWinnerDTO club, int place)
    {
        var (x, height) = place switch { 0 => (0, 190f), 1 => (-160, 140f), _ => (160, 100f) };
        var podium = show.Add("Step").Size(150, height + 170).At(x, Floor + (height + 170) / 2);
        podium.Add<Image>("Stone").Show(step).Along(Edge.Bottom, height);
        podium.AddText($"{club.rank}", Look.Title with { Colour = place == 0 ? Look.Gold : Look.Quiet }).Along(Edge.Bottom, 44, height - 56);
        podium.AddClubEmblem(place == 0 ? 104 : 88).At(Corner.Bottom, 0, height + 30);
        if (place == 0) podium.AddPicture("Crown", 46).At(Corner.Bottom, 0, height + 122);
        podium.AddPlayersText(club.clubName, Look.OnPill).Along(Edge.Bottom, 22, height + 6).Fit = new(SingleLine: true, Shrinks: true);
        podium.Find<ClubEmblem>()!.Show(club.emblem);
        (podium.Opacity, podium.Shift) = (0, new(0, -60));
        var delay = 0.2f + (Steps - 1 - place) * 0.25f;
        _ = podium.FadeTo(1, 0.2f).After(delay);
        _ = podium.Stage.Tweens.Value(-60, 0, 0.35f, y => podium.Shift = new(0, y), podium).Ease(Easing.OutBack).After(delay);
    }

    void AddOwn(SceneObject show, ClubLeaderboardWinnerDTO club)
    {
        var panel = show.Add<Image>("Own").Show(Look.Panel).Size(470, 84).At(0, -200).Object;
        panel.AddClubEmblem(60).At(Corner.Left, 14).Show(club.emblem);
        panel.AddPlayersText(club.clubName, Look.OnTab, Corner.Left).Fill(90, 16, 16, 42).Fit = new(SingleLine: true, Shrinks: true);
        texts.SetLocaleData(LocaleDataKeys.ClubSeasonPlace, club.rank);
        texts.SetLocaleData(LocaleDataKeys.ClubSeasonScore, club.score);
        panel.AddText("clubs.seasonEnd.own", Look.Note with { Colour = Look.Gold }, Corner.Left).Fill(90, 44, 16, 14).Fit = new(SingleLine: true, Shrinks: true);
    }
}

partial class LocaleDataKeys
{
    public const string ClubSeasonPlace = "seasonEnd.club.position", ClubSeasonScore = "seasonEnd.club.contribution";
}

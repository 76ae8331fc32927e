namespace GinRummy.Game;

/// <summary>A badge in a beam of light, a few words, and what was won.</summary>
sealed class SeasonEndView
{
    static readonly TextStyle Medal = Look.Title with { Size = 44, Colour = Look.Gold };

    readonly SceneObject canvas, show, prizes, season;
    readonly Image badge;
    readonly Rays rays;
    readonly Label title, body;
    readonly Countdown end;
    readonly Button next;
    readonly Particles sparks;
    readonly Signal gone = new();
    readonly RewardPictures pictures;
    readonly StyleService styles;

    public SeasonEndView(SceneObject canvas, RewardPictures pictures, StyleService styles)
    {
        (this.canvas, this.pictures, this.styles) = (canvas, pictures, styles);
        canvas.AddVeil(new(6, 11, 26, 225));
        show = canvas.Add("Show").Fill().Hidden();
        rays = show.Add<Rays>("Rays").Size(720, 720).At(0, 190);
        sparks = show.AddSparks(520, 0.9f).At(0, 190);
        badge = show.Add<Image>("Badge").Size(230, 230).At(0, 190);
        title = show.AddText("", Look.Title).Size(480, 60).At(0, 34);
        body = show.AddText("", Look.Body with { Colour = Look.QuietOnFelt, Size = 19 }).Size(440, 76).At(0, -34);
        title.Fit = new(SingleLine: true, Shrinks: true);
        body.Fit = new(Shrinks: true);
        prizes = show.AddLine(20).Size(520, 150).At(0, -160);
        season = show.Add("Season").Size(480, 70).At(0, -120);
        season.AddText("seasonEnd.runs", Look.Note).Along(Edge.Top, 20);
        end = season.AddCountdown("leagues.seasonEndFlow.currentSeason.countdown").At(Corner.Bottom, 0, 0);
        next = show.AddButton("seasonEnd.next").Size(280, 68).At(Corner.Bottom, 0, 110).OnClick(gone.Invoke);
    }

    public bool IsLeft => canvas.IsLeft;

    /// <summary>Goes on, as the button does.</summary>
    public void GoOn()
    {
        if (show.Active) gone.Invoke();
    }

    public void Clear() => show.Hidden();

    /// <summary>Something that belongs to the show is still on its way.</summary>
    public void ShowLoading() => canvas.ShowLoading();

    /// <summary>The player's place in the season that is over, and what it has brought.</summary>
    /// <param name="isAmongBest">The place is one of the first three, and worth the most words.</param>
    public Task ShowResult(string? division, bool isAmongBest, Reward[] rewards)
    {
        Bring(division, "seasonEnd.title", "seasonEnd.place");
        if (isAmongBest)
        {
            title.Style = Medal;
            sparks.Burst(40);
        }
        rays.FadeIn();
        season.Hidden();
        next.SetText("seasonEnd.next");
        // The best of the highest division may win four things.
        prizes.Get<Line>()!.Gap = rewards.Length > 3 ? 0 : 20;
        foreach (var (i, reward) in rewards.Index())
            pictures.Add(prizes, reward, styles.GetLeaguesAvatarFrame(reward.name)).Appear(i);
        return gone.Next();
    }

    /// <summary>Shows which division the player plays in next.</summary>
    /// <param name="way">"promotion", "stay", "demotion", or "out" of the league.</param>
    public async Task ShowMove(string way, string? from, string? to, long endTs, bool hasBox)
    {
        Bring(way is "promotion" or "demotion" ? from : to ?? from, $"seasonEnd.{way}.title", $"seasonEnd.{way}.body");
        prizes.DestroyChildren();
        season.Hidden(way == "out");
        if (way != "out") end.Show(endTs);
        next.SetText(hasBox ? "seasonEnd.open" : way == "out" ? "seasonEnd.close" : "seasonEnd.begin");
        next.Object.IgnoreTaps();
        if (way is "demotion" or "out") rays.FadeOut();
        else rays.FadeIn();
        if (way is "promotion" or "demotion") Exchange(to, way == "promotion" ? 1 : -1);
        await gone.Next();
    }

    void Bring(string? picture, string heading, string words)
    {
        canvas.Child("Standby")?.Hidden();
        show.Hidden(false);
        badge.StopTweens();
        badge.Show(picture ?? "Icon_leagues").At(0, 190).Object.Scale = new(0.5f);
        badge.Object.Opacity = 1;
        badge.ScaleTo(1, 0.4f).Ease(Easing.OutBack);
        title.Style = Look.Title;
        title.SetText(heading);
        body.SetText(words);
        foreach (var text in new[] { title, body })
        {
            text.Object.Opacity = 0;
            text.FadeTo(1, 0.25f).After(0.1f);
        }
        canvas.PlaySound("reward");
    }

    /// <summary>The old badge leaves, and the new one comes from the side where its division is.</summary>
    void Exchange(string? picture, int side)
    {
        badge.SlideYTo(190 - side * 160, 0.3f).After(0.7f);
        badge.FadeTo(0, 0.25f).After(0.7f).Then(() =>
        {
            badge.StopTweens();
            badge.Show(picture ?? "Icon_leagues").At(0, 190 + side * 160);
            badge.FadeTo(1, 0.2f);
            badge.SlideYTo(190, 0.4f).Ease(Easing.OutBack);
            if (side < 0) return;
            sparks.Burst(40);
            canvas.PlaySound("win");
        });
    }
}

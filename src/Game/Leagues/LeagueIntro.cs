namespace GinRummy.Game;

/// <summary>Brings in the division's badge, with a greeting if the season is new to the player, and otherwise without many words.</summary>
sealed class LeagueIntro(SceneObject canvas, LeagueHead head)
{
    const float Seconds = 1.7f;

    /// <summary>The text above the division's name.</summary>
    public string Greeting { get; set; } = "leagues.intro.title";

    public async Task Show(LeagueDataResponseLeague league, bool isFirstTime)
    {
        if (isFirstTime) await Greet(league);
        if (canvas.IsLeft) return;
        head.Badge.Object.Scale = new(0.5f);
        _ = head.Badge.ScaleTo(1, 0.35f).Ease(Easing.OutBack);
    }

    /// <summary>Greets the player in a new season. A tap ends the greeting at once.</summary>
    async Task Greet(LeagueDataResponseLeague league)
    {
        var layer = canvas.Add("Greeting").Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        layer.Add<Image>("Night").Show(Look.Bar).Fill(-Look.Overhang, 0, -Look.Overhang, 0);
        var go = layer.Add<Button>("Go on").Fill();
        var rays = layer.Add<Rays>("Rays").Size(620, 620).At(0, 70);
        var badge = layer.Add<Image>("Badge").Show(LeagueUtil.GetBadge(league.divisionId) ?? "Icon_leagues").Size(230, 230).At(0, 70);
        var words = layer.AddColumn(6).Size(460, 0).At(0, -130);
        words.AddText(Greeting, Look.Title);
        words.AddText($"leagues.divisionId.{LeagueUtil.GetDivision(league.divisionId)}", Look.Heading with { Colour = Look.Gold });
        words.AddText("leagues.intro.note", Look.Body with { Colour = Look.Quiet });
        (words.Opacity, badge.Object.Scale) = (0, new(0.3f));
        canvas.PlaySound("reward");
        _ = badge.ScaleTo(1, 0.45f).Ease(Easing.OutBack);
        rays.FadeIn();
        _ = words.FadeTo(1, 0.3f).After(0.25f);
        await Task.WhenAny(go.Clicked.Next(), canvas.Stage.Delay(Seconds));
        if (canvas.IsLeft) return;
        rays.FadeOut();
        _ = words.FadeTo(0, 0.15f);
        _ = badge.ScaleTo(head.Badge.Object.Width / badge.Object.Width, 0.3f).Ease(Easing.InOutCubic);
        await badge.FlyTo(head.Badge, 0.3f).Ease(Easing.InOutCubic);
        layer.Destroy();
    }
}

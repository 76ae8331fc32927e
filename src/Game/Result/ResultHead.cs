namespace GinRummy.Game;

/// <summary>Who has won: the two players with their scores.</summary>
sealed class ResultHead
{
    static readonly TextStyle
        Victory = new(50, 800) { Colour = Look.Gold, Shadow = new(0, 0, 0, 80) },
        Defeat = new(40, 800) { Shadow = new(0, 0, 0, 80) },
        Points = new(46, 800) { EqualDigits = true },
        Name = new(16, 600) { Colour = Look.Quiet };

    readonly SceneObject show;
    readonly Image rays;
    readonly Label title, colon;
    readonly (AvatarViewInterface Face, Label Name, Label Score) player, opponent;

    /// <param name="show">What moves with the players, if they have the screen for themselves.</param>
    public ResultHead(SceneObject show)
    {
        this.show = show;
        rays = show.Add<Image>("Rays").Show(Festive.Sunrise).Size(800, 400).At(Corner.Top, 0, 84);
        show.AddConfetti(Corner.Top, 0, -150);
        title = show.AddText("", Victory).Size(500, 64).At(Corner.Top, 0, -84);
        title.Fit = new(SingleLine: true, Shrinks: true);
        (player, opponent) = (AddPlayer(-1), AddPlayer(1));
        colon = show.AddText(":", Points).Size(30, 56).At(Corner.Top, 0, -196);

        (AvatarViewInterface, Label, Label) AddPlayer(int side)
        {
            var face = show.AddAvatar(104);
            face.Object.At(Corner.Top, side * 192, -170);
            var name = show.AddPlayersText("", Name).Size(124, 24).At(Corner.Top, side * 192, -284);
            name.Fit = new(SingleLine: true);
            return (face, name,
                show.AddText("0", Points, side < 0 ? Corner.Right : Corner.Left).Size(110, 56).At(Corner.Top, side * 72, -198));
        }
    }

    public void ShowPlayers(string playersName, ProfileUrls playersFace, string opponentsName, ProfileUrls opponentsFace)
    {
        (player.Name.Text, opponent.Name.Text) = (playersName, opponentsName);
        player.Face.Show(playersFace);
        opponent.Face.Show(opponentsFace);
    }

    public void Fill(ResultData result)
    {
        title.Write("", result.IsWon ? Victory : Defeat).SetText(result.IsWon ? "result.won" : "result.lost");
        rays.Hidden(!result.IsWon);
        // After the first game, there is nothing below the players, and the rays go all around them.
        if (result.isLesson)
        {
            show.Shift = new(0, -250);
            rays.Show(Festive.Rays).Size(800, 800).At(Corner.Top, 0, 176);
        }
        // Somebody may have left before the first round was over.
        var hasScore = result.outcomes.gameOutcome is not { score: 0, opponentScore: 0 };
        foreach (var part in new[] { player.Score, colon, opponent.Score }) part.Hidden(!hasScore);
    }

    public void Begin(ResultData result)
    {
        title.Object.Scale = new(0.5f);
        title.ScaleTo(1, 0.35f).Ease(Easing.OutBack);
        rays.Object.Opacity = 0;
        rays.FadeTo(0.5f, 0.5f);
        var outcome = result.outcomes.gameOutcome ?? new();
        var stage = show.Stage;
        stage.Tweens.CountUp(0, outcome.score, 0.6f, score => player.Score.Text = $"{score}", player.Score);
        stage.Tweens.CountUp(0, outcome.opponentScore, 0.6f, score => opponent.Score.Text = $"{score}", opponent.Score);
        show.PlaySound(result.IsWon ? "win" : "lose");
        if (result.IsWon) show.Throw(12);
    }

    /// <summary>Shows the final scores.</summary>
    public void Settle(ResultData result)
    {
        var outcome = result.outcomes.gameOutcome ?? new();
        rays.Object.Opacity = 0.5f;
        player.Score.StopTweens();
        opponent.Score.StopTweens();
        (player.Score.Text, opponent.Score.Text) = ($"{outcome.score}", $"{outcome.opponentScore}");
    }
}

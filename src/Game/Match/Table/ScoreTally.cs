namespace GinRummy.Game;

/// <summary>Turns both sums of deadwood into the value of the round, adds bonuses, and adds the total to the winner's score.</summary>
sealed class ScoreTally(GameViewInterface view, CardAnimationRunnerService runner, LocalizationService texts)
{
    const float Aside = 120;

    /// <summary>How long a number and the words beside it stand still, so that they can be read calmly.</summary>
    const float Reading = 1.2f;

    readonly LayoffViewInterface scores = view.layoff;
    readonly LayoffScoreBox box = view.layoff.scoreFinal;
    readonly SceneObject[] sums = [view.layoff.scoreOpponent.Object, view.layoff.deadwood, view.layoff.scorePlayer.Object];

    public async Task Play(KnockData data)
    {
        var (seat, rules, score) = (data.winner == Player.LocalPlayer ? view.player : view.opponent, data.rules, data.winnerRoundScore);
        var isLastRound = data.winnerGameScore >= rules.targetScore;
        await MakeRoom();
        if (data.result == RoundResult.Undercut) await runner.Until(view.celebrations.Play(data.result, data.winner));
        box.Object.Position = new(Aside, 0);
        box.Appear(seat.avatar.avatarImage.Picture, score);
        texts.SetLocaleData(LocaleDataKeys.IsRoundWon, data.winner == Player.LocalPlayer);
        scores.Name(scores.points, Aside, -58);
        Sound(data.winner == Player.LocalPlayer && isLastRound ? "reward" : "chip");
        await runner.Wait(0.4f);

        if (rules.showRoundBonus && rules.roundBonus > 0) await AddBonus(null, rules.roundBonus, score += rules.roundBonus);
        if (rules.BonusOf(data.result) is > 0 and var bonus) await AddBonus(data.result, bonus, score += bonus);

        // At the end of a match, nobody waits for the next round, and whoever has seen enough can skip the rest.
        await runner.Wait(isLastRound ? 2 * Reading : Reading);
        // A match of one round has no score to add the points to.
        if (rules.scoreBoxLayout != "quick") await Award(seat, data);
        SceneObject[] all = [box.Object, scores.points, .. sums];
        await runner.Until(all.Select(shown => shown.FadeTo(0, 0.2f).Task));
        foreach (var shown in all) shown.Active = false;
        foreach (var sum in sums) sum.Position = sum.Position with { X = 0 };
    }

    void Sound(string name) => box.Object.PlaySound(name);

    /// <summary>
    /// The sums step aside for what the round has brought. They stay beside it for four seconds or more, long enough to add up the cards
    /// oneself, and nobody has to wait longer for that.
    /// </summary>
    async Task MakeRoom()
    {
        await runner.Wait(1.2f);
        await runner.Until(sums.Select(sum => sum.SlideXTo(-Aside, 0.25f).Ease(Easing.InOutCubic).Task));
    }

    /// <summary>The bonus appears above the score with its name, and drops into it.</summary>
    /// <param name="reason">What it is for. Null: each round that is won brings it.</param>
    async Task AddBonus(RoundResult? reason, int points, int score)
    {
        texts.SetLocaleData((LocaleDataKeys.BonusPoints, points), (LocaleDataKeys.BonusType, reason switch
        {
            RoundResult.Gin => "ingame.bonus.condition.gin",
            RoundResult.BigGin => "ingame.bonus.condition.bigGin",
            RoundResult.Undercut => "ingame.bonus.condition.undercut",
            _ => "ingame.bonus.condition.round",
        }));
        var bonus = scores.bonus;
        bonus.Hidden(false).Position = new(Aside, 78);
        (bonus.Scale, bonus.Opacity) = (new(0.6f), 1);
        Sound("coin");
        await runner.Until(bonus.ScaleTo(1, 0.25f).Ease(Easing.OutBack).Task);
        await runner.Wait(Reading);
        _ = bonus.FadeTo(0, 0.25f);
        await runner.Until(bonus.SlideYTo(18, 0.25f).Ease(Easing.InCubic).Task, box.CountTo(score, 0.5f).Task);
        bonus.Active = false;
    }

    /// <summary>The points move to the winner and are added to their score.</summary>
    async Task Award(SeatView seat, KnockData data)
    {
        _ = scores.points.FadeTo(0, 0.2f);
        // Made smaller, the points fit between the winner and the buttons.
        _ = box.Object.ScaleTo(0.45f, 0.4f);
        var bounds = seat.Object.WorldBounds;
        await runner.Until(box.Object.MoveTo(new(bounds.Right + 50, bounds.Center.Y), 0.4f).Ease(Easing.InOutCubic).Task);
        if (data.winner == Player.LocalPlayer) Sound("coin");
        var total = data.winner == Player.LocalPlayer ? LocaleDataKeys.PlayerScore : LocaleDataKeys.OpponentScore;
        _ = box.CountTo(0, 0.6f);
        await runner.Until(box.Object.Stage.Tweens
            .CountUp(data.winnerOldScore, data.winnerGameScore, 0.6f, now => texts.SetLocaleData(total, now), seat.Object).Task);
    }
}

partial class LocaleDataKeys
{
    public const string BonusType = "ingame.bonus.type", BonusPoints = "bonusPoints", IsRoundWon = "isRoundWon";
}

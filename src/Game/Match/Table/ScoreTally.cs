using System.Numerics;

namespace GinRummy.Game;

/// <summary>Turns both sums of deadwood into the value of the round, adds bonuses, and adds the total to the winner's score.</summary>
sealed class ScoreTally(GameViewInterface view, CardAnimationRunnerService runner, LocalizationService texts)
{
    readonly LayoffViewInterface scores = view.layoff;
    readonly LayoffScoreBox box = view.layoff.scoreFinal;

    public async Task Play(KnockData data)
    {
        var (seat, rules, score) = (data.winner == Player.LocalPlayer ? view.player : view.opponent, data.rules, data.winnerRoundScore);
        await Merge();
        if (data.result == RoundResult.Undercut) await runner.Until(view.celebrations.Play(data.result, data.winner));
        box.Object.Position = Vector2.Zero;
        box.Appear(seat.avatar.avatarImage.Picture, score);
        Sound(data.winner == Player.LocalPlayer && data.winnerGameScore >= rules.targetScore ? "reward" : "chip");
        await runner.Wait(0.4f);

        if (rules.showRoundBonus && rules.roundBonus > 0) await AddBonus(null, rules.roundBonus, score += rules.roundBonus);
        if (rules.BonusOf(data.result) is > 0 and var bonus) await AddBonus(data.result, bonus, score += bonus);

        if (rules.scoreBoxLayout != "quick") await Award(seat, data);
        // A match of one round has no score to add the points to, so they stay long enough to be read.
        else await runner.Wait(0.8f);
        await runner.Until(box.Object.FadeTo(0, 0.2f).Task);
        box.Object.Active = false;
    }

    void Sound(string name) => box.Object.PlaySound(name);

    async Task Merge()
    {
        // Long enough to add up the cards oneself.
        await runner.Wait(1.2f);
        LayoffScoreBox[] sums = [scores.scorePlayer, scores.scoreOpponent];
        var places = Array.ConvertAll(sums, sum => sum.Object.Position);
        await runner.Until(sums.Select(sum => sum.Object.SlideTo(Vector2.Zero, 0.25f).Ease(Easing.InCubic).Task));
        foreach (var (sum, place) in sums.Zip(places)) (sum.Object.Active, sum.Object.Position) = (false, place);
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
        (bonus.Active, bonus.Position, bonus.Scale, bonus.Opacity) = (true, new(0, 78), new(0.6f), 1);
        Sound("coin");
        await runner.Until(bonus.ScaleTo(1, 0.25f).Ease(Easing.OutBack).Task);
        await runner.Wait(0.45f);
        _ = bonus.FadeTo(0, 0.25f);
        await runner.Until(bonus.SlideYTo(18, 0.25f).Ease(Easing.InCubic).Task, box.CountTo(score, 0.5f).Task);
        bonus.Active = false;
    }

    /// <summary>The points move to the winner and are added to their score.</summary>
    async Task Award(SeatView seat, KnockData data)
    {
        await runner.Wait(0.25f);
        // Made smaller, the points fit between the winner and the buttons.
        _ = box.Object.ScaleTo(0.45f, 0.4f);
        var bounds = seat.Object.WorldBounds;
        await runner.Until(box.Object.MoveTo(new(bounds.Right + 50, bounds.Center.Y), 0.4f).Ease(Easing.InOutCubic).Task);
        var total = data.winner == Player.LocalPlayer ? LocaleDataKeys.PlayerScore : LocaleDataKeys.OpponentScore;
        _ = box.CountTo(0, 0.6f);
        await runner.Until(box.Object.Stage.Tweens
            .CountUp(data.winnerOldScore, data.winnerGameScore, 0.6f, now => texts.SetLocaleData(total, now), seat.Object).Task);
    }
}

partial class LocaleDataKeys
{
    public const string BonusType = "ingame.bonus.type", BonusPoints = "bonusPoints";
}

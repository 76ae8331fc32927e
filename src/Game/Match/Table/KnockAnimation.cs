using System.Numerics;

namespace GinRummy.Game;

/// <summary>The deadwood of both hands is being counted. From now on the player may skip the rest.</summary>
sealed record DeadwoodCountingStartedAction : Action;

/// <summary>
/// The end of a round: one hand after the other is laid open, fitting cards are laid off, the deadwood is counted, and the winner gets
/// the points.
/// </summary>
sealed class KnockAnimation(
    GameViewInterface view, CardTable table, CardAnimationRunnerService runner, LocalizationService texts, IEventStreamDispatcher stream)
{
    readonly LayoffHand player = new(table.View.playerLayoff, Player.LocalPlayer), opponent = new(table.View.opponentLayoff, Player.Opponent);
    readonly LayoffViewInterface scores = view.layoff;
    readonly Stage stage = table.View.playerHand.Stage;
    TaskCompletionSource? pause;

    /// <summary>The knocker's hand lies open, and all waits for <see cref="Resume"/>.</summary>
    public Signal onPaused { get; } = new();

    /// <summary>Stops the sequence once the player, who has knocked, has shown the hand.</summary>
    public void PauseAtKnockerLayoffShown() => pause ??= new();

    public void Resume()
    {
        pause?.TrySetResult();
        pause = null;
    }

    public async Task Play(KnockData data, Player knocker)
    {
        var (first, other) = knocker == Player.LocalPlayer ? (player, opponent) : (opponent, player);
        _ = view.HideDeadwood();
        view.celebrations.Knock();
        if (knocker == Player.Opponent) _ = view.feedback.Show("opponentKnocked");
        await runner.Wait(0.9f);
        ClearMiddle();

        await LayOpen(first, data.knocker);
        if (data.result is RoundResult.Gin or RoundResult.BigGin) await runner.Until(view.celebrations.Play(data.result, data.winner));
        if (knocker == Player.LocalPlayer && pause is { } waiting)
        {
            onPaused.Invoke();
            await runner.Until(waiting.Task);
        }
        await LayOpen(other, data.other);
        await LayOff(other, first, data.tableMelds);

        stream.Enqueue(new DeadwoodCountingStartedAction());
        await CountDeadwood();
        await TallyScore(data);
    }

    void ClearMiddle()
    {
        table.View.dealerPile.pileAnimator.SetTrigger("FadeOut");
        table.View.discardPileAnimator.SetTrigger("FadeOut");
        table.View.oklahomaShadowCard.DestroyChildren();
    }

    /// <summary>The cards go from the hand to their places on the table; the opponent's turn over on the way.</summary>
    async Task LayOpen(LayoffHand hand, SortedHand cards)
    {
        hand.Take(cards, card => hand == player ? FromPlayersHand(card) : FromOpponentsHand(card));
        stage.Sounds.Play("shuffle", 0.4f);
        await runner.Until(hand.LayOpen().Select(flight => flight.Task).ToArray());
    }

    CardView FromPlayersHand(Card card) => Free(table.Player.GetCard(card)?.View ?? table.Cards.CreateCardView(table.Player.CardContainer), card);

    CardView FromOpponentsHand(Card card) =>
        Free(table.Opponent.RemoveCardAt(0)?.View ?? table.Cards.CreateCardView(table.Opponent.CardContainer), card);

    /// <summary>Takes all marks off a card, and whoever answers to its touches.</summary>
    static CardView Free(CardView view, Card card)
    {
        view.Holder = null;
        view.SetFace(card);
        view.SetDarkener(false);
        view.SetMeldLock(false);
        view.SetDisturbNormal();
        view.TriggerNormal();
        return view;
    }

    /// <summary>Card by card, all that fits flies into the knocker's melds.</summary>
    async Task LayOff(LayoffHand from, LayoffHand to, IReadOnlyList<IReadOnlyList<Card>> melds)
    {
        var laidOff = melds.SelectMany(meld => meld).Where(from.Hand.deadwood.Contains).ToList();
        var missing = laidOff.ToHashSet();
        foreach (var card in laidOff)
        {
            missing.Remove(card);
            to.Take(card, from);
            _ = to.ViewOf(card).TriggerPickupHand();
            var hand = to.Hand with { melds = [.. melds.Select(meld => (List<Card>)[.. meld.Where(other => !missing.Contains(other))])] };
            var flights = from.Arrange(from.Hand, 0.4f).Concat(to.Arrange(hand, 0.4f)).Select(flight => flight.Task).ToArray();
            to.ViewOf(card).Object.Parent!.ToFront();
            await runner.Until(flights);
            _ = to.ViewOf(card).TriggerDiscard();
        }
    }

    async Task CountDeadwood()
    {
        scores.scoreOpponent.Appear(view.opponent.avatar.avatarImage.Picture, 0);
        scores.scorePlayer.Appear(view.player.avatar.avatarImage.Picture, 0);
        var most = Math.Max(player.Hand.deadwood.Count, opponent.Hand.deadwood.Count);
        // Many cards are counted faster, so that nobody waits for the sum.
        var pace = Math.Min(0.45f, 2.6f / Math.Max(1, most));
        await runner.Wait(0.25f);
        await runner.Until(
            CountDeadwood(player, scores.scorePlayer, pace, isHeard: player.Hand.deadwood.Count > opponent.Hand.deadwood.Count),
            CountDeadwood(opponent, scores.scoreOpponent, pace, isHeard: player.Hand.deadwood.Count <= opponent.Hand.deadwood.Count));
    }

    /// <summary>Each card hops, and its value flies into the box.</summary>
    async Task CountDeadwood(LayoffHand hand, LayoffScoreBox box, float pace, bool isHeard)
    {
        var (points, flights) = (0, new List<Task>());
        foreach (var (i, card) in hand.Hand.deadwood.Index())
        {
            var value = CardHelper.ToDeadwoodValue(card.rank);
            Hop(hand.ViewOf(card), hand == player ? 1 : -1);
            if (isHeard) stage.Sounds.Play($"count-{Math.Min(i + 1, 6)}", 0.6f);
            flights.Add(Fly(hand.ViewOf(card), value));
            await runner.Wait(pace);
        }
        await runner.Until(flights);

        async Task Fly(CardView from, int value)
        {
            var number = scores.scoreFinal.Object.Parent!.Add<Label>("Value").Write($"{value}", Value).Size(60, 40);
            number.Object.WorldPosition = from.Object.WorldPosition;
            number.Object.Scale = new(0.6f);
            _ = number.ScaleTo(1.1f, 0.15f).Ease(Easing.OutBack);
            _ = number.FadeTo(0, 0.12f).After(0.4f);
            await runner.Until(number.FlyTo(box.Number, 0.5f).Ease(Easing.InOutCubic).Task);
            number.Object.Destroy();
            points += value;
            await runner.Until(box.CountTo(points, 0.2f).Task);
        }
    }

    static readonly TextStyle Value = new(32, 800) { Colour = Look.Gold, Shadow = new(0, 0, 0, 160) };

    void Hop(CardView card, int direction)
    {
        var (node, home) = (card.Object, card.Object.LocalPosition.Y);
        node.SlideYTo(home + direction * CardPictures.Size.Y * 0.2f, 0.16f).Ease(Easing.OutSine)
            .Then(() => node.SlideYTo(home, 0.2f).Ease(Easing.InQuad));
        card.SetDarkener(true);
    }

    /// <summary>Both sums become what the round is worth, bonuses are added, and the winner's score takes it in.</summary>
    async Task TallyScore(KnockData data)
    {
        var (isPlayers, rules, score) = (data.winner == Player.LocalPlayer, data.rules, data.winnerRoundScore);
        var box = scores.scoreFinal;
        var seat = isPlayers ? view.player : view.opponent;
        await runner.Wait(0.35f);
        await runner.Until(new[] { scores.scorePlayer, scores.scoreOpponent }.Select(sum => sum.Object.SlideTo(Vector2.Zero, 0.25f).Ease(Easing.InCubic).Task));
        Hide(scores.scorePlayer, -50);
        Hide(scores.scoreOpponent, 50);
        if (data.result == RoundResult.Undercut) await runner.Until(view.celebrations.Play(data.result, data.winner));
        box.Object.Position = Vector2.Zero;
        box.Appear(seat.avatar.avatarImage.Picture, score);
        stage.Sounds.Play("chip");
        await runner.Wait(0.5f);

        if (rules.showRoundBonus && rules.roundBonus > 0) await AddBonus("round", rules.roundBonus);
        if (rules.BonusOf(data.result) is > 0 and var bonus) await AddBonus(data.result.ToString(), bonus);

        if (rules.scoreBoxLayout != "quick") await Award();
        await runner.Until(box.Object.FadeTo(0, 0.2f).Task);
        box.Object.Active = false;

        async Task AddBonus(string kind, int points)
        {
            texts.SetLocaleData(LocaleDataKeys.BonusKind, kind);
            texts.SetLocaleData(LocaleDataKeys.BonusPoints, points);
            scores.bonus.Active = true;
            (scores.bonus.Position, scores.bonus.Scale, scores.bonus.Opacity) = (new(0, 78), new(0.6f), 1);
            stage.Sounds.Play("coin");
            await runner.Until(scores.bonus.ScaleTo(1, 0.25f).Ease(Easing.OutBack).Task);
            await runner.Wait(0.45f);
            score += points;
            _ = scores.bonus.FadeTo(0, 0.25f);
            await runner.Until(scores.bonus.SlideTo(scores.bonus.LocalPosition with { Y = scores.bonus.LocalPosition.Y - 60 }, 0.25f).Ease(Easing.InCubic).Task, box.CountTo(score, 0.5f).Task);
            scores.bonus.Active = false;
        }

        async Task Award()
        {
            await runner.Wait(0.35f);
            _ = box.Object.ScaleTo(0.6f, 0.4f);
            var bounds = seat.Object.WorldBounds;
            await runner.Until(box.Object.MoveTo(new(bounds.Right + 76, bounds.Center.Y), 0.4f).Ease(Easing.InOutCubic).Task);
            if (isPlayers && data.winnerGameScore >= rules.targetScore) stage.Sounds.Play("win");
            var total = isPlayers ? LocaleDataKeys.PlayerScore : LocaleDataKeys.OpponentScore;
            _ = box.CountTo(0, 0.7f);
            await runner.Until(stage.Tweens.CountUp(data.winnerOldScore, data.winnerGameScore, 0.7f, now => texts.SetLocaleData(total, now), seat.Object).Task);
        }
    }

    static void Hide(LayoffScoreBox box, float y)
    {
        box.Object.Active = false;
        box.Object.Position = new(0, y);
    }
}

partial class LocaleDataKeys
{
    public const string BonusKind = "bonusKind", BonusPoints = "bonusPoints";
}

namespace GinRummy.Game;

/// <summary>The counting of the deadwood begins. From now on the player may skip the rest.</summary>
sealed record DeadwoodCountingStartedAction : Action, IMayGoUnheard;

/// <summary>
/// The end of a round: the hands are revealed one after the other, matching cards are laid off, the deadwood is counted, and the winner
/// gets the points.
/// </summary>
sealed class KnockAnimation(
    GameViewInterface view, CardTable table, CardAnimationRunnerService runner, LocalizationService texts, IEventStreamDispatcher stream)
{
    readonly LayoffHand player = new(table.View.playerLayoff, Player.LocalPlayer),
        opponent = new(table.View.opponentLayoff, Player.Opponent);
    readonly LayoffViewInterface scores = view.layoff;
    readonly ScoreTally tally = new(view, runner, texts);
    readonly Stage stage = table.View.playerHand.Stage;
    TaskCompletionSource? pause;
    float pace;

    /// <summary>The knocker's hand lies open, and everything waits for <see cref="Resume"/>.</summary>
    public Signal onPaused { get; } = new();

    /// <summary>Plays once both hands lie open, and everything waits for its end.</summary>
    public Func<Task>? Explanation { private get; set; }

    /// <summary>Pauses the sequence once the player, who has knocked, has shown their hand.</summary>
    public void PauseAtKnockerLayoffShown() => pause ??= new();

    public void Resume()
    {
        pause?.TrySetResult();
        pause = null;
    }

    public async Task Play(KnockData data, Player knocker)
    {
        var (first, other) = knocker == Player.LocalPlayer ? (player, opponent) : (opponent, player);
        scores.Open();
        _ = view.HideDeadwood();
        view.feedback.Hide();
        view.table.ShowTitle(false);
        texts.SetLocaleData(LocaleDataKeys.OpponentHasGin, data.result is RoundResult.Gin or RoundResult.BigGin);
        view.celebrations.Knock(data.result, knocker);
        await runner.Wait(0.75f);
        ClearMiddle();

        await LayOpen(first, data.knocker);
        if (data.result is RoundResult.Gin or RoundResult.BigGin) await runner.Until(view.celebrations.Play(data.result, data.winner));
        if (knocker == Player.LocalPlayer && pause is { } waiting)
        {
            onPaused.Invoke();
            await runner.Until(waiting.Task);
        }
        await LayOpen(other, data.other);
        if (Explanation is { } explain)
        {
            Explanation = null;
            await runner.Until(explain());
        }
        await LayOff(other, first, data.tableMelds);

        stream.Enqueue(new DeadwoodCountingStartedAction());
        (scores.AnswersTaps, pace) = (true, stage.TimeScale);
        try
        {
            await CountDeadwood();
            await tally.Play(data);
        }
        finally { EndHurry(); }
    }

    /// <summary>Shows the rest faster, from the counting on.</summary>
    public void Hurry()
    {
        if (scores.AnswersTaps) stage.TimeScale = 4;
    }

    /// <summary>Whoever skips the rest is at the next screen before the animation has ended.</summary>
    public void EndHurry()
    {
        if (scores.AnswersTaps) (scores.AnswersTaps, stage.TimeScale) = (false, pace);
    }

    void ClearMiddle()
    {
        table.View.stock.pileAnimator.SetTrigger("FadeOut");
        table.View.discardPileAnimator.SetTrigger("FadeOut");
        table.View.oklahomaShadowCard.DestroyChildren();
    }

    /// <summary>The cards move from the hand to their places on the table. The opponent's turn over on the way.</summary>
    async Task LayOpen(LayoffHand hand, SortedHand cards)
    {
        hand.Take(cards, card => hand == player ? FromPlayersHand(card) : FromOpponentsHand(card));
        table.View.playerHand.PlaySound("shuffle", 0.4f);
        await runner.Until(hand.LayOpen().Select(flight => flight.Task).ToArray());
    }

    CardView FromPlayersHand(Card card) =>
        Free(table.Player.GetCard(card)?.View ?? table.Cards.CreateCardView(table.Player.CardContainer), card);

    CardView FromOpponentsHand(Card card) =>
        Free(table.Opponent.RemoveCardAt(0)?.View ?? table.Cards.CreateCardView(table.Opponent.CardContainer), card);

    /// <summary>Takes a card out of the hand: it loses its marks, and no longer responds to touch.</summary>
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

    /// <summary>
    /// Moves the matching cards into the knocker's melds, one by one. Before and after that everything lies still for a moment, so that the
    /// player can see where they come from, and where they belong.
    /// </summary>
    async Task LayOff(LayoffHand from, LayoffHand to, IReadOnlyList<IReadOnlyList<Card>> melds)
    {
        const float Glance = 0.4f, Flight = 0.5f;
        // Each card has to fit when it arrives: the ace can join 3-4-5 only after the 2.
        var laidOff = melds.SelectMany(meld => meld.Where(from.Hand.deadwood.Contains)
            .OrderBy(card => Math.Abs(card.rank - (meld.FirstOrDefault(to.Has) ?? card).rank))).Distinct().ToList();
        if (laidOff.Count == 0) return;
        await runner.Wait(Glance);
        foreach (var card in laidOff)
        {
            to.Take(card, from);
            _ = to.ViewOf(card).Throw(Flight);
            var hand = to.Hand with { melds = [.. melds.Select(meld => (List<Card>)[.. meld.Where(to.Has)])] };
            var flights = from.Arrange(from.Hand, Flight).Concat(to.Arrange(hand, Flight)).Select(flight => flight.Task).ToArray();
            to.ViewOf(card).Object.Parent!.ToFront();
            await runner.Until(flights);
        }
        await runner.Wait(Glance);
    }

    async Task CountDeadwood()
    {
        scores.scoreOpponent.Appear(view.opponent.avatar.avatarImage.Picture, 0);
        scores.scorePlayer.Appear(view.player.avatar.avatarImage.Picture, 0);
        scores.Name(scores.deadwood, 0, 0);
        var most = Math.Max(player.Hand.deadwood.Count, opponent.Hand.deadwood.Count);
        // The more cards there are, the faster they are counted, so that nobody waits long for the sum.
        var pace = Math.Min(0.4f, 2.2f / Math.Max(1, most));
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
            var value = card.points;
            Hop(hand.ViewOf(card), hand == player ? 1 : -1);
            if (isHeard) hand.ViewOf(card).PlaySound($"count-{Math.Min(i + 1, 6)}", 0.6f);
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
            await runner.Until(box.CountTo(points, 0.2f).Task, box.ShowGain(value));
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
}

partial class LocaleDataKeys { public const string OpponentHasGin = "opponentHasGin"; }

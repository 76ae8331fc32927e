namespace GinRummy.Game;

/// <summary>Plays the steps of the lesson: explains things, and only lets the player play the cards that the step calls for.</summary>
sealed class Teacher(GameView table, TeacherView view, LocalizationService texts, IEventStreamDispatcher events) : IDisposable
{
    PlayerCardHand hand = null!;
    CancellationTokenSource? counting;

    public void StartTutorial()
    {
        hand = table.StartTutorial();
        view.screenBlocker.OnClick(() =>
        {
            view.screenBlocker.Hidden();
            events.Enqueue(new GameTutorialConfirmAction());
        });
    }

    public void SetTutorialStep(TutorialStep step)
    {
        if (step.async) Show(step);
        else table.QueueGameViewTask(() => Show(step));
    }

    void Show(TutorialStep step)
    {
        if (step.stopDeadwoodAnimation) StopCounting();
        foreach (var card in hand.GetCards())
        {
            var isDark = step.disabledPlayerCards.Contains(card.CardFace!);
            card.IsDeactivated = isDark || step.inactivePlayerCards.Contains(card.CardFace!);
            card.View.SetDarkener(isDark);
            if (step.activatePlayerHandReminder && !card.IsDeactivated) card.View.TriggerCardTutorialHighlight();
        }
        view.ShowWords(step.stepId == TutorialStep.Exit ? null : $"tutorial.step.{step.stepId}", step.confirm);
        view.deadwoodBanner.Hidden();
        view.meldBanner.Hidden();
        var cards = hand.GetCards();
        if (Find(step.activateDeadwoodBannerTo) is { } end) view.deadwoodBanner.Span(cards[0].View, cards[hand.GetIndex(end) - 1].View);
        if (Find(step.activateMeldBannerFrom) is { } start) view.meldBanner.Span(start.View, cards[^1].View);
        if (step.countDeadwoodAnimation) CountDeadwood((counting = new()).Token).Forget();
    }

    HandCard? Find(Card? card) => card == null ? null : hand.GetCard(card);

    /// <summary>
    /// The cards that count towards the deadwood shown beside the hand. As in every match, the worst card is left out, since it can be
    /// discarded.
    /// </summary>
    IEnumerable<HandCard> Counted => hand.Deadwoods.OrderBy(card => card.CardFace!.points).SkipLast(1);

    /// <summary>Highlights one card after the other and adds its points, over and over.</summary>
    async Task CountDeadwood(CancellationToken stop)
    {
        while (true)
        {
            var points = 0;
            texts.SetLocaleData(LocaleDataKeys.Deadwood, points);
            foreach (var card in Counted)
            {
                var value = card.CardFace!.points;
                card.View.SetDarkener(false);
                await view.deadwoodCounter.Rise(card.View, value, stop);
                card.View.SetDarkener(true);
                texts.SetLocaleData(LocaleDataKeys.Deadwood, points += value);
            }
            await view.screenBlocker.Stage.Delay(1.5f, stop);
        }
    }

    void StopCounting()
    {
        counting?.Cancel();
        view.deadwoodCounter.Hidden();
        texts.SetLocaleData(LocaleDataKeys.Deadwood, Counted.Sum(card => card.CardFace!.points));
    }

    public void Dispose() => counting?.Cancel();
}

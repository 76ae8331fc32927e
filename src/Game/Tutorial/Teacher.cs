namespace GinRummy.Game;

/// <summary>Plays the steps of the lesson: explains things, and only lets the player play the cards that the step calls for.</summary>
sealed class Teacher(GameView table, GameViewInterface widgets, TeacherView view, StickerService stickers, LocalizationService texts,
    OnboardingService onboarding, ITrackingService tracking, IEventStreamDispatcher events) : IDisposable
{
    readonly Stage stage = view.words.screenBlocker.Stage;
    PlayerCardHand hand = null!;
    TutorialStep shown = new();
    CancellationTokenSource? counting;

    public void StartTutorial()
    {
        hand = table.StartTutorial();
        stage.SizeChanged += FollowHand;
        view.words.screenBlocker.OnClick(() =>
        {
            view.words.screenBlocker.Hidden();
            events.Enqueue(new GameTutorialConfirmAction());
        });
    }

    public void SetTutorialStep(TutorialStep step)
    {
        if (step.async) Play(step).Forget();
        else table.QueueGameViewTask(() => Play(step));
    }

    async Task Play(TutorialStep step)
    {
        if (step.waitBefore > 0) await stage.Delay(step.waitBefore);
        // The player may have left the lesson meanwhile.
        if (view.words.screenBlocker.IsDestroyed) return;
        Show(step);
        if (step.duration > 0) await stage.Delay(step.duration);
    }

    void Show(TutorialStep step)
    {
        if (step.stepId != TutorialStep.Exit) tracking.TrackTutorial(step.stepId, onboarding);
        view.words.Show(step.stepId == TutorialStep.Exit ? null : $"tutorial.step.{step.stepId}", step.confirm, step.fadeOutDuration,
            isBusy: step.countDeadwoodAnimation);
        // The player looks at the table now, and the next tap goes on.
        if (step.confirm) widgets.stickerMenu.Hide();
        if (step.stopDeadwoodAnimation) StopCounting();
        if (step.chatMessageId != null) Say(step.chatMessageId).Forget();
        foreach (var card in hand.GetCards())
        {
            var isInactive = step.inactivePlayerCards.Contains(card.CardFace!);
            var isDark = !isInactive && step.disabledPlayerCards.Contains(card.CardFace!);
            card.IsDeactivated = isInactive || isDark;
            card.View.SetDarkener(isDark);
            var isAskedFor = step.activatePlayerHandReminder && !card.IsDeactivated;
            card.View.IsAskedFor = isAskedFor;
            if (isAskedFor) card.View.TriggerCardTutorialHighlight();
        }
        if (step.deactivateDealerPile) table.DarkenStock();
        if (step.deactivateDiscardPile) table.DarkenDiscardPile();
        if (step.activateDiscardPile) table.LightenDiscardPile();
        if (step.showKnockButton) table.ShowPlayerButton(GameButtonType.Gin);
        shown = step;
        LabelHand();
        if (step.countDeadwoodAnimation) CountDeadwood((counting = new()).Token).Forget();
    }

    void LabelHand()
    {
        view.deadwoodBanner.Hidden();
        view.meldBanner.Hidden();
        var cards = hand.GetCards();
        if (Find(shown.activateDeadwoodBannerTo) is { } end) view.deadwoodBanner.Span(cards[0].View, cards[hand.GetIndex(end) - 1].View);
        if (Find(shown.activateMeldBannerFrom) is { } start) view.meldBanner.Span(start.View, cards[^1].View);
    }

    /// <summary>The cards spread out with the window, and their labels follow.</summary>
    void FollowHand() => table.QueueGameViewTask(LabelHand);

    async Task Say(string message)
    {
        if (await stickers.Find(message, isTeachers: true) is { } sticker) widgets.opponentStickers.Show(sticker);
    }

    HandCard? Find(Card? card) => card == null ? null : hand.GetCard(card);

    /// <summary>
    /// The cards that count towards the deadwood shown beside the hand. As in every match, the worst card is left out, since it can be
    /// discarded.
    /// </summary>
    IEnumerable<HandCard> Counted => hand.Deadwoods.OrderBy(card => card.CardFace!.points).SkipLast(1);

    /// <summary>
    /// Highlights one card after the other and adds its points, over and over. The player can go on when they have seen it once.
    /// </summary>
    async Task CountDeadwood(CancellationToken stop)
    {
        while (true)
        {
            var points = 0;
            texts.SetLocaleData(LocaleDataKeys.Deadwood, points);
            foreach (var card in Counted)
            {
                var value = card.CardFace!.points;
                texts.SetLocaleData(LocaleDataKeys.CountedCard, value);
                card.View.SetDarkener(false);
                card.View.TriggerCardTutorialHighlight();
                await view.deadwoodCounter.Rise(card.View, value, stop);
                card.View.TriggerNormal();
                card.View.SetDarkener(true);
                texts.SetLocaleData(LocaleDataKeys.Deadwood, points += value);
            }
            view.words.OfferToGoOn();
            await stage.Delay(1.5f, stop);
        }
    }

    void StopCounting()
    {
        counting?.Cancel();
        view.deadwoodCounter.Hidden();
        foreach (var card in Counted) card.View.TriggerNormal();
        texts.SetLocaleData(LocaleDataKeys.Deadwood, Counted.Sum(card => card.CardFace!.points));
    }

    public void Dispose()
    {
        stage.SizeChanged -= FollowHand;
        counting?.Cancel();
    }
}

partial class LocaleDataKeys { public const string CountedCard = "tutorialDeadwoodCounter"; }

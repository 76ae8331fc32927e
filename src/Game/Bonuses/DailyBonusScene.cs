namespace GinRummy.Game;

/// <summary>The first screen of the day: today's presents are dealt, shown and shuffled, and the player picks one.</summary>
sealed class DailyBonusScene : SceneScreen<DailyBonusView>
{
    protected override void Install(Bindings bindings) => bindings.Single<DailyBonusFlow>();

    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, DailyBonusReadyCommand>()
        .Add<LeaveDailyBonusAction, LeaveDailyBonusReducer, LeaveDailyBonusCommand>();
}

/// <summary>The player wants to go on.</summary>
/// <param name="aborted">The player left before the whole bonus was shown.</param>
sealed record LeaveDailyBonusAction(bool aborted) : Action;

partial struct AppState
{
    /// <summary>The player left the daily bonus early, so the home screen doesn't show it arriving.</summary>
    public bool dailyBonusAborted;
}

sealed class DailyBonusReadyCommand(DailyBonusFlow flow, ConsecutiveActivityBonusService bonus, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        tracking.Track("Open_Daily_Bonus", 1, new() { ["consecutive_day"] = bonus.Data?.Today?.bonusDay ?? -1 });
        flow.Run().Forget();
    }
}

/// <summary>
/// Runs the daily bonus from start to end. The server has already chosen today's reward, so it is under whichever card the player picks.
/// </summary>
sealed class DailyBonusFlow(
    DailyBonusView view, ConsecutiveActivityBonusService bonus, StyleService styles, InventoryService inventory, LocalizationService texts,
    ITrackingService tracking, IEventStreamDispatcher events)
{
    const string Own = "DEFAULT";

    public async Task Run()
    {
        view.Left.AddListener(() => events.Enqueue(new LeaveDailyBonusAction(aborted: true)));
        if (!bonus.IsAvailable() || bonus.Data is not { Today: { randomRewardList.Length: > 0 } today } data)
        {
            events.Enqueue(new ShowGenericErrorAction(AppError.ConsecutiveActivityBonusInvalidConfigError));
            return;
        }
        var style = styles.Current.dailyBonus.Find(style => style.name == "default") ?? new();
        texts.Describe(data);
        view.ShowDays(data.bonusDayInformation.OrderBy(day => day.bonusDay)
            .Select(day => (day, style.dayTiers.Find(tier => tier.tier == day.rewardTier)?.icon)), today.bonusDay);
        DailyBonusCard[] cards = [.. today.randomRewardList.Select(card => Look(style, card))];
        // The player may ask for the shuffle while the cards are still being dealt. It begins once they are all on the table.
        var mixed = view.Mixed.Next();
        await view.Deal(cards, BackOf(style, today));
        await mixed;
        tracking.Track("Shuffle_Daily_Bonus_Cards", 1, null);
        await view.Mix();

        var picked = await view.Pick();
        tracking.Track("Pick_Daily_Bonus_Card", 1, null);
        Claim().Forget();
        // If the computer slept while the cards were waiting, it is another day's reward by now. What is on the card comes first.
        var rows = (bonus.Data ?? data).featureRewards.OrderBy(row => row.featureName != Own).ToList();
        await view.Reveal(picked, Arrange(cards, picked, rows.FirstOrDefault(), style), [.. rows.Select(part => Row(style, part))]);
        await view.Collected.Next();
        events.Enqueue(new LeaveDailyBonusAction(aborted: false));
    }

    /// <summary>
    /// Collects the bonus. If that fails, players who have already left aren't told, since the bonus is requested again later.
    /// </summary>
    async Task Claim()
    {
        if (!await bonus.ClaimBonus() && !view.IsLeft)
            events.Enqueue(new ShowGenericErrorAction(AppError.ConsecutiveActivityBonusClaimError));
    }

    /// <summary>Puts today's reward under the picked card, and the others in any order.</summary>
    static DailyBonusCard[] Arrange(DailyBonusCard[] cards, int picked, ConsecutiveActivityBonusFeatureBookingResultDTO? own,
        DailyBonusStyle style)
    {
        Random.Shared.Shuffle(cards);
        if (own == null) return cards;
        var place = Array.FindIndex(cards, card => card.Reward.amount == own.total && card.Reward.name == own.name);
        // If none of the cards shows today's reward, the picked one is replaced.
        if (place < 0) cards[place = picked] = Look(style, new() { reward = new(own.name, own.total) });
        (cards[place], cards[picked]) = (cards[picked], cards[place]);
        return cards;
    }

    static DailyBonusCard Look(DailyBonusStyle style, ConsecutiveActivityBonusRewardInfoDTO card)
    {
        var paper = style.cardTiers.Find(tier => tier.tier == card.tier);
        return new(card.reward, card.tier, paper?.cardFaceBg,
            style.rewards.Where(reward => reward.name == card.reward.name && reward.from <= card.reward.amount)
                .MaxBy(reward => reward.from)?.icon,
            paper?.glow == true);
    }

    static DailyBonusRow Row(DailyBonusStyle style, ConsecutiveActivityBonusFeatureBookingResultDTO part)
    {
        var look = style.features.Find(feature => feature.name.Equals(part.featureName, StringComparison.OrdinalIgnoreCase));
        return new(part, look?.icon, look?.multiplierSign == true);
    }

    string? BackOf(DailyBonusStyle style, ConsecutiveActivityBonusInfoDTO today)
    {
        var back = style.dayTiers.Find(tier => tier.tier == today.rewardTier)?.cardBackImage;
        return back == "equipped" ? ItemProperties.PictureOf(inventory.GetSelectedCardback(), isLarge: true) : back;
    }
}

sealed class LeaveDailyBonusReducer : IReducer<LeaveDailyBonusAction>
{
    public AppState Reduce(AppState state, LeaveDailyBonusAction action) =>
        state with { dailyBonusAborted = action.aborted, nextScene = state.SceneAfterStart };
}

sealed class LeaveDailyBonusCommand(ConsecutiveActivityBonusService bonus, SceneService scenes, ITrackingService tracking)
    : ICommand<LeaveDailyBonusAction>
{
    public void Execute(AppState state, LeaveDailyBonusAction action)
    {
        // Players who don't want the bonus aren't led back to it, even if a new day has begun in the meantime.
        if (action.aborted) bonus.IsNewDay = false;
        tracking.Track("Close_Daily_Bonus", 1, null);
        if (!scenes.OpenByName(state.nextScene, addToHistory: false)) scenes.Open(SceneNames.Home, addToHistory: false);
    }
}

/// <summary>The player is back on the home screen, which shows the bonus arriving.</summary>
sealed record DailyBonusArrivedAction : Action;

/// <summary>
/// Shows the bonus arriving, unless other news came first and the player has seen their new balance by now. Players who haven't been led to
/// today's bonus yet are led there: the game has been open since yesterday, or its start had to lead elsewhere.
/// </summary>
sealed class DailyBonusAtHome(
    ConsecutiveActivityBonusService bonus, SceneService scenes, NavigationHistory history, IEventStreamDispatcher events) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.DailyBonus;

    public void Show(AppState state)
    {
        if (bonus.HasNews) scenes.Open(SceneNames.DailyBonus, addToHistory: false);
        else if (history.GetPrevious() == SceneNames.DailyBonus && !state.dailyBonusAborted && bonus.Granted.Count > 0)
            events.Enqueue(new DailyBonusArrivedAction());
    }
}

/// <summary>The player is at home when a new day begins, or when the computer wakes up after midnight.</summary>
sealed class OfferDailyBonusCommand(ConsecutiveActivityBonusService bonus, DailyBonusAtHome offer, HomeNews news)
    : ICommand<UserDataTakenAction>
{
    public void Execute(AppState state, UserDataTakenAction action)
    {
        if (bonus.HasNews) news.Add(offer);
    }
}

/// <summary>Shows the counters for chips and gems going up.</summary>
sealed class CountDailyBonusCommand(ConsecutiveActivityBonusService bonus, HomeView home, Earnings earnings)
    : ICommand<DailyBonusArrivedAction>
{
    public void Execute(AppState state, DailyBonusArrivedAction action) => Count(state).Forget();

    async Task Count(AppState state)
    {
        earnings.Hold(CurrencyType.Chips, state.softCurrencyBalance - bonus.Granted.AmountOf(CurrencyType.Chips));
        earnings.Hold(CurrencyType.Gems, state.hardCurrencyBalance - bonus.Granted.AmountOf(CurrencyType.Gems));
        await earnings.Collect(home.Table, bonus.Granted, _ => null);
        earnings.Release();
    }
}

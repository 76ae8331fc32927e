namespace GinRummy.Game;

/// <summary>An event is over. The action carries it as it was last loaded.</summary>
sealed record SpecialEventEndedAction(SpecialEventData specialEvent) : Action, IMayGoUnheard;

/// <summary>An event has just been announced, or has opened or ended, or the server has sent news about events.</summary>
sealed record SpecialEventsChangedAction : Action, IMayGoUnheard;

/// <summary>Knows the events, and how far the player has come in them. The server decides; its clock says what is open.</summary>
sealed class SpecialEventsService(
    Mutations mutations, Queries queries, IServerTimeService serverTime, TimerService timers, IEventStreamDispatcher events)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("specialEventsWinStreak");

    static readonly Mutation<ClaimedRewards> Claim = $$"""
        mutation ($modeId: Int!) {specialEventsWinStreakClaimReward(modeId: $modeId) {status goodsUpdates { {{GoodsUpdate.RewardFields}} } } }
        """;

    const string Deny = "mutation ($modeId: Int!) { specialEventsWinStreakBuyAttemptCancelled(modeId:$modeId) }";

    /// <summary>Seconds between two checks at most, so that a computer that was asleep soon shows what is open now.</summary>
    const double LongestWait = 60;

    readonly Reload reload = new();
    TimerTask? watch;
    double seen;

    public IReadOnlyList<SpecialEventData> specialEvents { get; private set; } = [];

    /// <summary>The last event that the player wanted to see couldn't be shown.</summary>
    public bool HasFailed { get; set; }

    /// <summary>A reward couldn't be fetched. The next time, the tower opens without it.</summary>
    public bool ClaimsLater { get; set; }

    public void SetData(SpecialEventsWinStreakDTO? block)
    {
        // After the computer was asleep, new data may come before the timer, which stood still.
        Tick();
        specialEvents = block?.events ?? [];
        Watch();
        events.Enqueue(new SpecialEventsChangedAction());
    }

    void Watch()
    {
        timers.Stop(watch);
        watch = null;
        var next = specialEvents.SelectMany(one => one.Dates).Where(date => date > seen).DefaultIfEmpty().Min();
        if (next > 0) watch = timers.StartTimer((float)Math.Clamp(next - serverTime.Now + 0.01, 0, LongestWait), Tick);
    }

    void Tick()
    {
        var (before, now) = (seen, serverTime.Now);
        seen = now;
        foreach (var ended in specialEvents.Where(
            one => one.StateAt(before) is SpecialEventState.Teasing or SpecialEventState.Started && now >= one.endDate))
            events.Enqueue(new SpecialEventEndedAction(ended));
        if (specialEvents.Any(one => one.StateAt(before) != one.StateAt(now))) events.Enqueue(new SpecialEventsChangedAction());
        Watch();
    }

    public SpecialEventData? GetSpecialEvent(string? name) => specialEvents.FirstOrDefault(one => one.eventName == name);

    /// <summary>The state of an event; None if there is no such event.</summary>
    public SpecialEventState GetSpecialEventState(string? name) => GetSpecialEvent(name)?.StateAt(serverTime.Now) ?? SpecialEventState.None;

    /// <summary>The events that are shown at home.</summary>
    public IEnumerable<SpecialEventData> GetActiveSpecialEvents() =>
        specialEvents.Where(one => one.StateAt(serverTime.Now) is SpecialEventState.Teasing or SpecialEventState.Started);

    public IEnumerable<SpecialEventData> GetSpecialEventsInProgress() =>
        specialEvents.Where(one => one.StateAt(serverTime.Now) == SpecialEventState.Started);

    /// <summary>A ticket leads to where it pays for entry now; anything else to the first event, where it can be won. Null: nowhere.</summary>
    public OpenSpecialEventSceneAction? FindWay(UserInventoryItem item) =>
        (from one in GetSpecialEventsInProgress()
         let mode = one.streakModes.Find(mode => mode.freeEntryFeeTicketNames.Contains(item.name))
         where mode != null || item.type != InventoryItemType.EventTicket
         orderby mode == null
         select new OpenSpecialEventSceneAction(one.eventName, mode?.modeName)).FirstOrDefault();

    /// <exception cref="ResponseException">The old events stay.</exception>
    public Task UpdateConfig() =>
        reload.Run(async () => SetData(await queries.Insist(
            new(Query), (AllUserData data) => data.me?.specialEventsWinStreak, name: "UpdateSpecialEventConfig")));

    /// <summary>Has the server hand out what the player has won in a mode.</summary>
    /// <exception cref="ResponseException">There is nothing to hand out.</exception>
    public Task<List<GoodsUpdate>> ClaimReward(SpecialEventMode mode) =>
        mutations.Ask(Claim, claimed => claimed.goodsUpdates, new { mode.modeId });

    /// <summary>The player doesn't want another life.</summary>
    /// <exception cref="ResponseException"/>
    public Task DenySave(SpecialEventMode mode) => mutations.Order(new(Deny, new { mode.modeId }));

    sealed record ClaimedRewards(List<GoodsUpdate>? goodsUpdates = null);
}

namespace GinRummy.Game;

/// <summary>
/// Whatever missions the player taps are paid or swapped here, one after the other: the server is asked about a mission, and what it has
/// paid is shown before it is asked about the next.
/// </summary>
sealed class MissionQueue(SceneObject canvas, MissionsView view, MissionService missions, MissionPictures pictures, Earnings earnings,
    AnswerTimeout timeout, IPopupService popups, IEventStreamDispatcher events)
{
    /// <summary>The missions that the player has tapped. Each stays here until the server has answered.</summary>
    readonly Queue<(string Mission, Func<Task> Ask)> taps = [];

    /// <summary>What the server has paid, and the player has yet to see.</summary>
    readonly Queue<MissionRewardCollectedAction> paid = [];

    readonly Signal tapped = new();
    Task landed = Task.CompletedTask;
    bool isRunning;

    /// <summary>Whether a reward is being shown. The view is brought up to date after that.</summary>
    public bool IsShowing { get; private set; }

    public bool IsAsking => isRunning && !IsShowing;

    public void Collect(Mission mission) => Add(mission, () =>
    {
        if (missions.IsQuestOver) events.Enqueue(new ShowGenericErrorAction(AppError.WeeklyQuestTimeEnded));
        // Once the day is over, the server has just paid it. After a failure, the missions may be others.
        if (missions.IsQuestOver || missions.IsDayOver || missions.data?.Find(mission.id) is not { IsClaimable: true })
            return Task.CompletedTask;
        // The server may report the new balance before the chips have flown to their counter.
        earnings.Hold();
        return missions.CollectReward(mission.id);
    });

    public void Swap(Mission mission) => Add(mission,
        // The one before may have been the last that could be swapped today, and a new day brings other missions.
        () => !missions.IsDayOver && missions.data is { skipRemaining: > 0 } data && data.Find(mission.id) != null
            ? missions.SkipMission(mission.id) : Task.CompletedTask);

    void Add(Mission mission, Func<Task> ask)
    {
        if (!taps.Any(tap => tap.Mission == mission.id)) taps.Enqueue((mission.id, ask));
        tapped.Invoke();
        ShowBusy();
        Run().Forget();
    }

    /// <summary>The server has paid for a mission, perhaps after the player had stopped waiting, or had left and come back.</summary>
    public void Pay(MissionRewardCollectedAction reward)
    {
        paid.Enqueue(reward);
        Run().Forget();
    }

    async Task Run()
    {
        if (isRunning) return;
        isRunning = true;
        while (!canvas.IsLeft)
            if (paid.TryDequeue(out var reward)) await Show(reward);
            else if (taps.TryPeek(out var tap)) await Wait(tap.Ask());
            else break;
        isRunning = false;
        // The counters show the balances again once everything has landed.
        await landed;
        if (!isRunning && !canvas.IsLeft) earnings.Release();
    }

    async Task Wait(Task answer)
    {
        try
        {
            await timeout.For(answer);
            taps.Dequeue();
        }
        // The server isn't asked about the other missions, since the player would wait as long for each.
        catch (OperationCanceledException) { taps.Clear(); }
        if (!canvas.IsLeft) ShowBusy();
    }

    void ShowBusy() => view.ShowBusy(taps.Select(tap => tap.Mission));

    /// <summary>
    /// Shows, one after the other, how a mission's rewards get to where they belong: its own, the extra one for many missions, the quest's
    /// points, and what these bring. If a step can't be shown it is left out. When the player taps another mission, that one only waits for
    /// what has to be handed out.
    /// </summary>
    async Task Show(MissionRewardCollectedAction reward)
    {
        IsShowing = true;
        var hurry = taps.Count > 0 ? Task.CompletedTask : tapped.Next();
        if (view.Collect(reward.id) is { } tile)
        {
            var flight = Try(earnings.Collect(tile, reward.goodsUpdates.Select(good => good.reward), pictures.Of));
            landed = Task.WhenAll(landed, flight);
            await Task.WhenAny(hurry, flight);
        }
        foreach (var extra in reward.achievementRewards) await Try(view.ShowExtra(extra));
        var way = QuestProgress.Between(reward.climb.Before, reward.climb.After);
        if (way.Count > 0 && !hurry.IsCompleted) await Task.WhenAny(hurry, Try(view.Climb(reward.id, way)));
        if (reward.climb.Rewards.Count > 0 && !canvas.IsLeft) await Try(HandOut(reward.climb));
        IsShowing = false;
        if (!canvas.IsLeft) view.Update();
    }

    Task HandOut(QuestClimb climb)
    {
        missions.Climb = climb;
        var closed = popups.AllClosed.Next();
        popups.ShowSurely(PopupNames.QuestRewards);
        return closed;
    }

    async Task Try(Task step)
    {
        try { await step; }
        catch (Exception error) when (canvas.IsLeft) { Log.Debug($"The player left before seeing everything: {error.Message}"); }
        catch (Exception error) { Log.Error($"A mission's reward can't be shown: {error}"); }
    }
}

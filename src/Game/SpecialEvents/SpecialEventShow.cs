namespace GinRummy.Game;

/// <summary>
/// Lets the player see what has happened to their climb: a floor that they have won, a heart that they have lost. Meanwhile nothing else
/// can be touched. Whatever goes wrong on the way, the tower is shown as it is in the end, and can be touched again.
/// </summary>
sealed class SpecialEventShow(
    SceneObject canvas, SpecialEventSceneView view, ShownEvent shown, SpecialEventsService specialEvents,
    SpecialEventClaimRewardProcess claim, Earnings earnings, NewItem newItem, NavigationHistory navigation,
    Screens screens, Dispatcher dispatcher, OnboardingService onboarding, ILocalStorage storage, IPopupService popups,
    LocalizationService texts, LeanplumService marketing)
{
    const float Breath = 0.5f, LongWay = 3;

    /// <summary>When the event ends that was explained last. Only later ones are still to be explained.</summary>
    static readonly Setting<long> Explained = new("lastShownSpecialEventIntroTs") { IsPlayers = true };

    /// <summary>The mode whose top the player has just reached. Its tower stays lit until they start again, or leave.</summary>
    string? won;

    /// <summary>The player comes to the tower. After a match there, they see what it has changed. Not every match counts.</summary>
    public void Enter()
    {
        var from = navigation.GetPreviousNonPopup();
        Begin(from == SceneNames.Result || screens.Is(from, SceneKind.GamePlay) ? dispatcher.AppState.match.climb : null);
    }

    /// <summary>Shows another tower of the event.</summary>
    public void SelectMode() => Begin(before: null);

    void Begin(SpecialEventUserEntry? before)
    {
        if (shown.Mode is { HasToClaim: true } mode && !specialEvents.ClaimsLater)
        {
            ShowBefore(mode);
            earnings.Hold();
            claim.Execute(mode);
            return;
        }
        specialEvents.ClaimsLater = false;
        Play(mode => Arrive(mode, before));
    }

    async Task Arrive(SpecialEventMode mode, SpecialEventUserEntry? before)
    {
        var (climb, top) = (mode.Entry, mode.maxAmountOfLevels - 1);
        if (climb?.progress > before?.progress)
        {
            ShowBefore(mode);
            await Climb(mode);
        }
        else if (climb?.remainingAttempts < before?.remainingAttempts) await Lose(mode, climb);
        else
        {
            Rest(mode);
            view.JumpTo(Math.Min(mode.Climb?.progress ?? top, top));
            if (shown.State == SpecialEventState.Started) await Explain(mode);
        }
    }

    /// <summary>
    /// Players who see an event for the first time are told how it works, and whenever one opens, what is special about it. Then the view
    /// glides up to the prize.
    /// </summary>
    async Task Explain(SpecialEventMode mode)
    {
        var isNew = onboarding.IsDue(OnboardingFlag.SpecialEvent);
        // Whoever is climbing one of its towers knows the event, perhaps from another device.
        if (!isNew && (shown.Event!.streakModes.Exists(one => one.Climb != null) || storage.Get(Explained) >= shown.Event.endDate)) return;
        view.Show(mode, mode.Climb, EventOffer.Nothing);
        view.JumpTo(mode.Climb?.progress ?? 0);
        if (isNew)
        {
            LessonStep[] steps =
            [
                new("specialEvent.scene.onboarding.section.body.0"), new("specialEvent.scene.onboarding.section.body.1", view.Lives),
                new("specialEvent.scene.onboarding.section.body.2"),
            ];
            await canvas.Teach(Array.FindAll(steps, step => texts.Say(step.Text) != ""));
            onboarding.SetDone(OnboardingFlag.SpecialEvent);
        }
        else
        {
            var closed = popups.AllClosed.Next();
            popups.ShowSurely(PopupNames.SpecialEventIntroduction);
            await closed;
        }
        storage.Set(Explained, shown.Event!.endDate);
        if (mode.Climb != null) return;
        await view.Wait(Breath);
        await view.GlideTo(mode.maxAmountOfLevels - 1, LongWay);
    }

    async Task Lose(SpecialEventMode mode, SpecialEventUserEntry climb)
    {
        view.Show(mode, climb with { remainingAttempts = climb.remainingAttempts + 1 }, EventOffer.Nothing, canPlay: false);
        view.JumpTo(climb.progress);
        await view.Lives.ChangeTo(climb.remainingAttempts);
        if (shown.State != SpecialEventState.Started) return;
        if (climb.remainingAttempts > 0) await view.Change(climb.progress, FloorState.Current, isRetry: true);
        else await view.TellEnd();
    }

    /// <summary>The floor is won, and the next one opens.</summary>
    async Task Climb(SpecialEventMode mode)
    {
        var next = mode.Entry!.progress;
        await view.Change(next - 1, FloorState.Cleared);
        if (next == mode.maxAmountOfLevels)
        {
            won = mode.modeName;
            return;
        }
        await view.GlideTo(next);
        await view.Change(next,
            shown.State == SpecialEventState.Started && mode.Entry.remainingAttempts > 0 ? FloorState.Current : FloorState.Unlocked);
    }

    /// <summary>The rewards of a floor fly to where they belong. A new card back or tabletop is shown at full size first.</summary>
    public void Reward(List<Reward> rewards) => Play(async mode =>
    {
        var large = rewards.FindAll(reward => view.LargeOf(reward.name) != null);
        await earnings.Collect(view.Collect(mode.Entry!.progress - 1), rewards.Except(large), view.PictureOf, view.FlightOf);
        foreach (var reward in large) await newItem.Show(reward, view.LargeOf(reward.name)!);
        await Climb(mode);
        if (won == mode.modeName) TrackFinish(mode.maxAmountOfLevels);
    });

    /// <summary>The player has paid to enter.</summary>
    public void Join() => Play(async mode =>
    {
        won = null;
        view.Show(mode, null, EventOffer.Nothing);
        await view.GlideTo(0);
        await view.Change(0, FloorState.Current);
        marketing.Track("Client_Start_Special_Event", new() { ["variant"] = (string?)shown.Event!.Variant });
    });

    /// <summary>The player has bought another life.</summary>
    public void Save() => Play(async mode =>
    {
        if (mode.Climb is not { } climb) return;
        view.Show(mode, climb with { remainingAttempts = 0 }, EventOffer.Nothing, canPlay: false);
        await view.GlideTo(climb.progress);
        await view.Lives.ChangeTo(climb.remainingAttempts);
        await view.Change(climb.progress, FloorState.Current, isRetry: true);
    });

    /// <param name="wins">How far the player had come.</param>
    public void GiveUp(int wins) => Play(async mode =>
    {
        view.Show(mode, null, EventOffer.Nothing);
        TrackFinish(wins);
        await view.GlideTo(mode.maxAmountOfLevels - 1);
    });

    /// <summary>Shows the last known state of the tower, without any movement.</summary>
    public void Rest() => Play(_ => Task.CompletedTask);

    /// <summary>The player has scrolled away, and wants to get back to their floor.</summary>
    public void FindPlayer()
    {
        if (view.Place is { } place) Play(_ => view.GlideTo(place.Index));
    }

    /// <summary>Updates the prices and tickets. If something else is being shown, they are updated when that ends.</summary>
    public void ShowOffer()
    {
        if (!view.IsBlocked && shown.Mode is { } mode) Rest(mode);
    }

    void Play(Func<SpecialEventMode, Task> steps) => Run(steps).Forget();

    async Task Run(Func<SpecialEventMode, Task> steps)
    {
        view.Block();
        view.HideSpinner();
        try
        {
            if (shown.Mode is { } mode) await steps(mode);
        }
        catch (Exception error)
        {
            if (!canvas.IsLeft) Log.Error($"What happened in the tower can't be shown: {error}");
        }
        if (canvas.IsLeft) return;
        earnings.Release();
        if (shown.Mode is { } now) Rest(now);
        view.Unblock();
    }

    void Rest(SpecialEventMode mode)
    {
        var offer = shown.State != SpecialEventState.Started ? EventOffer.Nothing
            : mode.Climb == null ? EventOffer.Join
            : mode.Climb.remainingAttempts == 0 ? EventOffer.Save : EventOffer.Nothing;
        view.Show(mode, mode.Climb ?? (mode.modeName == won ? mode.Entry : null), offer);
    }

    /// <summary>Shows the tower as it was before the last win.</summary>
    void ShowBefore(SpecialEventMode mode)
    {
        var floor = mode.Entry!.progress - 1;
        view.Show(mode, mode.Entry with { progress = floor }, EventOffer.Nothing, canPlay: false);
        view.JumpTo(floor);
    }

    void TrackFinish(int wins) =>
        marketing.Track("Client_Finish_Special_Event",
            new() { ["client_number_wins"] = wins, ["variant"] = (string?)shown.Event!.Variant });
}

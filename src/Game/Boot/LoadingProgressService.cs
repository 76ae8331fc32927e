namespace GinRummy.Game;

/// <summary>The loading bar appears, empty.</summary>
sealed record SetupLoadingBarAction : Action;

/// <param name="currentProgress">From 0 to 1.</param>
sealed record LoadingProgressUpdateAction(float currentProgress, string? loadingText) : Action;

/// <summary>Loading takes so long that the player should be told why.</summary>
sealed record LoadingPatienceTimeoutAction(string? message) : Action;

/// <summary>Loading starts again from the beginning.</summary>
sealed record LoadingProgressResetAction : Action;

/// <summary>
/// Moves the loading bar. Its length shows how many steps are done; the words beside it change with time, so that the player sees something
/// happen even during a long step.
/// </summary>
sealed class LoadingProgressService(IEventStreamDispatcher events, IRoutineRunner routines, LocalizationService texts)
    : IInitializable, IDisposable
{
    const int MaxProgress = 9;
    const float PatienceTime = 25;

    /// <summary>How many seconds each text stays. The last one stays for good.</summary>
    static readonly float[] StepTimes = [4, 3, 4, 4, 0];

    string?[] stepTexts = [];
    string? currentStep;
    int currentProgress;
    Routine? patienceRoutine, loadingStepRoutine;

    public void Initialize()
    {
        stepTexts = [.. StepTimes.Select((_, step) => Describe(step))];
        events.Enqueue(new SetupLoadingBarAction());
        StartLoadingTimer();
    }

    string? Describe(int step)
    {
        texts.SetLocaleData(LocaleDataKeys.BootLoadingStep, step);
        return texts.LocalizeString("boot.loading.loadingStep");
    }

    public void StepComplete()
    {
        if (currentProgress == MaxProgress) EngineConsole.Warn($"Loading Step passed the max progress {MaxProgress + 1} / {MaxProgress}");
        currentProgress = Math.Min(currentProgress + 1, MaxProgress);
        Update();
    }

    /// <summary>Back to the beginning, for another try.</summary>
    public void Reset()
    {
        Dispose();
        currentProgress = 0;
        StartLoadingTimer();
        events.Enqueue(new LoadingProgressResetAction());
    }

    public void Dispose()
    {
        routines.StopRoutine(patienceRoutine);
        routines.StopRoutine(loadingStepRoutine);
    }

    void StartLoadingTimer()
    {
        patienceRoutine = routines.StartRoutine(LosePatience());
        loadingStepRoutine = routines.StartRoutine(ShowSteps());
    }

    IEnumerator<object?> LosePatience()
    {
        yield return Wait.Seconds(PatienceTime);
        events.Enqueue(new LoadingPatienceTimeoutAction(texts.LocalizeString("boot.loading.patienceMessage")));
    }

    IEnumerator<object?> ShowSteps()
    {
        for (var step = 0; step < stepTexts.Length; step++)
        {
            currentStep = stepTexts[step];
            Update();
            yield return Wait.Seconds(StepTimes[step]);
        }
    }

    void Update() => events.Enqueue(new LoadingProgressUpdateAction((float)currentProgress / MaxProgress, currentStep));
}

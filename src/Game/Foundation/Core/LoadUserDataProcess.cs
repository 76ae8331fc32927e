namespace GinRummy.Game;

/// <summary>The player's document couldn't be loaded, or can't be used. The error is null if there was an answer.</summary>
sealed record LoadUserDataFailedAction(string? error) : Action, IMayGoUnheard;

/// <summary>What a feature needs together with the player's document, but has to ask for separately. Features bind their own.</summary>
interface IDocumentExtra
{
    /// <exception cref="ResponseException">It can't be loaded now, and stays as it was.</exception>
    Task Load();
}

/// <summary>
/// Loads the player's document and its extras. <see cref="UserDataReadyAction"/> hands it out when all have arrived. If an extra fails to
/// load, the document is handed out without it.
/// </summary>
sealed class LoadUserDataProcess(
    IGraphQlService backend, Queries queries, IEnumerable<IDocumentExtra> extras, ITrackingService tracking, Stage stage,
    IEventStreamDispatcher events)
{
    /// <summary>Seconds between two attempts, and until one is given up.</summary>
    const float ShortestPause = 2, LongestPause = 30, LongestAttempt = 60;

    /// <summary>
    /// Asks for every field of the document, and for two that the game doesn't read, but the server expects to be asked for: "win_streak"
    /// and "tracking".
    /// </summary>
    static readonly Query<AllUserData> Query = $"{{me {{{Document.FieldsOf<VelloranUserData>()}}} " +
        $"configuration {{{Document.FieldsOf<VelloranConfiguration>()} win_streak}} urls {{tracking lobby media}}}}";

    readonly Reload reload = new();
    readonly RequestDelay pauses = new(ShortestPause, LongestPause, delayIncrement: 3);
    CancellationTokenSource run = new();
    Task<bool> latest = Task.FromResult(false);

    /// <summary>The game is about to reload the document, perhaps after a pause.</summary>
    bool isInDoubt;
    double lastDoubt = double.NegativeInfinity;

    /// <summary>See <see cref="UserDataReadyAction"/>.</summary>
    bool isCounted;

    /// <summary>Whether the latest attempt has succeeded.</summary>
    public bool HasLoaded => latest is { IsCompletedSuccessfully: true, Result: true };

    /// <summary>
    /// True once the document has been handed out. A load that is still in progress is abandoned; its callers get the result of the new one.
    /// </summary>
    public Task<bool> Execute(bool isCounted = true)
    {
        this.isCounted |= isCounted;
        var former = run;
        run = new();
        latest = Load(run.Token);
        former.Cancel();
        return latest;
    }

    /// <summary>
    /// Reloads the document because much of the player's data has changed, or may have. Tries until it succeeds.
    /// </summary>
    public Task Reload(bool isCounted = true)
    {
        this.isCounted |= isCounted;
        return reload.Run(Try);
    }

    /// <summary>Ends with the reload that somebody else has started, if it is still running.</summary>
    public Task UntilReloaded() => reload.Running;

    /// <summary>
    /// Reloads the document because the game may be out of step with the server. If that happens again and again, there are pauses. A
    /// load that is already in progress covers it.
    /// </summary>
    public async Task CatchUp(bool isCounted)
    {
        if (isInDoubt || !latest.IsCompleted) return;
        isInDoubt = true;
        if (stage.RealTime > lastDoubt + LongestAttempt) pauses.Reset();
        else await stage.Delay(pauses.Delay());
        (isInDoubt, lastDoubt) = (false, stage.RealTime);
        await Reload(isCounted);
    }

    async Task Try()
    {
        var attempt = Execute(isCounted: false);
        await Task.WhenAny(attempt, stage.Delay(LongestAttempt));
        // Whoever has asked again in the meantime gets the next one without a pause.
        if (attempt is { IsCompletedSuccessfully: true, Result: true }) return;
        await stage.Delay(pauses.Delay());
        reload.Repeat();
    }

    async Task<bool> Load(CancellationToken cancellation)
    {
        var (document, error) = await queries.AskFresh(async () =>
        {
            var extrasLoaded = Task.WhenAll(extras.Select(Load));
            var answer = await LoadDocument(cancellation);
            if (answer.Document != null) await extrasLoaded;
            return answer;
        });
        if (cancellation.IsCancellationRequested) return await latest;
        if (document?.me == null)
        {
            events.Enqueue(new LoadUserDataFailedAction(error));
            return false;
        }
        if (document.configuration.tracking_config is { } config) tracking.Configure(config);
        events.Enqueue(new UserDataReadyAction(document.me, document.configuration, document.urls, isCounted));
        isCounted = false;
        return true;
    }

    async Task<(AllUserData? Document, string? Error)> LoadDocument(CancellationToken cancellation)
    {
        try
        {
            // The document is large and the line may be slow: a private request would give up too soon.
            var answer = (await backend.MakeRequest(new GraphQlRequest(Query), "", cancellation)).Data;
            if (Json.Read<GraphQlReply<AllUserData>>(answer) is { data: { me: not null } document, errors: [] }) return (document, null);
            Log.Error($"error response while loading user data: {answer}");
        }
        catch (OperationCanceledException) { }
        catch (ResponseException error)
        {
            error.Log();
            return (null, error.Message);
        }
        catch (Exception error)
        {
            // All errors are caught here, because the start of the game waits for the outcome.
            Log.Error($"The user data can't be read: {error}");
        }
        return default;
    }

    static async Task Load(IDocumentExtra extra)
    {
        try { await extra.Load(); }
        catch (Exception error)
        {
            Log.Error($"{extra.GetType().Name} couldn't be loaded: {error.Message}");
        }
    }
}

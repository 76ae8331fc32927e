namespace GinRummy.Game;

/// <summary>The player's document didn't come, or can't be used. The error is null if there was an answer.</summary>
sealed record LoadUserDataFailedAction(string? error) : Action;

/// <summary>
/// Loads the player's document, and with it the ranking of the player's division. <see cref="UserDataReadyAction"/> hands it out
/// when both are there; the document doesn't need the ranking, it only waits for it.
/// </summary>
sealed class LoadUserDataProcess(
    IGraphQlService backend, ILeagueDivisionLeaderboardService ranking, ITrackingService tracking, Stage stage,
    IEventStreamDispatcher events)
{
    const int DefaultRankingLimit = 100;
    const float Pause = 2;

    /// <summary>
    /// Asks for every field of the document, and for two that the game doesn't read, but the server expects to be asked for: "win_streak"
    /// and "tracking".
    /// </summary>
    static readonly Query<AllUserData> Query = $"{{me {{{Document.FieldsOf<VelloranUserData>()}}} " +
        $"configuration {{{Document.FieldsOf<VelloranConfiguration>()} win_streak}} urls {{tracking lobby media}}}}";

    CancellationTokenSource run = new();
    Task<bool> latest = Task.FromResult(false);
    Styles? styles;

    /// <summary>
    /// True once the document has been handed out. A load that is still under way is given up, since it may ask for another player;
    /// whoever waits for it hears how the new one ends.
    /// </summary>
    public Task<bool> Execute()
    {
        var former = run;
        run = new();
        latest = Load(run.Token);
        former.Cancel();
        return latest;
    }

    /// <summary>
    /// Loads the document after a change to much of what the player has. Tries again until it succeeds, for only then the game shows the
    /// change.
    /// </summary>
    public async Task Reload()
    {
        while (!await Execute()) await stage.Delay(Pause);
    }

    async Task<bool> Load(CancellationToken cancellation)
    {
        var rankingLoaded = LoadRanking();
        var (document, error) = await LoadDocument(cancellation);
        if (document != null) await rankingLoaded;
        if (cancellation.IsCancellationRequested) return await latest;
        if (document?.me == null)
        {
            events.Enqueue(new LoadUserDataFailedAction(error));
            return false;
        }
        styles = document.configuration.special_offer_styles;
        if (document.configuration.tracking_config is { } config) tracking.Configure(config);
        events.Enqueue(new UserDataReadyAction(document.me, document.configuration, document.urls));
        return true;
    }

    async Task<(AllUserData?, string? Error)> LoadDocument(CancellationToken cancellation)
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
            // All errors are caught here, for the start waits to hear whether the document has come.
            Log.Error($"The user data can't be read: {error}");
        }
        return default;
    }

    async Task LoadRanking()
    {
        try
        {
            await ranking.GetLeagueDivisionLeaderboard(styles?.leagues?.leagueDivisionLeaderboardListLimit ?? DefaultRankingLimit);
        }
        catch (Exception error)
        {
            Log.Error($"The division's ranking didn't come; the document goes on without it: {error.Message}");
        }
    }
}

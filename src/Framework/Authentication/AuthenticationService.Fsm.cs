namespace GinRummy.Framework;

/// <summary>The chart has two parts that run side by side: one lends the token, the other gets it and renews it.</summary>
partial class AuthenticationService
{
    const double RefreshAdvance = 60, LongestWait = 3600, ShortestWait = 5;

    readonly FsmEvent
        evAssignToken = new(nameof(evAssignToken)), evTokenRejected = new(nameof(evTokenRejected)),
        evTokenReady = new(nameof(evTokenReady)), evTokenMissing = new(nameof(evTokenMissing)),
        evOnline = new(nameof(evOnline)), evOffline = new(nameof(evOffline)), evForceRefresh = new(nameof(evForceRefresh));

    readonly RequestDelay requestDelay = new(minDelay: 2, maxDelay: 10, delayIncrement: 1);

    /// <summary>The result of the last request for a token.</summary>
    VelloranTokenParser.ParseResult? outcome;

    bool HasToken => currentToken != null && serverTime.Now < currentToken.InvalidAfter;
    bool IsRefreshNeeded => !HasToken || forcedRefreshes.Count > 0;

    public override void DefineFsm(FsmEditor fsm)
    {
        var start = fsm.State("Start").Entry(LoadStoredToken);
        var fork = fsm.Fork("Fork");
        var (lending, renewing) = (fsm.State("Lending"), fsm.State("Renewing"));
        // The part defined last takes an event first: the old token has to be gone before a new one can arrive.
        DefineRenewing(renewing.Nest());
        DefineLending(lending.Nest());
        fsm.Initial().Transition().Target(start);
        start.Transition().Target(fork);
        fork.Transition().Target(lending);
        fork.Transition().Target(renewing);
    }

    void DefineLending(FsmEditor fsm)
    {
        var hasToken = fsm.Choice("Has token?");
        var waiting = fsm.State("Waiting Token").Entry(ClearCurrentToken);
        var present = fsm.State("Token Present");

        fsm.Initial().Transition().Target(hasToken);
        hasToken.Transition().Condition(() => HasToken).Target(present);
        hasToken.Transition().Target(waiting);

        waiting.Event(evAssignToken).Defer();
        waiting.Event(evTokenReady).Target(present);
        present.Event(evAssignToken).Effect(args => args.Data<Loan>()!.Assign(currentToken!));
        present.Event(evTokenRejected).Condition(args => args.Data<Loan>()!.Token == currentToken).Target(waiting);
        present.Event(evForceRefresh).Target(waiting);
        // Deferred events come again only after one that was taken. During a renewal, a new token may have been asked for.
        present.Event(evTokenReady).Effect(_ => { });
    }

    void DefineRenewing(FsmEditor fsm)
    {
        var isOnline = fsm.Choice("Is online?");
        var isRefreshNeeded = fsm.Choice("Refresh needed?");
        var offline = fsm.State("Offline");
        var online = fsm.State("Online").Entry(requestDelay.Reset);
        var region = online.Nest();
        var beginning = region.State("Initial Delay").Do(cancellation => Wait(0.2, cancellation));
        var scheduled = region.State("Refresh Scheduled").Do(WaitUntilDue);
        var refreshing = region.State("Refreshing").Do(Refresh);
        var isRefreshed = region.Choice("Refreshed?");
        var pausing = region.State("Delay Refresh").Do(cancellation => Wait(requestDelay.Delay(), cancellation));

        fsm.Initial().Transition().Target(isOnline);
        isOnline.Transition().Condition(() => !network.Status.Value.IsOnline).Target(offline);
        isOnline.Transition().Condition(() => IsRefreshNeeded).Target(beginning);
        isOnline.Transition().Target(scheduled);

        offline.Event(evOnline).Target(isRefreshNeeded);
        offline.Event(evForceRefresh).Effect(AddForcedRefresh);
        isRefreshNeeded.Transition().Condition(() => IsRefreshNeeded).Target(refreshing);
        isRefreshNeeded.Transition().Target(scheduled);

        online.Event(evOffline).Target(offline);
        online.Event(evForceRefresh).Effect(AddForcedRefresh).Target(refreshing);
        beginning.Transition().Target(refreshing);
        scheduled.Transition().Effect(requestDelay.Reset).Target(refreshing);
        scheduled.Event(evTokenMissing).Condition(() => !HasToken).Effect(requestDelay.Reset).Target(refreshing);
        refreshing.Event(evForceRefresh).Defer();
        refreshing.Transition().Target(isRefreshed);
        isRefreshed.Transition().Condition(() => outcome?.token != null).Effect(OnRefreshSuccess).Target(scheduled);
        isRefreshed.Transition().Effect(OnRefreshError).Target(pausing);
        pausing.Transition().Target(refreshing);
    }

    /// <summary>
    /// Takes over the token of the last run, unless it was issued to another version of the game: this one may need a different token. If
    /// the last run ended while it was signing in with an account, the device may have another player since, so it signs in anew.
    /// </summary>
    void LoadStoredToken()
    {
        if (!storage.HasToken() || storage.GetThirdPartyTokenString() != "" || storage.GetClientVersion() != version.GetClientVersion())
            return;
        currentToken = storage.GetToken();
        SetUserId(currentToken?.ServerUserId);
    }

    void ClearCurrentToken()
    {
        currentToken = null;
        evTokenMissing.Trigger();
    }

    void AddForcedRefresh(FsmArgs args) => forcedRefreshes.Add(args.Data<ForcedRefresh>()!);

    async Task Refresh(CancellationToken cancellation) =>
        outcome = await requests.Send(forcedRefreshes is [.., { ForceAccountLinking: true }], cancellation);

    void OnRefreshSuccess()
    {
        currentToken = outcome!.token!;
        storage.SetToken(currentToken);
        storage.SetClientVersion(version.GetClientVersion());
        SetUserId(currentToken.ServerUserId);
        evTokenReady.Trigger();
        forcedRefreshes.ForEach(request => request.SetResult());
        forcedRefreshes.Clear();
        OnHealthy();
    }

    void OnRefreshError()
    {
        // The server no longer accepts the linked account, so the player continues as a guest.
        if (outcome?.status is VelloranTokenParser.ResponseStatus.RemoteForbidden
            or VelloranTokenParser.ResponseStatus.RemoteAccountsNotLinkable
            && storage.GetThirdPartyTokenString() != "") storage.ClearThirdPartyToken();
        forcedRefreshes.ForEach(request => request.SetException(new RefreshTokenException(request.ForceAccountLinking, outcome?.response)));
        forcedRefreshes.Clear();
    }

    /// <summary>
    /// Waits until a minute before the token expires, or for half its lifetime if that is short. Even a token that has already expired
    /// isn't replaced at once, or the server would be flooded.
    /// </summary>
    async Task WaitUntilDue(CancellationToken cancellation)
    {
        var due =
            currentToken!.CreationTs + Math.Max(ShortestWait, currentToken.Lifetime - Math.Min(RefreshAdvance, currentToken.Lifetime / 2));
        // In steps, since timers can't wait for months.
        while (due - serverTime.Now is > 0 and var left) await Wait(Math.Min(Math.Ceiling(left), LongestWait), cancellation);
    }

    Task Wait(double seconds, CancellationToken cancellation) => Task.Delay(TimeSpan.FromSeconds(seconds), stage.Time, cancellation);
}

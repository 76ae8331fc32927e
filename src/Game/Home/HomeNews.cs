namespace GinRummy.Game;

/// <summary>News that has been waiting for the player, and opens by itself as soon as they are at home. Features bind their own.</summary>
interface IHomeNews
{
    HomeNewsOrder Place { get; }

    /// <summary>Opens a popup or scene if there is any news. The next feature has its turn when all popups are closed again.</summary>
    void Show(AppState state);
}

/// <summary>
/// The order in which features show their news. What the player already owns comes before what they get when they collect it, so that the
/// counters don't fall in between.
/// </summary>
enum HomeNewsOrder { AdvertsConsent, Campaign, SeasonEnd, Referral, DailyBonus }

/// <summary>The link that arrived while the game was starting is now being followed.</summary>
sealed record PushDeeplinkHandledAction(string deeplink) : Action;

sealed class PushDeeplinkHandledReducer : IReducer<PushDeeplinkHandledAction>
{
    public AppState Reduce(AppState state, PushDeeplinkHandledAction action) => state with { pushDeeplink = null };
}

/// <summary>Shows the news one after the other, each once, and then takes the player to where they wanted to go.</summary>
sealed class HomeNews(
    SceneObject canvas, IEnumerable<IHomeNews> features, IPopupService popups, SceneService scenes, Dispatcher dispatcher,
    LeanplumService marketing, DeeplinkDispatcher links, IEventStreamDispatcher events) : IDisposable
{
    /// <summary>The seconds between two popups, in case the first one opens another, which then comes first.</summary>
    const float Breath = 0.25f;

    readonly PriorityQueue<IHomeNews, HomeNewsOrder> waiting = new(features.Select(feature => (feature, feature.Place)));
    readonly InvitationPause pause = canvas.Add<InvitationPause>("News");
    bool isReady;

    public void Begin()
    {
        popups.AllClosed.AddListener(Resume);
        // Not yet, because home's own action is still being handled. What the first feature sends would have to wait until that is done,
        // and the next one would have its turn before.
        canvas.After(0, GoOn);
    }

    /// <summary>Shows news that arrives while the player is at home. Popups that are open come first.</summary>
    public void Add(IHomeNews feature)
    {
        // A feature whose turn is still to come shows this then, too.
        if (!waiting.UnorderedItems.Any(item => item.Element == feature)) waiting.Enqueue(feature, feature.Place);
        popups.AllClosed.RemoveListener(Resume);
        popups.AllClosed.AddListener(Resume);
        Resume();
    }

    public void Dispose() => popups.AllClosed.RemoveListener(Resume);

    void Resume() => canvas.After(Breath, GoOn);

    void GoOn()
    {
        // A popup may have led the player on to another screen.
        if (canvas.IsLeft) return;
        while (!popups.IsAnyVisible && !scenes.IsInProgress())
        {
            if (waiting.TryDequeue(out var next, out _))
            {
                next.Show(dispatcher.AppState);
                continue;
            }
            popups.AllClosed.RemoveListener(Resume);
            End();
            return;
        }
    }

    void End()
    {
        // More news may have come since.
        if (!isReady) marketing.Track("CRM_Ready", new() { ["scene"] = "homescreen" });
        isReady = true;
        marketing.TrackStored(LeanplumGroup.LeagueSeasonEnd);
        pause.Hidden();
        if (dispatcher.AppState.pushDeeplink is { } link)
        {
            events.Enqueue(new PushDeeplinkHandledAction(link));
            links.DispatchDeeplink(link);
        }
        // Players who have followed a link aren't asked whether to renew their subscription.
        else events.Enqueue(new CheckSubscriptionExpiredAction());
    }
}

namespace GinRummy.Game;

/// <summary>Something that has waited for the player and opens by itself as soon as they are at home. A feature binds its own.</summary>
interface IHomeNews
{
    HomeNewsTurn Turn { get; }

    /// <summary>Opens its popup or scene, if there is any news. The next one comes when all popups are closed again.</summary>
    void Show(AppState state);
}

/// <summary>Who goes first when much has happened.</summary>
enum HomeNewsTurn { AdvertsConsent, Campaign, SeasonEnd, Referral, DailyBonus }

/// <summary>The link that came while the game was starting is followed now.</summary>
sealed record PushDeeplinkHandledAction(string deeplink) : Action;

sealed class PushDeeplinkHandledReducer : IReducer<PushDeeplinkHandledAction>
{
    public AppState Reduce(AppState state, PushDeeplinkHandledAction action) => state with { pushDeeplink = null };
}

/// <summary>Shows the news one after the other, each once, and then leads the player where they wanted to go.</summary>
sealed class HomeNews(
    SceneObject canvas, IEnumerable<IHomeNews> features, IPopupService popups, SceneService scenes, Dispatcher dispatcher,
    SocialNotificationService challenges, LeanplumService marketing, DeeplinkDispatcher links, IEventStreamDispatcher events) : IDisposable
{
    /// <summary>Seconds between two popups. If the one that has closed leads to another, that comes first.</summary>
    const float Breath = 0.25f;

    readonly Queue<IHomeNews> waiting = new(features.OrderBy(feature => feature.Turn));

    public void Begin()
    {
        popups.AllClosed.AddListener(Resume);
        GoOn();
    }

    public void Dispose() => popups.AllClosed.RemoveListener(Resume);

    void Resume() => canvas.After(Breath, GoOn);

    void GoOn()
    {
        while (!popups.IsAnyVisible && !scenes.IsInProgress())
        {
            if (waiting.TryDequeue(out var next))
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
        marketing.Track("CRM_Ready", new() { ["scene"] = "homescreen" });
        marketing.TrackStored(LeanplumGroup.LeagueSeasonEnd);
        challenges.AllowChallengesInScene();
        if (dispatcher.AppState.pushDeeplink is { } link)
        {
            events.Enqueue(new PushDeeplinkHandledAction(link));
            links.DispatchDeeplink(link);
        }
        // The question whether to renew a subscription isn't put to who has come by a link.
        else events.Enqueue(new CheckSubscriptionExpiredAction());
    }
}

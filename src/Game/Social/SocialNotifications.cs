namespace GinRummy.Game;

enum SocialNotificationType
{
    BuddyInvitationSent, BuddyInvitationReceived, BuddyInvitationRevoked, BuddyInvitationAccepted, ChallengeInvitationReceived
}

/// <summary>News about another player.</summary>
/// <param name="challenge">Only set for an invitation to a match.</param>
sealed record SocialBaseNotification(SocialNotificationType type, BuddyUserProfile user, Challenge? challenge = null);

/// <summary>The player has said yes.</summary>
sealed record SocialNotificationAcceptedAction(SocialBaseNotification notification) : Action;

/// <summary>The player has said no.</summary>
sealed record SocialNotificationRejectedAction(SocialBaseNotification notification) : Action;

/// <summary>
/// Shows news about friends one after the other, on top of whatever is on the screen. Invitations to a match wait while the player is
/// playing, is about to, or is buying something.
/// </summary>
sealed class SocialNotificationService(FriendBanner banner, Dispatcher dispatcher, Stage stage, IEventStreamDispatcher events)
{
    /// <summary>In the last two, links wait until the player has left. A friend wouldn't wait that long.</summary>
    static readonly string[] Scenes = [.. LinkScenes.All, SceneNames.Tutorial, SceneNames.Matchmaking];

    readonly List<SocialBaseNotification> pending = [];

    /// <summary>Ids of challenges that were over before it was known who sent them, and of those that the player has answered.</summary>
    readonly HashSet<string?> withdrawn = [];

    SocialBaseNotification? current;

    /// <summary>
    /// Whether an invitation to a match may be on the screen now. Whoever waits for one friend can still be invited by another.
    /// </summary>
    bool AllowsChallenges => dispatcher.AppState is { chosenShopItem: null } state && Scenes.Contains(state.currentScene)
        && (!state.isSearching || state.match.isHost) && stage.Scenes.Find<InvitationPause>() == null;

    public void ShowNotification(SocialBaseNotification notification)
    {
        if (notification.challenge != null && withdrawn.Remove(notification.challenge.challengeId)) return;
        pending.Add(notification);
        CheckPending();
        if (notification.challenge != null) Watch(notification).Forget();
    }

    /// <summary>Hides invitations to a match when the player gets busy, and shows them again afterwards, until this one is over.</summary>
    async Task Watch(SocialBaseNotification invitation)
    {
        for (var wasBusy = false; invitation == current || pending.Contains(invitation); await stage.Delay(0.1f))
        {
            var isBusy = !AllowsChallenges;
            // Whoever comes home without any news is busy for only a frame.
            if (isBusy && wasBusy) BlockChallenges();
            CheckPending();
            wasBusy = isBusy;
        }
    }

    /// <summary>Hides an invitation that isn't answered yet. It is shown again later.</summary>
    void BlockChallenges()
    {
        if (current?.challenge == null || !banner.IsOpen) return;
        pending.Add(current);
        banner.Hide();
    }

    public void RemoveChallengeNotification(string? challengeId)
    {
        if (!Remove(news => news.challenge is { } challenge && challenge.challengeId == challengeId)) withdrawn.Add(challengeId);
    }

    /// <summary>Removes somebody's invitation to become friends, which was answered elsewhere or taken back.</summary>
    public void RemoveInvitation(string userId) =>
        Remove(news => news.type == SocialNotificationType.BuddyInvitationReceived && news.user.userId == userId);

    /// <summary>Drops all news, because the player they are for is about to sign out.</summary>
    /// <returns>All news that was on the screen or waiting.</returns>
    public SocialBaseNotification[] Clear()
    {
        SocialBaseNotification[] all = [.. current == null || !banner.IsOpen ? [] : new[] { current }, .. pending];
        pending.Clear();
        withdrawn.Clear();
        banner.Hide();
        return all;
    }

    bool Remove(Predicate<SocialBaseNotification> isOver)
    {
        var wasPending = pending.RemoveAll(isOver) > 0;
        if (current == null || !isOver(current)) return wasPending;
        banner.Hide();
        return true;
    }

    void CheckPending()
    {
        if (current == null && Next() is { } next) Show(next).Forget();
    }

    /// <summary>Whoever is on the way to another scene may be busy there.</summary>
    SocialBaseNotification? Next() => pending.Find(waiting => waiting.challenge == null || AllowsChallenges && !IsOnTheWay);

    bool IsOnTheWay => stage.Scenes[dispatcher.AppState.currentScene ?? ""] is not { IsLeft: false };

    async Task Show(SocialBaseNotification notification)
    {
        pending.Remove(current = notification);
        try
        {
            await banner.Show(notification, accepts =>
                events.Enqueue(
                    accepts ? new SocialNotificationAcceptedAction(notification) : new SocialNotificationRejectedAction(notification)));
        }
        finally
        {
            current = null;
            CheckPending();
        }
    }
}

/// <summary>The player may be about to leave for good or for another account, so the news for this one is dropped.</summary>
sealed record ClearNotificationsAction : Action;

/// <summary>Refuses the open invitations to a match, so that friends don't wait in vain.</summary>
sealed class ClearNotificationsCommand(SocialNotificationService notifications, IEventStreamDispatcher events)
    : ICommand<ClearNotificationsAction>
{
    public void Execute(AppState state, ClearNotificationsAction action)
    {
        foreach (var news in notifications.Clear().Where(news => news.challenge != null))
            events.Enqueue(new SocialNotificationRejectedAction(news));
    }
}

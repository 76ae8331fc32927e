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
sealed class SocialNotificationService(SocialNotificationView view, IEventStreamDispatcher events)
{
    readonly List<SocialBaseNotification> pending = [];

    /// <summary>Ids of challenges that were taken back before it was known who sent them.</summary>
    readonly HashSet<string?> withdrawn = [];

    SocialBaseNotification? current;
    bool mayChallenge;

    public void ShowNotification(SocialBaseNotification notification)
    {
        if (notification.challenge != null && withdrawn.Remove(notification.challenge.challengeId)) return;
        pending.Add(notification);
        CheckPending();
    }

    public void AllowChallengesInScene()
    {
        mayChallenge = true;
        CheckPending();
    }

    /// <summary>Holds back invitations to a match. If one is on the screen, it is shown again later, unless it was just answered.</summary>
    public void BlockChallenges()
    {
        mayChallenge = false;
        if (current?.challenge == null || !view.IsShown) return;
        pending.Add(current);
        view.Hide();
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
        SocialBaseNotification[] all = [.. current == null || !view.IsShown ? [] : new[] { current }, .. pending];
        pending.Clear();
        withdrawn.Clear();
        view.Hide();
        return all;
    }

    bool Remove(Predicate<SocialBaseNotification> isOver)
    {
        var wasPending = pending.RemoveAll(isOver) > 0;
        if (current == null || !isOver(current)) return wasPending;
        view.Hide();
        return true;
    }

    void CheckPending()
    {
        if (current == null && Next() is { } next) Show(next).Forget();
    }

    SocialBaseNotification? Next() => pending.Find(waiting => waiting.challenge == null || mayChallenge);

    async Task Show(SocialBaseNotification notification)
    {
        pending.Remove(current = notification);
        try
        {
            await view.Show(notification, accepts =>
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

/// <summary>The banner: a face, a few words, and the buttons to answer.</summary>
sealed class SocialNotificationView(Banners banners, LocalizationService texts)
{
    const float Height = 92, Seconds = 3, SecondsToAnswer = 8;

    Banner? banner;
    AvatarViewInterface face = null!;
    Label title = null!, note = null!;
    SceneObject words = null!;
    Button yes = null!, no = null!;
    Action<bool>? answer;
    TaskCompletionSource end = new();

    /// <summary>Whether the banner can still be answered.</summary>
    public bool IsShown => banner?.IsShown == true;

    /// <summary>Ends when the banner has gone. An invitation to a match stays until it is answered or hidden.</summary>
    public async Task Show(SocialBaseNotification news, Action<bool> answered)
    {
        var (shown, type) = (banner ??= Build(), news.type);
        var isQuestion = type is SocialNotificationType.BuddyInvitationReceived or SocialNotificationType.ChallengeInvitationReceived;
        texts.SetLocaleData(LocaleDataKeys.SocialName, texts.NameOf(news.user.profile?.name));
        texts.SetLocaleData(LocaleDataKeys.ChallengeGameMode, news.challenge?.gameVariant);
        var mine = end = new();
        answer = answered;
        face.Show(news.user.Pictures);
        if (news.user.xp?.status?.level is > 0 and var level) face.ShowLevel(level);
        else face.levelObject.Active = false;
        title.SetText($"friends.news.{type}");
        note.SetText($"friends.news.{type}.note");
        words.Fill(92, 0, isQuestion ? 136 : 20, 0);
        yes.Hidden(!isQuestion);
        no.Hidden(!isQuestion);

        await Task.WhenAny(shown.Show(), mine.Task);
        if (shown.IsShown) shown.Stage.Sounds.Play("notice");
        if (type != SocialNotificationType.ChallengeInvitationReceived)
            _ = shown.After(isQuestion ? SecondsToAnswer : Seconds, () => mine.TrySetResult());
        await mine.Task;
        await shown.Hide();
    }

    public void Hide() => end.TrySetResult();

    Banner Build()
    {
        var made = banners.Add("Friends", Height);
        face = made.Panel.AddAvatar(64);
        face.Object.At(Corner.Left, 16);
        words = made.Panel.Add("Words");
        var lines = words.Attach<Line>();
        (lines.Alignment, lines.Gap) = (Corner.Left, 2);
        title = words.AddText("", Look.OnTab, Corner.Left);
        note = words.AddText("", Look.Note, Corner.Left);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        (no, yes) = made.Panel.AddAnswers();
        yes.OnClick(() => Answer(true));
        no.OnClick(() => Answer(false));
        return made;

        void Answer(bool accepts)
        {
            if (end.TrySetResult()) answer!(accepts);
        }
    }
}

partial class LocaleDataKeys { public const string SocialName = "friends.name", ChallengeGameMode = "challengeGameMode"; }

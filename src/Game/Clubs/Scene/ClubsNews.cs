namespace GinRummy.Game;

/// <summary>Tells the player what has happened in the clubs since their last visit.</summary>
sealed record ShowClubsNewsAction : Action;

/// <summary>The player has read that their club has removed them.</summary>
sealed record ClubMemberKickedInfoConfirmedAction : Action;

/// <summary>
/// Tells the player once that their club has removed them, even if it happens while they are here. If they are just leaving, they are told
/// at their next visit, and players who are in another club by now aren't told.
/// </summary>
sealed class ClubsInboxMessageProcess(SceneObject canvas, ClubsService clubs, InboxService inbox, ILocalStorage storage,
    LocalizationService texts, IEventStreamDispatcher events)
    : IInitializable, IDisposable
{
    /// <summary>The time of the last removal that the player has been told about.</summary>
    static readonly Setting<long> Told = new("clubRemovalTold") { IsPlayers = true };

    // The clubs are reloaded with each message.
    public void Initialize() => clubs.onClubsUpdatedSuccess.AddListener(Look);
    public void Dispose() => clubs.onClubsUpdatedSuccess.RemoveListener(Look);

    public void Look()
    {
        if (canvas.IsLeft) return;
        // After some days away, other news may have come with it.
        if (inbox.messages.Where(message => message.type == ClubMessages.Kicked).MaxBy(message => message.creationDate) is not { } news
            || news.creationDate == storage.Get(Told)) return;
        storage.Set(Told, news.creationDate);
        if (clubs.HasMembership) return;
        texts.SetLocaleData(LocaleDataKeys.ClubName, news.ClubName());
        events.Enqueue(new ShowGenericMessageAction(
            GenericMessagePopupData.Read(texts, "clubs.popup.member.kicked.info", new ClubMemberKickedInfoConfirmedAction())));
    }
}

/// <summary>
/// Shows what has happened since the player's last visit, one thing at a time: they were let into a club, or removed from one, or a mission
/// has brought a reward.
/// </summary>
sealed class ShowClubsNewsCommand(
    ClubsView view, ClubsService clubs, InboxService inbox, ClubsInboxMessageProcess removal, ClubsTrackingService tracking,
    LocalizationService texts, IPopupService popups, IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var accepted = inbox.GetMessage(ClubMessages.Accepted);
        if (accepted != null) inbox.RemoveEntries(ClubMessages.Accepted);
        if (accepted != null && clubs.HasMembership)
        {
            texts.SetLocaleData(LocaleDataKeys.ClubName, accepted.ClubName());
            events.Enqueue(new ShowGenericMessageAction(
                GenericMessagePopupData.Read(texts, "clubs.popup.user.join.request.accepted", new ShowClubsNewsAction())));
        }
        else if (clubs.RewardedMission != null)
        {
            popups.ShowSurely(PopupNames.ClubMissionReward);
            TrackAfterwards().Forget();
        }
        else
        {
            removal.Look();
            tracking.TrackReady();
        }
    }

    /// <summary>However the player closes the reward, they can look around then, unless they are led to another screen.</summary>
    async Task TrackAfterwards()
    {
        await popups.AllClosed.Next();
        if (!view.IsLeft) tracking.TrackReady();
    }
}

partial class LocaleDataKeys { public const string ClubName = "club.name"; }

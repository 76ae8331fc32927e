namespace GinRummy.Game;

/// <summary>Clubs, whose members play for each other and against other clubs.</summary>
static class ClubsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<ClubsService>();
        bindings.Single<ClubsBadge>();
        bindings.Single<ClubLetters>();
        bindings.Single<ClubMissionPictures>();
        bindings.Single<ClubsUpdateInboxListener>();
        bindings.Single<ClubMembershipProcess>();
        bindings.Single<ClubTicket>();
        bindings.Single<ClubSeasonEnd>();
        bindings.Screen<ClubsScene>(SceneNames.Clubs, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<ClubProfileScene>(SceneNames.ClubProfile, SceneKind.HasBars);
        bindings.Screen<ClubsInfoPopup>(PopupNames.ClubsInfo);
        bindings.Screen<LeaveClubPopup>(PopupNames.LeaveClub);
        bindings.Screen<CreateClubPopup>(PopupNames.CreateClub);
        bindings.Screen<EditClubLogoPopup>(PopupNames.EditClubLogo);
        bindings.Screen<ClubMissionInfoPopup>(PopupNames.ClubMissionInfo);
        bindings.Screen<ClubMissionRewardPopup>(PopupNames.ClubMissionReward);
        bindings.BottomBarItem("clubs", SceneNames.Clubs);
        bindings.Map<InboxScene>(inbox => inbox.AddCommand<AcceptInviteSuccessAction, InvitationAcceptedCommand>());
        bindings.Map(Map);
        ClubLinks.Install(bindings);
    }

    /// <summary>Many screens show clubs, so they can be opened and left from anywhere.</summary>
    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, TakeClubsCommand>()
        .AddCommand<ClubsChangedAction, UpdateOwnLettersCommand>()
        .Add<LoadClubMembersAction, LoadClubMembersReducer, LoadClubMembersCommand>()
        .AddCommand<ClubRequestFailedAction, ClubRequestFailedCommand>()
        .AddCommand<CreateClubButtonClickedAction, CreateClubButtonClickedCommand>()
        .Add<ShowCreateClubPopupAction, ShowCreateClubPopupReducer, ShowCreateClubPopupCommand>()
        .Add<ShowConfirmationPopupAction, AskAboutClubReducer, ShowLeaveClubPopupCommand>()
        .Add<KickMemberClickedAction, AskAboutClubReducer, ShowLeaveClubPopupCommand>()
        .AddCommand<ClubMembershipFailedAction, ClubMembershipFailedCommand>();
}

sealed class TakeClubsCommand(ClubsService clubs) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        clubs.SetData(action.userData);
        clubs.SetConfig(action.configuration.clubs_client_config);
    }
}

/// <summary>Marks the clubs on the bottom bar: they have just been unlocked, or somebody wants to join the player's.</summary>
sealed class ClubsBadge(ClubsService clubs, InboxService inbox) : IBottomBarBadge
{
    public BottomBarNotification? GetBadge(AppState state) =>
        inbox.HasMessage(ClubMessages.Unlocked) ? new("clubs", "!")
        : clubs.pendingJoinRequests > 0 ? new("clubs", $"{clubs.pendingJoinRequests}")
        : null;
}

/// <summary>What the server's inbox says about clubs.</summary>
static class ClubMessages
{
    public const string Unlocked = "xp:unlock:feature:clubs", Accepted = "club:joinrequest:accepted", Kicked = "club:kicked";

    public static string ClubName(this Message message) => message.attributes.Find(attribute => attribute.name == "clubName")?.value ?? "";

    /// <summary>The club that players were refused by, or removed from.</summary>
    public static string ClubId(this Message message) => message.messageId.Split(':')[^1];
}

/// <summary>The clubs have been reloaded, perhaps because somebody else has done something.</summary>
sealed record ClubsChangedAction : Action, IMayGoUnheard;

/// <summary>
/// Any news for the inbox may be about clubs, so they are reloaded with it, unless the player's level is still too low for them.
/// </summary>
sealed class ClubsUpdateInboxListener(ClubsService clubs, InboxService inbox, Dispatcher dispatcher, IEventStreamDispatcher events)
    : IInitializable
{
    public void Initialize()
    {
        inbox.onInboxUpdate.AddListener(() =>
        {
            if (dispatcher.AppState.ClubsLevel() == null) clubs.Refresh().Forget();
        });
        clubs.onClubsUpdatedSuccess.AddListener(() =>
        {
            events.Enqueue(new ClubsChangedAction());
            events.Enqueue(new BadgesChangedAction());
        });
    }
}

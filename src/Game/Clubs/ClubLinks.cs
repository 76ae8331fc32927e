namespace GinRummy.Game;

/// <summary>
/// A link leads to the clubs. The argument "tab" chooses "ranking" or "find", and "action=openInfo" opens the explanation.
/// </summary>
sealed record GotoClubsDeeplinkAction(Dictionary<string, string> arguments) : Action;

/// <summary>A link leads to a club, "clubid", or to the player's own.</summary>
sealed record GotoClubsProfileDeeplinkAction(Dictionary<string, string> arguments) : Action;

/// <summary>The player answers the invitation of a club, "clubid", from wherever they read it.</summary>
sealed record AcceptClubInviteDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed record DeclineClubInviteDeeplinkAction(Dictionary<string, string> arguments) : Action;

static class ClubLinks
{
    public static void Install(Bindings bindings)
    {
        bindings.Link("goto=clubs", link => new GotoClubsDeeplinkAction(link.arguments), LinkScenes.Usual);
        bindings.Link("goto=clubsprofile", link => new GotoClubsProfileDeeplinkAction(link.arguments));
        // Links from outside only show the club, and the player decides there. Otherwise anybody could move them from one club to
        // another.
        bindings.Link("action=acceptclubinvite", link =>
            link.isFromOutside ? new GotoClubsProfileDeeplinkAction(link.arguments) : new AcceptClubInviteDeeplinkAction(link.arguments));
        bindings.Link("action=declineclubinvite", link =>
            link.isFromOutside ? new GotoClubsProfileDeeplinkAction(link.arguments) : new DeclineClubInviteDeeplinkAction(link.arguments));
        bindings.Map(app => app
            .Add<GotoClubsDeeplinkAction, ClubLinkReducer, FollowClubLinkCommand>()
            .AddCommand<GotoClubsProfileDeeplinkAction, FollowClubLinkCommand>()
            .AddCommand<AcceptClubInviteDeeplinkAction, AnswerInvitationCommand>()
            .AddCommand<DeclineClubInviteDeeplinkAction, AnswerInvitationCommand>());
    }
}

sealed class ClubLinkReducer : IReducer<GotoClubsDeeplinkAction>
{
    public AppState Reduce(AppState state, GotoClubsDeeplinkAction action)
    {
        ref var data = ref state.clubsSceneData;
        data.keepsTab = true;
        data.selectedClubsTab = action.arguments.GetValueOrDefault("tab") switch
        {
            "ranking" => ClubsMode.Ranking,
            "find" => ClubsMode.FindClub,
            _ => ClubsMode.Missions,
        };
        data.openInfoPanel |= action.arguments.GetValueOrDefault("action") == "openInfo";
        return state;
    }
}

sealed class FollowClubLinkCommand(SceneService scenes, ClubsService clubs, IEventStreamDispatcher events)
    : ICommand<GotoClubsDeeplinkAction>, ICommand<GotoClubsProfileDeeplinkAction>
{
    public void Execute(AppState state, GotoClubsDeeplinkAction action)
    {
        if (state.currentScene != SceneNames.Clubs) scenes.Open(SceneNames.Clubs);
    }

    public void Execute(AppState state, GotoClubsProfileDeeplinkAction action)
    {
        if (action.arguments.GetValueOrDefault("clubid", clubs.clubId ?? "") is { Length: > 0 } club)
            events.Enqueue(new LoadClubMembersAction(club));
    }
}

/// <summary>
/// Answers a club's invitation. Players who are in another club are asked first.
/// <see cref="AcceptInviteSuccessAction"/> follows once they have joined.
/// </summary>
sealed class AnswerInvitationCommand(ClubsService clubs, ClubMembershipProcess membership, IEventStreamDispatcher events)
    : ICommand<AcceptClubInviteDeeplinkAction>, ICommand<DeclineClubInviteDeeplinkAction>
{
    public void Execute(AppState state, AcceptClubInviteDeeplinkAction action)
    {
        if (!action.arguments.TryGetValue("clubid", out var club)) return;
        if (clubs.HasMembership)
            events.Enqueue(new ShowConfirmationPopupAction(ConfirmationPopupEntryType.LeaveAcceptInvite, clubs.LeaveQuestion, club));
        else membership.AcceptInvite(club);
    }

    public void Execute(AppState state, DeclineClubInviteDeeplinkAction action)
    {
        if (action.arguments.TryGetValue("clubid", out var club)) Decline(club, state.userProfile?.serverUserId ?? "").Forget();
    }

    /// <summary>Declines an invitation. If that fails, the invitation simply remains.</summary>
    async Task Decline(string clubId, string userId)
    {
        try { await clubs.DeclineInvite(clubId, userId); }
        catch (ClubsException error) { Log.Warn($"The invitation couldn't be declined: {error.Message}"); }
    }
}

namespace GinRummy.Game;

partial struct AppState
{
    /// <summary>Whether somebody else was playing until now.</summary>
    public readonly bool IsSwitch(NewUserIdAction action) =>
        userProfile?.serverUserId is { } former && action.userId is { } next && next != former;
}

/// <summary>Forgets what would be mistaken for the new player's, since their document doesn't replace it.</summary>
sealed class ForgetPlayerReducer : IReducer<NewUserIdAction>
{
    public AppState Reduce(AppState state, NewUserIdAction action) => !state.IsSwitch(action) ? state : state with
    {
        prCampaignRewards = null,
        sessionPRCampaigns = null,
        leaguePositionInLastSession = 0,
        leagueSeen = default,
        openFeatures = null,
        temporaryUserFlags = default,
        activeBoosters = null,
    };
}

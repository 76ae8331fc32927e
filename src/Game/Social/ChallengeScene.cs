namespace GinRummy.Game;

/// <summary>Where the player invites a friend to a match, and chooses the rules.</summary>
sealed class ChallengeScene : SceneScreen<ChallengeView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, ChallengeModeReducer, EnterChallengeCommand>()
        .Add<ChallengeSetGameModeAction, ChallengeModeReducer, ShowChallengeModeCommand>()
        .AddCommand<OnlineStatusUpdateReceivedAction, FollowChallengedFriendCommand>()
        .AddCommand<PushesConnectedAction, WatchFriendsCommand>()
        .Add<ChallengeRequestedAction, TriggerChallengeReducer, TriggerChallengeCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar();
    }
}

partial class SceneNames { public const string Challenges = "Challenge_v2"; }

/// <summary>The player may want to play a match with a friend.</summary>
sealed record ShowChallengeAction(BuddyUserProfile user) : Action;

/// <summary>The player chooses the rules.</summary>
sealed record ChallengeSetGameModeAction(GameVariant mode) : Action;

/// <summary>The player invites the friend.</summary>
sealed record ChallengeRequestedAction(BuddyUserProfile opponent, GameVariant gameMode) : Action;

/// <summary>The player wants another match against the same friend.</summary>
sealed record ChallengeRematchRequestedAction : Action;

partial struct AppState
{
    /// <summary>The friend that the player may want to play with.</summary>
    public BuddyUserProfile? challengeUserData;
}

sealed class ShowChallengeReducer : IReducer<ShowChallengeAction>
{
    public AppState Reduce(AppState state, ShowChallengeAction action) => state with { challengeUserData = action.user };
}

sealed class ShowChallengeSceneCommand(SceneService scenes) : ICommand<ShowChallengeAction>
{
    public void Execute(AppState state, ShowChallengeAction action) => scenes.Open(SceneNames.Challenges);
}

sealed class ChallengeModeReducer : IReducer<SceneReadyAction>, IReducer<ChallengeSetGameModeAction>
{
    /// <summary>Keeps the rules of the last match with a friend, if they are still on offer.</summary>
    public AppState Reduce(AppState state, SceneReadyAction action) =>
        state.gameModes is not { Length: > 0 } modes || modes.Contains(state.selectedGameModeChallenges)
        ? state
        : state with { selectedGameModeChallenges = modes.Contains(state.selectedGameMode) ? state.selectedGameMode : modes[0] };

    public AppState Reduce(AppState state, ChallengeSetGameModeAction action) => state with { selectedGameModeChallenges = action.mode };
}

sealed class EnterChallengeCommand(
    ChallengeView view, WatchFriendsProcess friends, OnboardingService onboarding, IPopupService popups, LocalizationService texts,
    ITrackingService tracking) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        tracking.Track("Open_Challenges", 1, null);
        friends.Start().Forget();
        texts.SetChallengeFee(state.challengeConfig);
        view.SetModes(state.gameModes ?? [], state.selectedGameModeChallenges);
        if (state.challengeUserData is { } friend) view.Show(friend, texts.NameOf(friend.profile?.name));
        if (onboarding.IsDue(OnboardingFlag.Challenge)) popups.ShowSurely(PopupNames.ChallengeIntroduction);
    }
}

sealed class ShowChallengeModeCommand(ChallengeView view) : ICommand<ChallengeSetGameModeAction>
{
    public void Execute(AppState state, ChallengeSetGameModeAction action) => view.ShowMode(action.mode);
}

/// <summary>Shows whether the friend can be invited, which changes when they leave or begin a match.</summary>
sealed class FollowChallengedFriendCommand(ChallengeView view) : ICommand<OnlineStatusUpdateReceivedAction>
{
    public void Execute(AppState state, OnlineStatusUpdateReceivedAction action)
    {
        if (state.challengeUserData is { } friend && action.updatedUsers.GetValueOrDefault(friend.userId) is { } status)
            view.ShowStatus(status);
    }
}

sealed class TriggerChallengeReducer : IReducer<ChallengeRequestedAction>
{
    public AppState Reduce(AppState state, ChallengeRequestedAction action) => state.PlayWith(action.opponent, action.gameMode);
}

/// <summary>Leads to the table where both will meet, if the player can pay for it.</summary>
sealed class TriggerChallengeCommand(SubscriptionService subscriptions, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<ChallengeRequestedAction>, ICommand<ChallengeRematchRequestedAction>
{
    public void Execute(AppState state, ChallengeRequestedAction action) => Go(state, action);
    public void Execute(AppState state, ChallengeRematchRequestedAction action) => Go(state, action);

    void Go(AppState state, Action action)
    {
        var currency = state.challengeConfig?.challengerCurrency ?? CurrencyType.Chips;
        var stake = state.challengeConfig?.challengerStake ?? 0;
        if (subscriptions.IsActive(SubscriptionFeature.DirectChallenge)) stake = 0;
        if (state.BalanceOf(currency) < stake)
        {
            var (entry, place) = action is ChallengeRematchRequestedAction
                ? (OutOfFundsLocaleEntry.ResultChallengeRematch, "result_flow_request_rematch_challenge")
                : (OutOfFundsLocaleEntry.Challenge, "challenges");
            events.Enqueue(new OutOfFundsAction(stake, entry, action) { currency = currency, place = place });
        }
        else scenes.Open(SceneNames.Matchmaking, addToHistory: false);
    }
}

static class ChallengeFee
{
    /// <summary>Stores what the text "challenge.fee" says: what the player pays to invite a friend, unless a subscription pays.</summary>
    public static void SetChallengeFee(this LocalizationService texts, LobbyDirectChallengeConfig? terms)
    {
        var sign = RewardPictures.SignOf(terms?.challengerCurrency ?? CurrencyType.Chips);
        texts.SetLocaleData(
            (LocaleDataKeys.ChallengeEntryFee, terms?.challengerStake ?? 0), (LocaleDataKeys.ChallengeEntryFeeCurrency, (int)sign));
    }
}

partial class LocaleDataKeys
{
    public const string ChallengeEntryFee = "challengeEntryFee", ChallengeEntryFeeCurrency = "challengeEntryFeeCurrency";
}

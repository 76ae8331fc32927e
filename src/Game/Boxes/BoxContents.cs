namespace GinRummy.Game;

/// <summary>What is in a suitcase, at least and at most.</summary>
sealed record SuitcaseInfo
{
    public const string Fields = "baseName chipsMax chipsMin gemsMax gemsMin cardsMin cardsMax boostersMin boostersMax";

    public string baseName = "";
    public int chipsMin, chipsMax, gemsMin, gemsMax, cardsMin, cardsMax, boostersMin, boostersMax;
}

partial record VelloranUserData
{
    [Asks(SuitcaseInfo.Fields)]
    public List<SuitcaseInfo> boxInfo = [];
}

partial record GameResult { public List<SuitcaseInfo> boxInfo = []; }

partial struct AppState
{
    /// <summary>The contents of suitcases, by tier.</summary>
    public List<SuitcaseInfo>? rewardsInfo;
}

/// <summary>A new level or division makes the boxes richer.</summary>
sealed class BoxContentsReducer : IReducer<UserDataReadyAction>, IReducer<GameResultReadyAction>, IReducer<LeagueDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        if (action.userData.boxInfo.Count == 0) Log.Warn("UserData: No boxInfo");
        return state with { rewardsInfo = SuitcaseUtil.SortSuitcaseInfoByTier(action.userData.boxInfo) };
    }

    public AppState Reduce(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.boxInfo.Count == 0) Log.Warn("UserData: No boxInfo");
        return Keep(state, action.gameResult.boxInfo);
    }

    public AppState Reduce(AppState state, LeagueDataReadyAction action) => Keep(state, action.data.boxInfo);

    /// <summary>If the server leaves them out, they are as they were.</summary>
    static AppState Keep(AppState state, List<SuitcaseInfo> boxes) =>
        boxes.Count == 0 ? state : state with { rewardsInfo = SuitcaseUtil.SortSuitcaseInfoByTier(boxes) };
}

/// <summary>Lets texts say what is in the player's boxes.</summary>
sealed class DescribeBoxesCommand(LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => SuitcaseUtil.UpdateSuitcaseRewardValues(texts, state.rewardsInfo ?? []);
}

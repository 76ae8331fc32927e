namespace GinRummy.Game;

enum SuitcaseOrigin { ActivityBonusReward, XpReward, LeagueSeasonReward, Purchase, WinStreak, Inbox, Referral }

/// <summary>A box that the player is about to open. The state and the popup that shows it share it.</summary>
sealed record RewardSuitcase(string name, SuitcaseOrigin origin)
{
    public SuitcaseTier tier { get; } = SuitcaseUtil.GetSuitcaseTier(name);

    /// <summary>What was in the box, once it is open.</summary>
    public List<GoodsUpdate> goods = [];
}

struct RewardBoxData
{
    /// <summary>From the question for a box's content until the player has seen all of it.</summary>
    public bool boxOpeningInProgress;

    /// <summary>What the popup <see cref="PopupNames.RewardBox"/> will show. Who opens it fills this before.</summary>
    public Queue<RewardSuitcase>? rewardList;

    public readonly RewardSuitcase? Find(string name) => rewardList?.FirstOrDefault(suitcase => suitcase.name == name);
}

partial struct AppState { public RewardBoxData rewardBox; }

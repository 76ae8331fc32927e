namespace GinRummy.Game;

enum SuitcaseOrigin { ActivityBonusReward, XpReward, LeagueSeasonReward, Purchase, WinStreak, Inbox, Referral }

/// <summary>A box that the player is about to open. The state and the popup that shows it share it.</summary>
sealed record RewardSuitcase(string name, SuitcaseOrigin origin)
{
    public SuitcaseTier tier { get; } = SuitcaseUtil.GetSuitcaseTier(name);

    /// <summary>The box was in the inventory. Only the free one and those for a season of the leagues aren't.</summary>
    public bool HasWaited => origin is not (SuitcaseOrigin.ActivityBonusReward or SuitcaseOrigin.LeagueSeasonReward);

    /// <summary>The type of the present, if the box is one. Another present may bring the same box.</summary>
    public string? present;

    /// <summary>The contents of the box, once it is open.</summary>
    public List<GoodsUpdate> goods = [];

    /// <summary>The leagues' achievements are left out, since the leagues show them, unless they are a present.</summary>
    public void Fill(IEnumerable<GoodsUpdate> content) =>
        goods = [.. content.Where(good => present != null || !SuitcaseUtil.IsLeagueAchievement(good.item.clientConfig))];

    /// <summary>The server has opened the box.</summary>
    public bool isOpen;
}

struct RewardBoxData
{
    /// <summary>True from the request for a box's contents until the player has seen all of them.</summary>
    public bool boxOpeningInProgress;

    /// <summary>
    /// What the popup <see cref="PopupNames.RewardBox"/> will show. Whoever opens the popup fills this first. A box leaves it once the player
    /// has seen what was in it.
    /// </summary>
    public Queue<RewardSuitcase>? rewardList;

    /// <inheritdoc cref="OpenBoxesAction.isTapped"/>
    public bool isTapped;

    /// <inheritdoc cref="OpenBoxesAction.unseenChips"/>
    public long unseenChips;

    public readonly RewardSuitcase? Find(string name) => rewardList?.FirstOrDefault(suitcase => suitcase.name == name);
}

partial struct AppState { public RewardBoxData rewardBox; }

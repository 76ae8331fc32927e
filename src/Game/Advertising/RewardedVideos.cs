namespace GinRummy.Game;

/// <summary>The player wants to watch a video and get a bonus for it.</summary>
/// <param name="bonusType">One of <see cref="ActivityBonusTypes"/>.</param>
/// <param name="source">One of <see cref="RewardedVideoRewardSources"/>.</param>
sealed record StartRewardedVideoAction(string bonusType, string source) : Action;

/// <summary>A video is over, for whatever reason. If it was watched, its bonus is claimed now.</summary>
sealed record RewardedVideoEndedAction(AdvertEnd end) : Action, IMayGoUnheard;

/// <summary>The server's names for the places where players are offered videos.</summary>
static class RewardedVideoRewardSources
{
    public const string
        FreeChipsShortcut = "rewarded_ad_free_chips_shortcut",
        FreeBoosterMatchingScene = "rewarded_ad_free_booster_matching_scene",
        FreeBoosterResultScene = "rewarded_ad_free_booster_result_scene",
        FreeTableEntryTableStakes = "table_entry",
        FreeTableEntryResultScene = "table_entry_replay";
}

/// <summary>Videos that players choose to watch for a bonus.</summary>
sealed class RewardedVideoService(Adverts adverts, ActivityBonusService bonuses)
{
    readonly Dictionary<string, (AdUnit Unit, List<string> Bonuses)> units = [];

    public void SetData(List<AdUnitTypeConfigDTO> types)
    {
        foreach (var (place, type) in types.Index())
        {
            if (type.applovinAdUnitIds.Mine($"rewardedVideoAdsAdsUnitId{place}") is not { } id) continue;
            units[id] = (new(id, AdvertEvents.Video, type.loadTimeoutInSeconds, type.isPreloadingEnabled), type.handledBonusTypes);
            adverts.Preload(units[id].Unit).Forget();
        }
    }

    /// <summary>Whether there are videos for this bonus at all, now or later.</summary>
    public bool IsRvAvailableForType(string? bonusType) => Find(bonusType) != null;

    /// <summary>Whether the player can get the bonus now.</summary>
    public bool IsReady(string? bonusType) => IsRvAvailableForType(bonusType) && bonuses.IsAvailable(bonusType!);

    public async Task<AdvertEnd> ShowRewardedVideo(string bonusType, string source)
    {
        if (Find(bonusType) is not { } unit) return AdvertEnd.NotAllowed;
        var end = await adverts.Show(unit, source);
        // A video that pays for a table counts as watched if it fails, so that the player isn't kept from the table.
        return bonusType == ActivityBonusTypes.FirstTableEntryForVideo && end is AdvertEnd.LoadingFailed or AdvertEnd.DisplayFailed
            ? AdvertEnd.Finished : end;
    }

    AdUnit? Find(string? bonusType) => units.Values.FirstOrDefault(unit => unit.Bonuses.Contains(bonusType!)).Unit;
}

partial struct AppState
{
    /// <summary>The video that is playing, or the last one.</summary>
    public StartRewardedVideoAction? rewardedVideo;
}

sealed class StartRewardedVideoReducer : IReducer<StartRewardedVideoAction>
{
    public AppState Reduce(AppState state, StartRewardedVideoAction action) => state with { rewardedVideo = action };
}

sealed class StartRewardedVideoCommand(
    RewardedVideoService videos, ActivityBonusService bonuses, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<StartRewardedVideoAction>
{
    public void Execute(AppState state, StartRewardedVideoAction action)
    {
        // A second video would bring nothing while the bonus for the first is still on its way.
        if (videos.IsReady(action.bonusType) && !bonuses.IsOnItsWay(action.bonusType)) popups.ShowSurely(PopupNames.RewardedVideoDisplay);
        else
        {
            events.Enqueue(new ShowGenericErrorAction(AppError.RewardedVideoOnCooldown));
            events.Enqueue(new RewardedVideoEndedAction(AdvertEnd.NotAllowed));
        }
    }
}

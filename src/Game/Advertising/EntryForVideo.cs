namespace GinRummy.Game;

/// <summary>Players who can't pay a table's entry fee watch a video instead, if there is one now.</summary>
sealed class EntryForVideo(RewardedVideoService videos) : IEntryOffer
{
    public Action? Find(AppState state, TableConfigVo table) =>
        table.GetLook(state.match.variant)?.rewardedVideoTrigger is { Length: > 0 } bonus && videos.IsReady(bonus)
            ? new StartRewardedVideoAction(bonus, state.currentScene == SceneNames.Result
                ? RewardedVideoRewardSources.FreeTableEntryResultScene : RewardedVideoRewardSources.FreeTableEntryTableStakes)
            : null;
}

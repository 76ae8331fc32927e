namespace GinRummy.Game;

/// <summary>
/// Leads to the free chips that players get now and then, some of them in a box, or for a video. When there are none, it counts down to the
/// next.
/// </summary>
sealed class FreeChipsShortcut(
    ActivityBonusService bonuses, RewardedVideoService videos, StyleService styles, LocalizationService texts) : IHomeShortcut
{
    public const string Title = "home.shortcuts.freechips.label";

    public string Name => "FreeChips";

    public HomeItem? Find(AppState state)
    {
        var common = bonuses.GetNextBonus(ActivityBonusTypes.Common);
        var next = bonuses.IsCollectable(common)
            ? common : bonuses.All.FirstOrDefault(bonus => bonus.Box != null && bonuses.IsCollectable(bonus)) ?? common;
        var isForVideo = !bonuses.IsCollectable(next) && videos.IsReady(ActivityBonusTypes.ChipsForVideo);
        texts.SetLocaleData(LocaleDataKeys.FreeChipsState, isForVideo ? "watchAd" : "countdown");
        if (isForVideo)
        {
            var video = new StartRewardedVideoAction(ActivityBonusTypes.ChipsForVideo, RewardedVideoRewardSources.FreeChipsShortcut);
            return new("Gift", Title, "home.shortcuts.freechips.video", video) { Tracked = "rewarded_video_ad" };
        }
        if (next == null) return null;
        var section = styles.GetItemStyle(next.type)?.section ?? ShopSection.SoftCurrency;
        var note = next.Box == null ? "home.shortcuts.freechips.ready" : "home.shortcuts.freechips.box";
        var shop = new HomeItem("Gift", Title, note, new RequestShopWithSectionAction(section))
        {
            Tracked = bonuses.IsCollectable(next) ? "open_shop" : "rewarded_video_ad",
        };
        return bonuses.IsCollectable(next) ? shop with { Badge = "!" }
            : shop with { EndTs = NextTime(next), EndText = "home.shortcuts.freechips.countdown" };
    }

    /// <summary>When the player can have free chips again, as a present or for a video.</summary>
    long NextTime(ActivityBonus common) =>
        videos.IsRvAvailableForType(ActivityBonusTypes.ChipsForVideo)
            && bonuses.GetNextBonus(ActivityBonusTypes.ChipsForVideo) is { interactable: true } video
            ? Math.Min(common.nextClaimingTs, video.nextClaimingTs) : common.nextClaimingTs;
}

partial class LocaleDataKeys { public const string FreeChipsState = "home.shortcuts.freechips.state"; }

/// <summary>Shows the chips that the player got for a video flying from the shortcut to their counter.</summary>
sealed class ShowFreeChipsCommand(HomeView home, Earnings earnings, RewardPictures pictures) : ICommand<ClaimedActivityBonusAction>
{
    public void Execute(AppState state, ClaimedActivityBonusAction action)
    {
        if (action.type == ActivityBonusTypes.ChipsForVideo && home.Shortcuts.Child(FreeChipsShortcut.Title) is { } from)
            earnings.Bring(from, action.data.goodsUpdates, pictures.Of).Forget();
    }
}

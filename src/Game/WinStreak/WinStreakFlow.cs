namespace GinRummy.Game;

/// <summary>After the last step of a streak: the player collects what it brings, or saves what is lost.</summary>
sealed class WinStreakFlow(
    SceneObject canvas, WinStreakService streak, ShopService shop, RewardPictures pictures, LocalizationService texts, LeanplumService marketing)
{
    /// <summary>The streak that this match was about; null: there is none to show.</summary>
    public WinStreakDTO? Find(ResultData result) =>
        streak.config is { currentProgress: > 0 } config && streak.IsWinStreakTable(result.table?.id) ? config : null;

    public bool HasQuestion(ResultData result) => Find(result) is { } config && (config.lastGameLost || streak.GetCurrentRewards().Length > 0);

    /// <returns>Boxes to open.</returns>
    public async Task<IEnumerable<string>> Ask()
    {
        if (streak.config!.lastGameLost)
        {
            await OfferSave(streak.config);
            return [];
        }
        var layer = canvas.Add("Streak").Fill();
        var panel = layer.AddDialog();
        panel.AddTitle("winStreak.reward.title");
        panel.AddBody("winStreak.reward.body");
        var place = panel.AddPlace(140);
        var rewards = streak.GetCurrentRewards();
        for (var i = 0; i < rewards.Length; i++) pictures.Add(place, rewards[i]).At((i - (rewards.Length - 1) / 2f) * 130, 0);
        var collect = panel.AddButton("winStreak.reward.collect");
        await collect.Clicked.Next();
        collect.SetBusy();
        try
        {
            var isComplete = streak.config!.currentProgress == streak.config.goal;
            var goods = await streak.ClaimReward();
            marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Win_Streak_Reward");
            if (isComplete) marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Complete_Win_Streak");
            return SuitcaseUtil.BoxesIn(goods.Select(good => good.reward));
        }
        catch (ResponseException)
        {
            // It isn't lost: the server gives it with the next one.
            canvas.Tell("winStreak.reward.late");
            return [];
        }
        finally
        {
            layer.Destroy();
        }
    }

    async Task OfferSave(WinStreakDTO config)
    {
        if (config.safeStreakUsageCount == 0) marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_First_Open_Win_Streak");
        var item = config.safeStreakPurchasable == null ? null : SoftCurrencyShopItem.From(config.safeStreakPurchasable);
        if (item == null)
        {
            streak.ConfirmNoSave().Forget();
            return;
        }
        texts.SetLocaleData(LocaleDataKeys.WinStreakSaveCost, item.price);
        var layer = canvas.Add("Streak").Fill();
        var panel = layer.AddDialog();
        panel.AddTitle("winStreak.lost.title");
        panel.AddBody("winStreak.lost.body");
        var (leave, save) = panel.AddChoice("winStreak.lost.leave", "winStreak.lost.save", ButtonKind.Gold);
        while (!canvas.IsDestroyed)
        {
            var (left, saved) = (leave.Clicked.Next(), save.Clicked.Next());
            if (await Task.WhenAny(left, saved) == left)
            {
                streak.ConfirmNoSave().Forget();
                break;
            }
            leave.Interactable = false;
            if (await Buy(save, item)) break;
            leave.Interactable = true;
        }
        layer.Destroy();
    }

    /// <returns>Whether the streak is saved.</returns>
    async Task<bool> Buy(Button save, SoftCurrencyShopItem item)
    {
        save.SetBusy();
        if (await shop.Buy([item], consume: true) != PurchaseEnd.Done)
        {
            save.SetBusy(false);
            return false;
        }
        marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Save_Streak", new() { ["number_losses_this_streak"] = streak.config!.safeStreakUsageCount });
        await streak.UpdateWinStreakConfig();
        return true;
    }
}

partial class LocaleDataKeys
{
    public const string WinStreakCount = "winStreak.progress.count", WinStreakSaveCost = "winStreakSaveCost", WinStreakBank = "winStreak.bank";
}

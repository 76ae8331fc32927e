namespace GinRummy.Game;

/// <summary>After the last step of a streak, lets the player collect the rewards, or save a streak that was lost.</summary>
sealed class WinStreakFlow(
    SceneObject canvas, WinStreakService streak, ShopService shop, RewardPictures pictures, LocalizationService texts,
    LeanplumService marketing, AnswerTimeout timeout)
{
    /// <summary>The place of the dialogs. The steps stay in sight above them.</summary>
    const float BelowSteps = -110;

    /// <summary>The streak that the match counted for; null if there is none to show.</summary>
    public WinStreakDTO? Find(AppState state) =>
        streak.config is { currentProgress: > 0 } config && streak.IsWinStreakTable(state.resultOf.match.table?.id) ? config : null;

    public bool HasQuestion(AppState state) =>
        Find(state) is { } config && (config.lastGameLost ? config.safeStreakPurchasable != null : streak.GetCurrentRewards().Length > 0);

    /// <returns>The boxes that the player has won, to be opened.</returns>
    public async Task<IEnumerable<string>> Ask(AppState state)
    {
        if (Find(state) is { lastGameLost: true } lost) await OfferSave(lost);
        else if (HasQuestion(state)) return await Collect(streak.GetCurrentRewards());
        return [];
    }

    async Task<IEnumerable<string>> Collect(Reward[] rewards)
    {
        texts.DescribeStep(streak.config!.currentProgress, rewards[0]);
        var layer = canvas.Add("Streak").Fill();
        var panel = layer.AddDialog().At(0, BelowSteps);
        panel.Celebrate();
        panel.AddTitle("winStreak.reward.title").Colour = Look.Gold;
        panel.AddBody("winStreak.reward.body");
        var place = panel.AddPlace(148);
        place.Scale = new(Math.Min(1, 3f / rewards.Length));
        for (var i = 0; i < rewards.Length; i++) pictures.Add(place, rewards[i]).At((i - (rewards.Length - 1) / 2f) * 130, 0);
        var collect = panel.AddWayOn("winStreak.reward.collect");
        await collect.Clicked.Next();
        collect.SetBusy();
        try
        {
            var goods = await timeout.For(streak.ClaimReward());
            return SuitcaseUtil.BoxesIn(goods.Select(good => good.reward));
        }
        catch (OperationCanceledException) { return []; }
        catch (ResponseException)
        {
            if (!canvas.IsLeft) canvas.Tell("winStreak.reward.refused");
            return [];
        }
        finally
        {
            layer.Destroy();
        }
    }

    /// <summary>Asks whether the player pays for keeping a streak that was lost, until they have answered.</summary>
    async Task OfferSave(WinStreakDTO config)
    {
        if (config.safeStreakUsageCount == 0) marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_First_Open_Win_Streak");
        if (config.safeStreakPurchasable == null)
        {
            streak.LetGo().Forget();
            return;
        }
        var item = SoftCurrencyShopItem.From(config.safeStreakPurchasable);
        texts.SetLocaleData(LocaleDataKeys.WinStreakSaveCost, item.price);
        var layer = canvas.Add("Streak").Fill();
        var panel = layer.AddDialog().At(0, BelowSteps);
        panel.AddTitle("winStreak.lost.title");
        panel.AddBody("winStreak.lost.body");
        var (leave, save) = panel.AddChoice("winStreak.lost.leave", "winStreak.lost.save", ButtonKind.Gold);
        // The question comes up by itself, while the player may be tapping the result away. Both answers cost something.
        panel.IgnoreTaps(1);
        while (true)
        {
            var (left, saved) = (leave.Clicked.Next(), save.Clicked.Next());
            if (await Task.WhenAny(left, saved) == left)
            {
                streak.LetGo().Forget();
                break;
            }
            leave.Interactable = save.SetBusy().Interactable = false;
            texts.SetLocaleData(LocaleDataKeys.WinStreakSaveState, "saving");
            var end = await shop.Buy([item], consume: true, OfferGems(item.price));
            if (end == PurchaseEnd.Done)
            {
                texts.SetLocaleData(LocaleDataKeys.WinStreakSaveState, "saved");
                canvas.PlaySound("reward");
            }
            // The streak isn't given up while the payment for saving it may still go through.
            if (end is PurchaseEnd.Done or PurchaseEnd.Late) break;
            texts.SetLocaleData(LocaleDataKeys.WinStreakSaveState, "none");
            save.SetBusy(false);
            leave.Interactable = save.Interactable = true;
        }
        layer.Destroy();
    }

    /// <summary>There is a special package for players who want to save a streak but don't have enough gems.</summary>
    OutOfFundsAction OfferGems(long price) => new(price, OutOfFundsLocaleEntry.ResultWinStreakSave)
    {
        place = "win_streak",
        packages =
            [.. shop.shopConfig.Items.Where(gems => gems.shopSection == "WIN_STREAK_GEMS").Select(gems => gems.externalId)],
    };
}

partial class LocaleDataKeys
{
    public const string WinStreakSaveCost = "winStreakSaveCost", WinStreakSaveState = "winStreakResultSaveState";
}

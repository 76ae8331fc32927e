namespace GinRummy.Game;

/// <summary>Unopened boxes are the first thing that the player sees on the home screen.</summary>
sealed class WaitingBoxesTile(InventoryService inventory, ActivityBonusService bonuses, LocalizationService texts) : IHomeTile
{
    public HomeTileTurn Turn => HomeTileTurn.Boxes;

    public IEnumerable<HomeItem> Find(AppState state)
    {
        var late = state.rewardBox.Unseen.Select(box => new UserInventoryItem { name = box.name, amount = 1 });
        List<UserInventoryItem> boxes = [.. late, .. inventory.GetPendingSuitcases()];
        var amount = SuitcaseUtil.Count(boxes);
        texts.SetLocaleData((LocaleDataKeys.PendingSuitcaseAmount, amount), (LocaleDataKeys.BoxesWithFree, amount + bonuses.FreeBoxes));
        if (boxes.Count > 0)
            // Written out at once, since the letter about boxes doesn't count those that were opened late.
            yield return new(SuitcaseUtil.GetMediumIconUrl(boxes[0].name), texts.Say("home.boxes.title"), "home.boxes.note",
                new OpenBoxesAction(SuitcaseOrigin.XpReward) { isTapped = true })
            { Badge = $"{amount}" };
    }
}

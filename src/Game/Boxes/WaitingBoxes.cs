namespace GinRummy.Game;

/// <summary>Unopened boxes are the first thing that the player sees on the home screen.</summary>
sealed class WaitingBoxesTile(InventoryService inventory, ActivityBonusService bonuses, LocalizationService texts) : IHomeTile
{
    public HomeTileOrder Place => HomeTileOrder.Boxes;

    public IEnumerable<HomeItem> Find(AppState state)
    {
        var boxes = inventory.GetPendingSuitcases();
        var amount = SuitcaseUtil.Count(boxes);
        texts.SetLocaleData((LocaleDataKeys.PendingSuitcaseAmount, amount), (LocaleDataKeys.BoxesWithFree, amount + bonuses.FreeBoxes));
        if (boxes.Count > 0)
            yield return new(SuitcaseUtil.GetMediumIconUrl(boxes[0].name), "home.boxes.title", "home.boxes.note",
                new OpenBoxesAction(SuitcaseOrigin.XpReward) { isTapped = true })
            { Badge = $"{amount}" };
    }
}

/// <summary>The letter about boxes that wait to be opened.</summary>
sealed class WaitingBoxesLetter(
    InventoryService inventory, ActivityBonusService bonuses, LocalizationService texts, IServerTimeService serverTime, Dispatcher dispatcher)
    : ILetterWriter
{
    public const string Kind = "pendingSuitcase";

    /// <summary>Since when boxes have been waiting, because the server doesn't say.</summary>
    long? since;

    public IEnumerable<Letter> Write()
    {
        var boxes = inventory.GetPendingSuitcases();
        var amount = SuitcaseUtil.Count(boxes);
        texts.SetLocaleData((LocaleDataKeys.PendingSuitcaseAmount, amount), (LocaleDataKeys.BoxesWithFree, amount + bonuses.FreeBoxes));
        var isWanted = boxes.Count > 0 && dispatcher.AppState.featureFlags?.Contains("DisableMissedChestInboxMessage") != true;
        since = isWanted ? since ?? (long)serverTime.Now : null;
        if (since is not { } time) yield break;
        var letter = OwnLetters.Write(texts, Kind, time);
        yield return letter with { image = letter.image ?? SuitcaseUtil.GetMediumIconUrl(boxes[0].name) };
    }
}

sealed class UpdateBoxesLetterCommand(OwnLetters letters) : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action.item.type == InventoryItemType.Box) letters.Update();
    }
}

/// <summary>The letter is unread again when the player has come home, or has kept some boxes for later.</summary>
sealed class RemindOfBoxesCommand(OwnLetters letters, InventoryService inventory, LeanplumService marketing)
    : ICommand<Action>, ICommand<SceneReadyAction>
{
    public void Execute(AppState state, Action action) => letters.Remind(WaitingBoxesLetter.Kind);

    public void Execute(AppState state, SceneReadyAction action)
    {
        letters.Remind(WaitingBoxesLetter.Kind);
        if (SuitcaseUtil.Count(inventory.GetPendingSuitcases()) is > 0 and var amount)
            marketing.Track("Client_Suitcases_Pending", new() { ["amount"] = amount });
    }
}

namespace GinRummy.Game;

/// <summary>Loads the packs that a match may bring during the search, since nothing is downloaded later.</summary>
sealed class LoadPacksCommand(TablesService tables, CollectionsStyleService styles, Stage stage) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        foreach (var pack in (state.match.table ?? tables.FindFirst(state.match.variant))?.possibleCollectionPacks ?? [])
            stage.Pictures.Load(styles.GetPackGrantImage(pack)).Forget();
    }
}

/// <summary>
/// When a match begins, asks for the pack that it may bring. A challenge or an event counts as a match at the smallest table.
/// </summary>
sealed class TryGrantPackCommand(CollectionsService collections, TablesService tables) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (int.TryParse((state.match.table ?? tables.FindFirst(state.match.variant))?.id, out var table))
            collections.TryGrantPack(table, state.gameState.tableId ?? "", (string?)state.match.variant ?? "").Forget();
    }
}

/// <summary>
/// The pack is counted when the match begins, but only given at its end. Albums that were loaded before that lack it, and a match that was
/// called off or given up may bring none, so they are reloaded when the player leaves the table.
/// </summary>
sealed class CheckGrantedPackCommand(CollectionsService collections, IEventStreamDispatcher events) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action)
    {
        if (collections.GrantedPack != null) events.Enqueue(new CollectionsDataOutdatedAction());
    }
}

/// <summary>After a while the pack appears on the table, when the player discards a card.</summary>
sealed class ShowGrantedPackCommand(CollectionsService collections, CollectionsStyleService styles, GameViewInterface table,
    LocalizationService texts) : ICommand<DiscardAction>
{
    public void Execute(AppState state, DiscardAction action)
    {
        if (collections.GrantedPack is not { isShown: false } pack || collections.Now <= pack.shownFrom) return;
        pack.isShown = true;
        texts.Describe(pack, collections, styles);
        table.ShowCollectionPackGranted(place =>
        {
            var image = place.Add<Image>("Pack").Show(styles.GetPackGrantImage(pack.name)).Fill();
            if (styles.GetModifierImage(styles.GetPackModifier(pack.name)) is { } tag)
                image.Object.Add<Image>("Tag").Show(tag).Size(56, 56).At(Corner.TopRight, 12, 10);
            return image.Object;
        }).Forget();
    }
}

/// <summary>Shows the pack on the result screen too, even if there was no time to show it on the table.</summary>
sealed class PackInResult(CollectionsService collections, CollectionsStyleService styles, LocalizationService texts) : IResultExtra
{
    public ResultRow? Find(ResultData result)
    {
        // Whoever was away for so long that they lost before anybody had points gets none.
        var isGivenUp = result is { IsWon: false, outcomes.gameOutcome: { score: 0, opponentScore: 0 } };
        if (isGivenUp || collections.GrantedPack is not { } pack) return null;
        texts.Describe(pack, collections, styles);
        return new(styles.GetPackImage(pack.name), "result.collection.pack.reward.key", [new(1, texts.Say("result.pack.note"))]);
    }
}

static class GrantedPackTexts
{
    /// <summary>Lets texts at the table and in the result say which pack the match has brought.</summary>
    public static void Describe(this LocalizationService texts, GrantedPack pack, CollectionsService collections,
        CollectionsStyleService styles)
    {
        var (type, modifier) = (collections.GetPackType(pack.name), styles.GetPackModifier(pack.name));
        texts.SetLocaleData(
            (LocaleDataKeys.PackAtTable, pack.name), (LocaleDataKeys.PackTypeAtTable, type), (LocaleDataKeys.PackModifierAtTable, modifier),
            (LocaleDataKeys.PackWon, pack.name), (LocaleDataKeys.PackTypeWon, type), (LocaleDataKeys.PackModifierWon, modifier));
    }
}

partial class LocaleDataKeys
{
    public const string
        PackAtTable = "ingame.collections.pack.granted.item.name",
        PackTypeAtTable = "ingame.collections.pack.granted.type",
        PackModifierAtTable = "ingame.collections.pack.granted.modifier",
        PackWon = "result.collections.pack.granted.item.name",
        PackTypeWon = "result.collections.pack.granted.type",
        PackModifierWon = "result.collections.pack.granted.modifier";
}

namespace GinRummy.Game;

/// <summary>Some tables may be open now that weren't.</summary>
sealed record ReloadTablesAction : Action;

/// <summary>Asks the server anew which tables are open, after something has opened some.</summary>
sealed class TableReload(IGraphQlService backend, TablesService tables, InventoryService inventory, SoftCurrencyShop shop)
{
    const string OpensAll = "tableunlock_100";

    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("inbox", "xp", "tablesSelection");

    /// <summary>The last attempt has failed, or the player has something that opens tables.</summary>
    public bool IsDue => hasFailed || inventory.GetBalance(OpensAll) > 0;

    bool hasFailed;

    public async Task Execute()
    {
        try
        {
            if (inventory.GetBalance(OpensAll) > 0) await shop.ConsumeItem(OpensAll);
            var answer = await backend.Ask(new(Query), (AllUserData data) => data.me?.tablesSelection?.tables == null ? null : data.me);
            tables.SetTablesData(answer.tablesSelection!.tables!, answer.xp?.requirements?.tables ?? [], answer.inbox);
            hasFailed = false;
        }
        catch (PurchaseException error) { Log.Warn($"No table was opened: {error.Message}"); }
        catch (ResponseException) { hasFailed = true; }
    }
}

/// <summary>Shows what has been opened.</summary>
sealed class ReloadTablesCommand(TableReload reload, TablesView view, TableStakes stakes, TablesService tables, TableOpenings openings)
    : ICommand<SoftCurrencyPurchaseSuccessAction>, ICommand<ReloadTablesAction>
{
    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action) => Reload(state, "direct_purchase").Forget();
    public void Execute(AppState state, ReloadTablesAction action) => Reload(state, "xp").Forget();

    async Task Reload(AppState state, string reason)
    {
        await reload.Execute();
        view.Show(stakes.Of(state, view.Mode));
        if (tables.HasTablesToUnlock()) openings.Show(reason);
    }
}

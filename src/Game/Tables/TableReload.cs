namespace GinRummy.Game;

/// <summary>Something has opened tables, so the server is asked which ones.</summary>
/// <param name="reason">"xp", or "direct_purchase".</param>
sealed record ReloadTablesAction(string reason) : Action;

/// <summary>The list of open tables was loaded again. If that has failed, the old one holds.</summary>
sealed record TablesReloadedAction(string reason) : Action, IMayGoUnheard;

/// <summary>
/// Asks the server which tables are open, after something has opened new ones. It keeps trying until there is an answer, whatever screen
/// the player is on.
/// </summary>
sealed class TableReload(Mutations mutations, Queries queries, TablesService tables, InventoryService inventory, SoftCurrencyShop shop,
    InboxService inbox, IEventStreamDispatcher events)
{
    /// <summary>Tables were opened because the player has paid for them, not because of their level.</summary>
    public const string Purchase = "direct_purchase";

    public const string OpensAll = "tableunlock_100";

    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("inbox", "xp", "tablesSelection");

    /// <summary>The last attempt failed, or the player has an item that opens tables.</summary>
    public bool IsDue => hasFailed || inventory.GetBalance(OpensAll) > 0;

    bool hasFailed;

    public Task Execute(string reason) => mutations.Once("read the tables", async () =>
    {
        hasFailed = true;
        try
        {
            // What was just bought has taken effect already, although the inventory may not show that yet.
            if (reason != Purchase && inventory.GetBalance(OpensAll) > 0) await shop.ConsumeItem(OpensAll);
            var answer = await queries.Insist(new(Query),
                (AllUserData data) => data.me?.tablesSelection?.tables == null ? null : data.me);
            tables.SetTablesData(answer.tablesSelection!.tables!, answer.xp?.requirements?.tables ?? [], answer.inbox);
            inbox.SetData(answer.inbox);
            events.Enqueue(new RefreshInboxAction(inbox.messages));
            hasFailed = false;
        }
        catch (Exception error) when (error is PurchaseException or ResponseException)
        {
            Log.Warn($"The tables couldn't be reloaded: {error.Message}");
        }
        finally { events.Enqueue(new TablesReloadedAction(reason)); }
    });
}

/// <summary>A table was bought, or something else that opens some.</summary>
sealed class ReloadTablesCommand(TableReload reload, TablesService tables)
    : ICommand<SoftCurrencyPurchaseSuccessAction>, ICommand<ReloadTablesAction>
{
    public void Execute(AppState state, ReloadTablesAction action) => reload.Execute(action.reason).Forget();

    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action)
    {
        var bought = action.shopPurchaseResults.ConvertAll(result => result.shopItem);
        // In a list that was loaded meanwhile, a table that is paid for has no price. Where the player was asked, it still has one.
        var table = (tables.tableList ?? []).Concat(state.tablesToPurchase ?? [])
            .LastOrDefault(table => bought.Exists(item => item.externalId == table.shopPurchasable?.productId));
        // The player has bought this table to play there, so select it.
        if (table != null) tables.Select(table.id);
        else if (!bought.Exists(item => item.AmountOf(TableReload.OpensAll) > 0)) return;
        reload.Execute(TableReload.Purchase).Forget();
    }
}

/// <summary>Shows what has been opened.</summary>
sealed class ShowReloadedTablesCommand(TablesView view, TableStakes stakes, TableOpenings openings)
    : ICommand<TablesReloadedAction>
{
    public void Execute(AppState state, TablesReloadedAction action)
    {
        view.Refresh(stakes.Of(state, view.Mode));
        openings.Show(action.reason);
    }
}
